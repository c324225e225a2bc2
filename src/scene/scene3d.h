// A small world in space: things with a place, shapes with a picture or a shader, a camera. It is drawn into the
// Viewport it stands in.
//
//   auto& view = add<Viewport>(Vec2{640, 360});
//   auto& world = view.add<World3D>();
//   world.camera().position = {0, 1, 4};
//   world.camera().look_at({0, 0, 0});
//   world.add<Item3D>(Shape3D::upright({1, 1.4f})).texture = face;
#pragma once

#include <memory>
#include <vector>

#include "scene/math3d.h"
#include "scene/viewport.h"

namespace qm {

class Node3D : public Node {
 public:
  Vec3 position{0, 0, 0};
  Vec3 rotation{0, 0, 0};  // radians: pitch about x, yaw about y, roll about z; applied yaw · pitch · roll
  Vec3 scale{1, 1, 1};
  bool visible = true;  // with all it holds

  Transform3D transform() const;         // to the node above
  Transform3D global_transform() const;  // to the world
  void look_at(Vec3 target);             // a point of the world; up stays up
};

class Camera3D : public Node3D {
 public:
  float field_of_view = 30;  // vertical, in degrees; the width follows the picture
  float nearest = 0.1f, farthest = 50;

  // Between the world and a picture of this size. What lies behind the camera lands far outside of the picture.
  Vec2 project(Vec3 point, Vec2 pixels) const;
  Ray3D ray_at(Vec2 pixel, Vec2 pixels) const;
  Transform3D view() const;                    // from the world to the camera
  Transform3D projection(float aspect) const;  // width : height
};

// Triangles, shared between the items that show them.
class Shape3D {
 public:
  struct Corner {
    Vec3 position;
    Vec2 uv;
    Color color{1, 1, 1};
  };
  static std::shared_ptr<Shape3D> upright(Vec2 size);  // a quad around its middle, facing +z
  static std::shared_ptr<Shape3D> flat(Vec2 size);     // lying, facing up; the picture's top points to -z
  static std::shared_ptr<Shape3D> triangles(std::vector<Corner> corners);

  const std::vector<Corner>& corners() const { return _corners; }

 private:
  explicit Shape3D(std::vector<Corner> corners) : _corners(std::move(corners)) {}
  std::vector<Corner> _corners;
};
using Shape3DRef = std::shared_ptr<Shape3D>;

// A shape at a place. Unlit: its colour is that of picture, corners and tint, or what its material's program says.
class Item3D : public Node3D {
 public:
  explicit Item3D(Shape3DRef shape_ = nullptr) : shape(std::move(shape_)) {}
  Shape3DRef shape;
  TextureRef texture;
  Color tint{1, 1, 1};
  MaterialRef material;
  Blend blend = Blend::normal;
  bool solid = false;         // hides what is behind it; all others are drawn after it, by priority, the farthest first
  int priority = 0;           // of what is not solid: high numbers lie above low ones
  bool tested = true;         // hidden by what is solid and nearer
  bool faces_camera = false;  // turns to it, whatever its rotation
};

// The top of a world. Its camera looks along -z from the origin until it is moved.
class World3D : public Node3D {
 public:
  World3D();
  Camera3D& camera() const { return _camera ? *_camera : _first_camera; }
  void set_camera(Camera3D& camera) { _camera = camera; }  // one of the world's nodes
  void entered() override;
  void left() override;

 private:
  void _draw();
  Ref<Viewport> _view;
  Camera3D& _first_camera;
  Ref<Camera3D> _camera;
};

}  // namespace qm
