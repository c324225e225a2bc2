// A small 3D scene: items, lights, surroundings to reflect and a camera. It is drawn into the Viewport that holds it,
// and only when something in it looks different from before.
//
//   auto& view = add<Viewport>(Vec2{640, 360});
//   auto& world = view.add<World3D>();
//   world.camera().position = {0, 1, 4};
//   world.camera().look_at({0, 0, 0});
//   world.suns[0] = {.from = {-0.5f, 0.6f, 0.6f}, .energy = 0.8f};
//   auto gold = std::make_shared<Surface3D>(Surface3D{.color = {0.7f, 0.5f, 0.2f}, .metallic = 1, .roughness = 0.3f});
//   world.add<Item3D>(Shape3D::ring(0.8f, 1), gold);
//   world.add<Item3D>(Shape3D::upright({1, 1.4f})).texture = face;  // unlit
//
// Texts are labels composed into a picture (`compose`, scene/viewport.h) on a quad.
#pragma once

#include <array>

#include "scene/space/item3d.h"
#include "scene/viewport.h"

namespace qm {

// Light from far away.
struct Sun3D {
  Vec3 from{0, 1, 0};  // the direction toward it
  Color color{1, 1, 1};
  float energy = 0;
  float shine = 1;  // brightness of its highlights
};

// Light from a place.
struct Lamp3D {
  Vec3 place{0, 0, 0};
  Color color{1, 1, 1};
  float energy = 0;
  float range = 5;    // distance at which it ends
  float falloff = 1;  // above 1: it fades sooner
  float shine = 1;
};

// What metal reflects: a warm lamp, a horizon, and light along the edges of items.
struct Room3D {
  Vec3 lamp_from{-0.62f, 0.52f, 0.6f};
  Color lamp{1, 0.84f, 0.6f};
  Color horizon{0.2f, 0.2f, 0.3f};
  float rim = 0.5f;
};

// The root of a 3D scene. Its camera looks along -z from the origin until it is moved.
class World3D : public Node3D {
 public:
  World3D();
  Camera3D& camera() const { return _camera; }

  // Light, in the world's own space
  std::array<Sun3D, 3> suns;
  std::array<Lamp3D, 2> lamps;
  Color ambient{0.36f, 0.36f, 0.36f};
  Room3D room;
  bool tone_mapping = true;  // fades colors above white softly into white

  // Cost of the last picture, and the number of pictures so far
  struct Counts {
    int pictures = 0, calls = 0, triangles = 0;
  };
  const Counts& counts() const { return _counts; }

  void entered() override;
  void left() override;

 private:
  void _draw();
  uint64_t _look() const;
  Ref<Viewport> _view;
  Camera3D& _camera;
  Counts _counts;
};

}  // namespace qm
