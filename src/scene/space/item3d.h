// A shape at a place in the world, and what it is made of.
#pragma once

#include <memory>
#include <string>

#include "scene/shader.h"
#include "scene/space/node3d.h"
#include "scene/space/shape3d.h"

namespace qm {

// What a lit thing is made of. Shared: whoever changes one changes all that show it.
struct Surface3D {
  std::string name;  // given by the model it comes from
  Color color{1, 1, 1};
  TextureRef texture;      // times the colour
  float metallic = 0;      // 1: it mirrors the room in its own colour
  float roughness = 0.5f;  // 0: a sharp mirror
  Color glow{0, 0, 0};     // light of its own
  float glow_energy = 1;
  bool both_sides = false;
  MaterialRef program;  // of its own, in place of the lit one; see "shaders/space.glsl"
};
using Surface3DRef = std::shared_ptr<Surface3D>;

class Item3D : public Node3D {
 public:
  explicit Item3D(Shape3DRef shape_ = nullptr) : shape(std::move(shape_)) {}
  // A lit body, which hides what is behind it.
  Item3D(Shape3DRef shape_, Surface3DRef surface_)
      : shape(std::move(shape_)), surface(std::move(surface_)), solid(true) {}

  Shape3DRef shape;
  Surface3DRef surface;  // lit by the world's lights. Without one: the colour is that of picture, corners and tint
  TextureRef texture;
  Color tint{1, 1, 1};
  MaterialRef material;  // a program of its own: any of "shaders/"
  Blend blend = Blend::normal;
  bool solid = false;         // hides what is behind it; all others are drawn after it, by priority, the farthest first
  int priority = 0;           // of what is not solid: high numbers lie above low ones
  bool tested = true;         // hidden by what is solid and nearer
  bool faces_camera = false;  // turns to it, whatever its rotation
};

}  // namespace qm
