/*
 * Fills the fields of the "space" page with small 3D scenes. Each builder gets a world with a
 * camera and two suns from small_world, then adds items through put or straight to the world. The
 * world belongs to a view inside the field, so the references handed back hold only as long as the
 * field keeps that view. The lights and the models are moved by looping tweens that keep such
 * references. space_samples lists the builders with the sizes they need.
 */
#include <cmath>

#include "app/stage_page.h"
#include "base/files.h"
#include "scene/containers.h"
#include "scene/space/model3d.h"
#include "scene/space/particles3d.h"
#include "scene/space/world_view.h"
#include "scene/tween.h"
#include "scene/widgets.h"

namespace qm {

namespace {

const Color BRASS(0.72f, 0.52f, 0.22f), CRIMSON(0.62f, 0.1f, 0.16f), SLATE(0.2f, 0.2f, 0.32f);

// Makes a new surface at each call. Items given the same reference share it, so a change made
// through one of them shows on the others.
Surface3DRef surface(Color color, float metallic, float roughness) {
  return std::make_shared<Surface3D>(Surface3D{.color = color, .metallic = metallic, .roughness = roughness});
}

// A small world under the usual light, seen from a little above.
World3D& small_world(Control& into, float distance = 4) {
  auto& shown = into.add<WorldView>();
  shown.cover(), shown.set_samples(2);
  World3D& world = shown.world;
  // Two of the suns are set here; a sample that wants other light must clear or replace them
  // itself.
  world.suns[0] = {.from = {-0.5f, 0.62f, 0.62f}, .energy = 0.6f};
  world.suns[1] = {.from = {0.62f, 0.05f, 0.78f}, .energy = 0.42f};
  // The height grows with the distance, so the angle of view stays the same: 6.4 away means 1.92
  // up.
  world.camera().position = {0, distance * 0.3f, distance};
  world.camera().look_at({0, 0, 0});
  return world;
}

Item3D& put(World3D& world, Shape3DRef shape, Surface3DRef look, Vec3 at, Vec3 turn = {0, 0, 0}) {
  auto& item = world.add<Item3D>(std::move(shape), std::move(look));
  item.position = at, item.rotation = turn;
  return item;
}

void bodies(Control& into) {
  World3D& world = small_world(into, 6.4f);
  const auto brass = surface(BRASS, 0.9f, 0.3f), slate = surface(SLATE, 0.2f, 0.5f);
  // Read in threes, as the corners of four triangles. No corner has a z below 0, so the stone has
  // faces only on the side towards the viewer, and the slight turn of 0.4 keeps it that way.
  const std::vector<Vec3> gem{{0.4f, 0, 0}, {0, 0, 0.4f}, {0, 0.6f, 0},  {0, 0, 0.4f}, {-0.4f, 0, 0}, {0, 0.6f, 0},
                              {0.4f, 0, 0}, {0, 0, 0.4f}, {0, -0.6f, 0}, {0, 0, 0.4f}, {-0.4f, 0, 0}, {0, -0.6f, 0}};
  put(world, Shape3D::box({0.8f, 0.8f, 0.8f}), slate, {-2.4f, 0.6f, 0}, {0.2f, 0.6f, 0});
  put(world, Shape3D::cylinder(0.3f, 0.5f, 0.8f, 32), brass, {-1.2f, 0.6f, 0});
  put(world, Shape3D::cylinder(0.3f, 0.5f, 0.8f, 6, true), slate, {0, 0.6f, 0}, {0, 0.3f, 0});
  put(world, Shape3D::ring(0.3f, 0.5f), brass, {1.2f, 0.6f, 0}, {0.8f, 0, 0});
  put(world, Shape3D::sphere(0.45f), brass, {2.4f, 0.6f, 0});
  put(world, Shape3D::facets(gem), surface(CRIMSON, 0.2f, 0.12f), {-2.4f, -0.8f, 0}, {0, 0.4f, 0});
  // The sphere brings a colour of its own, while the box has none. The common surface is white so
  // that it does not tint the parts.
  put(world, Shape3D::joined({{Shape3D::box({0.7f, 0.2f, 0.7f})}, {Shape3D::sphere(0.3f), Transform3D(1), BRASS}}),
      surface({1, 1, 1}, 0, 0.4f), {-1.2f, -0.8f, 0});
  auto& quad = put(world, Shape3D::upright({0.9f, 0.9f}), surface(SLATE, 0, 0.5f), {0, -0.8f, 0}, {0, 0.5f, 0});
  // A quad is normally seen from one side. This surface was made for this quad alone, so the
  // change touches no other item.
  quad.surface->both_sides = true;
  auto& lying = world.add<Item3D>(Shape3D::flat({1, 1}));
  lying.position = {1.2f, -1, 0}, lying.tint = BRASS;
  auto& facing = world.add<Item3D>(Shape3D::upright({0.8f, 0.8f}));
  // Turns to the camera by itself. Its texture fades to nothing at the rim, which hides the
  // corners of the square when it is added to the picture.
  facing.position = {2.4f, -0.8f, 0}, facing.faces_camera = true, facing.blend = Blend::add;
  facing.texture = radial_gradient({{0, BRASS}, {1, BRASS.with_alpha(0)}});
}

// Rough to smooth from left to right, stone above, metal below.
void surfaces(Control& into) {
  World3D& world = small_world(into, 6.4f);
  const Shape3DRef ball = Shape3D::sphere(0.48f, 40);
  // The first five are the upper row, the rest the lower one. Ball 7 has i % 5 = 2: brass,
  // roughness 0.5, in the middle at x = 0. Roughness goes from 0.9 down to 0.1.
  for (int i = 0; i < 10; ++i)
    put(world, ball, surface(i < 5 ? CRIMSON : BRASS, i < 5 ? 0 : 1, 0.9f - 0.2f * float(i % 5)),
        {float(i % 5 - 2) * 1.15f, i < 5 ? 0.6f : -0.6f, 0});
}

// Each kind of light alone, then glow.
void lights(Control& into) {
  auto& row = into.add<Row>(4);
  const Shape3DRef ball = Shape3D::sphere(0.8f, 40);
  for (int kind = 0; kind < 5; ++kind) {
    auto& cell = row.add<Control>();
    cell.set_minimum({110, 130});
    World3D& world = small_world(cell);
    // Puts out everything, also the suns that small_world has just set, so that each cell shows
    // one kind of light and nothing else. The steps below switch one back on.
    world.suns = {}, world.ambient = {0, 0, 0}, world.room = {.lamp = {0, 0, 0}, .horizon = {0, 0, 0}, .rim = 0};
    Item3D& thing = put(world, ball, surface({0.8f, 0.8f, 0.85f}, 0.5f, 0.35f), {0, 0, 0});
    if (kind == 0) world.ambient = {0.4f, 0.4f, 0.6f};
    if (kind == 1) world.suns[2] = {.from = {-1, 1, 1}, .color = {1, 0.8f, 0.6f}, .energy = 0.9f};
    if (kind == 2) world.room = {};
    // Brings back the room's default light in place of the zeros above.
    if (kind == 3) thing.surface->glow = CRIMSON;
    // The glow sits in the surface, which is made anew for each cell; a shared one would glow in
    // all five. What follows is for the last cell alone.
    if (kind != 4) continue;
    world.lamps[0] = {.place = {0, 0, 1.5f}, .color = BRASS, .energy = 1.6f, .range = 3};
    tween(into)
        .each(3,
              [&world](float t) {
                // One circle in three seconds, 1.4 around the middle and 1 in front of it: t =
                // 0.25 puts the lamp at (1.4, 0, 1). The world is held by reference, so it must
                // last as long as the tween on `into`.
                const float angle = t * 6.2831853f;
                world.lamps[0].place = {std::sin(angle) * 1.4f, std::cos(angle) * 1.4f, 1};
              })
        .loops();
  }
}

void motes(Control& into) {
  World3D& world = small_world(into);
  world.add<Particles3D>(ParticleLook3D{.amount = 60,
                                        .lifetime = 4,
                                        .one_shot = false,
                                        .run_ahead = 2,
                                        .radius = 1.1f,
                                        .spread = 0.6f,
                                        .speed_min = 0.06f,
                                        .speed_max = 0.24f,
                                        .size_min = 0.04f,
                                        .size_max = 0.1f,
                                        .color = BRASS.lightened(0.3f)});
}

void scraps(Control& into) {
  World3D& world = small_world(into);
  // Running 2 seconds ahead is longer than a life of 1.4, so scraps of every age are in the air at
  // the first picture. The spin range goes from minus to plus, which lets them tumble both ways.
  world.add<Particles3D>(ParticleLook3D{.amount = 60,
                                        .lifetime = 1.4f,
                                        .one_shot = false,
                                        .run_ahead = 2,
                                        .speed_min = 0.6f,
                                        .speed_max = 2,
                                        .gravity = {0, -2.2f, 0},
                                        .size_min = 0.6f,
                                        .size_max = 1.4f,
                                        .spin_min = -10,
                                        .spin_max = 10,
                                        .box = {0.1f, 0.02f, 0.14f},
                                        .surface = surface(BRASS, 1, 0.22f)});
}

// The text is a label, composed into a picture; light falls on the wall behind it.
void writing(Control& into) {
  World3D& world = small_world(into);
  put(world, Shape3D::upright({4, 2.4f}), surface(SLATE, 0, 0.8f), {0, 0, -0.6f});
  auto& light = world.add<Item3D>(Shape3D::upright({3, 2}));
  // A hair in front of the wall at -0.6. At the same depth the two quads would fight over each
  // pixel and flicker.
  light.position.z = -0.59f, light.blend = Blend::light;
  light.texture = radial_gradient({{0, {1, 0.8f, 0.5f}}, {1, {1, 0.8f, 0.5f, 0}}});
  // A local label that never joins the page. It is only needed until compose has made the picture,
  // and the quad keeps that texture.
  Label text("Words in space");
  text.override_font_size("font_size", 40);
  // Measured after the font size is set, or the text would not fit its picture.
  const Vec2 size = text.minimum_size();
  // One unit of the label becomes 0.006 in space, so a text 300 wide gives a quad 1.8 wide with
  // the same proportions. The picture is made at twice the label's size to stay sharp.
  auto& quad = world.add<Item3D>(Shape3D::upright(size * 0.006f));
  quad.texture = compose(text, size, size * 2), quad.rotation = {0, 0.4f, 0}, quad.priority = 1;
}

void models(Control& into) {
  auto& row = into.add<Row>(4);
  for (const std::string& file : list_files(data_path("assets/board3d"))) {
    // The folder is named twice, once for the listing and once for loading, and both must stay the
    // same. What does not load as a model is skipped before its column is made, so no empty cell
    // is left.
    const Model3DRef model = Model3D::load("assets/board3d/" + file);
    if (!model) continue;
    auto& column = row.add<Column>(2);
    auto& cell = column.add<Control>();
    cell.set_minimum({220, 260});
    Node3D& one = model->add_to(small_world(cell, 4.2f));
    // A full turn in eight seconds. It ends at the angle it started from, so the loop has no jump.
    tween(cell).each(8, [&one](float t) { one.rotation.y = t * 6.2831853f; }).loops();
    column.add<Label>(file + ", " + std::to_string(model->triangles()) + " triangles");
  }
}

}  // namespace

std::vector<StageSample> space_samples() {
  return {{"Shapes", {620, 320}, bodies},
          {"Surfaces: rough to smooth; below: metal", {620, 320}, surfaces},
          {"Lights: ambient, sun, room, glow, lamp", {570, 130}, lights},
          {"Particles: dots", {260, 200}, motes},
          {"Particles: boxes", {260, 200}, scraps},
          {"Text on a quad, light on stone", {320, 200}, writing},
          {"Models", {300, 260}, models}};
}

}  // namespace qm
