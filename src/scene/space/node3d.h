// Nodes with a place in 3D space, and the camera.
#pragma once

#include "base/geometry.h"
#include "scene/math3d.h"
#include "scene/node.h"

namespace qm {

class Node3D : public Node {
 public:
  Vec3 position{0, 0, 0};
  Vec3 rotation{0, 0, 0};  // radians: pitch about x, yaw about y, roll about z; applied yaw · pitch · roll
  Vec3 scale{1, 1, 1};
  bool visible = true;  // false also hides everything below it

  Transform3D transform() const;         // to the node above
  Transform3D global_transform() const;  // to the world
  void look_at(Vec3 target);             // a point of the world; up stays up
};

class Camera3D : public Node3D {
 public:
  float field_of_view = 30;  // vertical, in degrees; the width follows the picture
  float nearest = 0.1f, farthest = 50;

  // Convert between the world and a picture of `pixels`. Points behind the camera land far outside of the picture.
  Vec2 project(Vec3 point, Vec2 pixels) const;
  Ray3D ray_at(Vec2 pixel, Vec2 pixels) const;
  Transform3D view() const;                    // from the world to the camera
  Transform3D projection(float aspect) const;  // width : height
};

}  // namespace qm
