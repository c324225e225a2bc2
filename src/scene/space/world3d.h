// A small world in space: things with a place, lights, surroundings to mirror, a camera. It is drawn into the Viewport
// it stands in, and only when something in it looks different from before.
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
  float shine = 1;  // how bright it glitters on what mirrors
};

// Light from a place.
struct Lamp3D {
  Vec3 place{0, 0, 0};
  Color color{1, 1, 1};
  float energy = 0;
  float range = 5;    // where it ends
  float falloff = 1;  // above 1: it fades sooner
  float shine = 1;
};

// What metal mirrors: a warm lamp, a horizon, and light that runs along the edges of things.
struct Room3D {
  Vec3 lamp_from{-0.62f, 0.52f, 0.6f};
  Color lamp{1, 0.84f, 0.6f};
  Color horizon{0.2f, 0.2f, 0.3f};
  float rim = 0.5f;
};

// The top of a world. Its camera looks along -z from the origin until it is moved.
class World3D : public Node3D {
 public:
  World3D();
  Camera3D& camera() const { return _camera; }

  // Light, in the world's own space
  std::array<Sun3D, 3> suns;
  std::array<Lamp3D, 2> lamps;
  Color ambient{0.36f, 0.36f, 0.36f};
  Room3D room;
  bool tone_mapping = true;  // what is brighter than white fades into it softly

  // What the last picture took, and how many there have been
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
