/*
 * Renders small 3D scenes off screen and compares the pixels, or the number of pictures drawn,
 * with values worked out in the test. The fixture holds a hidden stage, a viewport of 256 x 256 in
 * it and a world in that, with every light source set to black. A test puts items into the world,
 * asks for one picture and reads it back, or reduces it to the middle of its bright pixels and
 * compares that with the camera's projection. Without a display the tests are skipped.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <glm/geometric.hpp>

#include "scene/space/particles3d.h"
#include "scene/space/world3d.h"
#include "scene/stage.h"
#include "support/fixture.h"

namespace qm {
namespace {

class SpaceDrawingTest : public Fixture {
 protected:
  // A world of 256 x 256 pixels without any light.
  SpaceDrawingTest() : stage({.pixels = {64, 64}, .hidden = true}) {
    // With no light and no tone mapping, a pixel holds just what a test adds, so it can be
    // compared with plain arithmetic.
    world.suns = {}, world.ambient = {0, 0, 0}, world.tone_mapping = false;
    world.room = {.lamp = {0, 0, 0}, .horizon = {0, 0, 0}, .rim = 0};
  }
  Image picture() {
    // The request is only carried out by the next frame, which also moves the scene's time on.
    view.draw_once(), stage.frame();
    return view.read_pixels();
  }
  // The middle of all that is not black; (0, 0) when everything is.
  Vec2 middle_of_picture() {
    // An opaque background makes empty pixels black, so they weigh nothing in the mean.
    view.transparent = false;
    const Image seen = picture();
    Vec2 sum;
    float all = 0;
    for (int y = 0; y < seen.height; ++y)
      for (int x = 0; x < seen.width; ++x) {
        // Red alone serves as brightness, so what is to be located must have some red in it.
        const float bright = seen.pixel(x, y).r;
        // Half a pixel is added because a pixel's middle, not its corner, is compared with the
        // projected point.
        sum += Vec2{float(x) + 0.5f, float(y) + 0.5f} * bright, all += bright;
      }
    return all > 0 ? sum / all : Vec2();
  }
  Vec2 place_of(Vec3 point) { return world.camera().project(point, view.pixels()); }
  Stage stage;
  // Members are initialised in the order they are declared: the viewport needs the stage, and the
  // world needs the viewport.
  Viewport& view = stage.root().add<Viewport>(Vec2{256, 256});
  World3D& world = view.add<World3D>();
};

TEST_F(SpaceDrawingTest, ASphereIsLitAsArithmeticSays) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  constexpr float RADIUS = 1, ROUGH = 1;  // mirrors nothing, so that only the light counts
  const Vec3 eye(0, 0.5f, 5), lamp(0.5f, 1, 2);
  world.camera().position = eye, world.camera().look_at({0, 0, 0});
  world.ambient = {0.1f, 0.05f, 0.2f};
  world.suns[1] = {.from = {-2, 1, 2}, .color = {1, 0.8f, 0.5f}, .energy = 0.5f};
  world.lamps[1] = {.place = lamp, .color = {0.3f, 0.6f, 1}, .energy = 0.7f, .range = 3, .falloff = 2};
  const Color base(0.9f, 0.7f, 0.8f);
  world.add<Item3D>(Shape3D::sphere(RADIUS, 160),
                    std::make_shared<Surface3D>(Surface3D{.color = base, .roughness = ROUGH}));
  const Image seen = picture();

  int compared = 0;
  for (int y = 20; y < 236; y += 9)
    for (int x = 20; x < 236; x += 9) {
      const Ray3D ray = world.camera().ray_at({float(x) + 0.5f, float(y) + 0.5f}, view.pixels());
      // Puts the ray into the equation of a sphere around the origin: along is the distance to the
      // point of the ray nearest the centre, under the square of half the chord. Straight at the
      // centre from about 5.02 away, along is 5.02, under is 1 and the surface is hit at 4.02.
      const float along = -glm::dot(ray.origin, ray.direction),
                  under = along * along - glm::dot(ray.origin, ray.origin) + RADIUS * RADIUS;
      if (under < 0.05f) continue;  // at its edge the triangles show
      // The smaller root is the side that faces the camera. As the sphere is centred on the
      // origin, the hit point itself gives the normal.
      const Vec3 at = ray.origin + ray.direction * (along - std::sqrt(under)), normal = glm::normalize(at);
      const float sun = 0.5f * std::max(0.0f, glm::dot(normal, glm::normalize(Vec3(-2, 1, 2))));
      const Vec3 way = lamp - at;
      // Light fades linearly to nothing at the range of 3, then is squared for the falloff of 2.
      // At a distance of 1.5 that is 0.5 squared times the energy 0.7, or 0.175 before the angle
      // counts.
      const float near = std::max(0.0f, 1 - glm::length(way) / 3),
                  glow = 0.7f * near * near * std::max(0.0f, glm::dot(normal, glm::normalize(way)));
      // Each channel is the base colour times the sum of ambient, sun and lamp, the last two
      // weighted with their own colours.
      const Color wanted(base.r * (0.1f + sun + 0.3f * glow), base.g * (0.05f + 0.8f * sun + 0.6f * glow),
                         base.b * (0.2f + 0.5f * sun + glow));
      const Color is = seen.pixel(x, y);
      EXPECT_NEAR(is.r * 255, wanted.r * 255, 2) << x << ", " << y;
      EXPECT_NEAR(is.g * 255, wanted.g * 255, 2) << x << ", " << y;
      EXPECT_NEAR(is.b * 255, wanted.b * 255, 2) << x << ", " << y;
      ++compared;
    }
  // Guards against a test that passes because the sphere is missing from the sampled rays: of 576
  // samples, more than 100 must have hit it.
  EXPECT_GT(compared, 100);
}

// Small squares in depth: the middle of what each covers lies where the camera says.
TEST_F(SpaceDrawingTest, AGridStandsWhereTheCameraProjectsIt) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  world.camera().position = {1, 2, 6}, world.camera().look_at({0, 0, 0});
  const Shape3DRef square = Shape3D::upright({0.3f, 0.3f});
  for (int i = 0; i < 25; ++i) {
    // Spreads the squares over five columns, five rows and three depths; i = 7 gives (0, -0.5, 0).
    const Vec3 at(float(i % 5 - 2) * 0.5f, float(i / 5 - 2) * 0.5f, float(i % 3 - 1));
    for (auto& child : world.children())
      if (auto* old = dynamic_cast<Item3D*>(child.get())) old->free_later();
    auto& item = world.add<Item3D>(square);
    item.position = at, item.faces_camera = true;
    const Vec2 seen = middle_of_picture(), wanted = place_of(at);
    EXPECT_NEAR(seen.x, wanted.x, 0.5f) << i;
    EXPECT_NEAR(seen.y, wanted.y, 0.5f) << i;
  }
}

TEST_F(SpaceDrawingTest, AWorldIsDrawnOnlyWhenItLooksDifferent) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  auto surface = std::make_shared<Surface3D>();
  auto& holder = world.add<Node3D>();
  holder.position = {0, 0, -5};
  holder.add<Item3D>(Shape3D::box({1, 1, 1}), surface);
  // Counts the pictures drawn during ten frames after a change. One means that the change was
  // noticed and that drawing then stopped again. The steps below build on each other, so their
  // order matters.
  const auto drawn_after = [&](const std::function<void()>& change) {
    const int before = world.counts().pictures;
    change();
    for (int i = 0; i < 10; ++i) stage.frame();
    return world.counts().pictures - before;
  };
  EXPECT_EQ(drawn_after([] {}), 1) << "the first picture";
  EXPECT_EQ(drawn_after([] {}), 0);
  EXPECT_EQ(drawn_after([&] { holder.rotation.y = 1; }), 1);
  EXPECT_EQ(drawn_after([&] { surface->color = {1, 0, 0}; }), 1);
  EXPECT_EQ(drawn_after([&] { world.lamps[0].energy = 1; }), 1);
  EXPECT_EQ(drawn_after([&] { world.camera().position.x = 1; }), 1);
  EXPECT_EQ(drawn_after([&] { view.set_pixels({100, 100}); }), 1);
  EXPECT_EQ(drawn_after([&] { holder.visible = false; }), 1);
  // Relies on the step before, which hid the holder.
  EXPECT_EQ(drawn_after([&] { holder.position.x = 3; }), 0) << "nobody sees it";
  // Particles move on by themselves, so nearly every one of the ten frames needs a new picture.
  EXPECT_GT(drawn_after([&] { world.add<Particles3D>(ParticleLook3D{.lifetime = 9}).position.z = -5; }), 8);
}

TEST_F(SpaceDrawingTest, LightOnAThingMultipliesWhatIsThere) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  const auto wall = [&](float z, Color color) -> Item3D& {
    auto& item = world.add<Item3D>(Shape3D::upright({9, 9}));
    item.position.z = z, item.tint = color;
    return item;
  };
  wall(-3, {0.4f, 0.2f, 0.1f});
  // Adds to the wall its own colour times the light's colour and alpha: 0.4 * (1 + 1 * 0.5) = 0.6
  // for red, 0.2 * (1 + 0.5 * 0.5) = 0.25 for green, and blue stays 0.1.
  wall(-2, {1, 0.5f, 0, 0.5f}).blend = Blend::light;
  const Color seen = picture().pixel(128, 128);
  EXPECT_EQ(seen.to_hex(), Color(0.6f, 0.25f, 0.1f).to_hex());
}

TEST_F(SpaceDrawingTest, ParticlesFlyAsTheirAgeSays) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  world.camera().position = {0, 0, 5};
  ParticleLook3D look{.amount = 1,
                      .lifetime = 4,
                      .released_at_once = 1,
                      .run_ahead = 1,
                      .spread = 0,
                      .speed_min = 1,
                      .speed_max = 1,
                      .gravity = {0.5f, -1, 0},
                      .size_min = 0.2f,
                      .size_max = 0.2f};
  auto& dot = world.add<Particles3D>(look);
  view.set_update(Viewport::Update::never);
  int ends = 0;
  dot.on_finished.connect([&] { ++ends; });
  // With the second run ahead and the frame of the picture, the age is 2. Gravity has then moved
  // the dot by (0.5, -1) * 2 * 2 / 2 = (1, -2) and its upward speed of 1 by (0, 2), which puts it
  // at (1, 0, 0).
  dot.update(1 - 1.0 / 60);  // the picture takes a frame
  EXPECT_LT((middle_of_picture() - place_of({1, 0, 0})).length(), 0.5f);
  // The age passes 4, the lifetime, so the only particle is gone and the picture is black.
  stage.run_for(3);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(middle_of_picture(), Vec2());
}

}  // namespace
}  // namespace qm
