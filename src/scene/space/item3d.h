// A shape at a place in the world, and what it is made of.
#pragma once

#include <memory>
#include <string>

#include "scene/shader.h"
#include "scene/space/node3d.h"
#include "scene/space/shape3d.h"

namespace qm {

// The material of a lit item. It is shared: a change shows on all items that use it.
struct Surface3D {
  std::string name;  // given by the model it comes from
  Color color{1, 1, 1};
  TextureRef texture;      // times the color
  float metallic = 0;      // 1: reflects the room, tinted by its color
  float roughness = 0.5f;  // 0: a sharp mirror
  Color glow{0, 0, 0};     // light of its own
  float glow_energy = 1;
  bool both_sides = false;
  MaterialRef program;  // replaces the built-in lit shader; see "shaders/space.glsl"
};
using Surface3DRef = std::shared_ptr<Surface3D>;

class Item3D : public Node3D {
 public:
  explicit Item3D(Shape3DRef shape_ = nullptr) : shape(std::move(shape_)) {}
  // A lit body, which hides what is behind it.
  Item3D(Shape3DRef shape_, Surface3DRef surface_)
      : shape(std::move(shape_)), surface(std::move(surface_)), solid(true) {}

  Shape3DRef shape;
  Surface3DRef surface;  // lit by the world's lights. Null: unlit, texture times corner colors times tint
  TextureRef texture;
  Color tint{1, 1, 1};
  MaterialRef material;  // a shader of its own, any of "shaders/"
  Blend blend = Blend::normal;
  bool solid = false;         // hides what is behind it; all others are drawn later, by priority, the farthest first
  int priority = 0;           // of items that aren't solid: higher numbers are drawn on top
  bool tested = true;         // hidden by nearer solid items
  bool faces_camera = false;  // always turned to the camera, whatever its rotation
};

}  // namespace qm
