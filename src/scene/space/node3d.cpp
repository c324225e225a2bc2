/*
 * Builds a node's matrix from its fields and chains it with those above to reach the world.
 * Nothing is cached, so a change shows at the next call. The camera uses the same chain: `view`
 * inverts its place, and `project` and `ray_at` share that view and the field of view, so each
 * undoes the other.
 */
#include "scene/space/node3d.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

namespace qm {

namespace {

Transform3D turned(Vec3 rotation) {
  const Transform3D yaw = glm::rotate(Transform3D(1), rotation.y, Vec3(0, 1, 0));
  return glm::rotate(glm::rotate(yaw, rotation.x, Vec3(1, 0, 0)), rotation.z, Vec3(0, 0, 1));
}

}  // namespace

Transform3D Node3D::transform() const {
  return glm::scale(glm::translate(Transform3D(1), position) * turned(rotation), scale);
}

Transform3D Node3D::global_transform() const {
  const auto* above = ancestor<Node3D>();
  return above ? above->global_transform() * transform() : transform();
}

void Node3D::look_at(Vec3 target) {
  const auto* above = ancestor<Node3D>();
  const Transform3D to_own = above ? glm::inverse(above->global_transform()) : Transform3D(1);
  // Brought into the space of the node above, where `position` and `rotation` apply.
  const Vec3 way = Vec3(to_own * glm::vec4(target, 1)) - position;
  if (glm::length(way) == 0) return;
  // The node faces along -z: a way of (0, 0, -5) gives no turn, (-5, 0, 0) a yaw of a quarter
  // turn.
  rotation = {std::atan2(way.y, std::hypot(way.x, way.z)), std::atan2(-way.x, -way.z), 0};
}

// ---- Camera ----

Transform3D Camera3D::view() const {
  // A scale of the camera or its ancestors would zoom the picture.
  Transform3D place = global_transform();
  for (int i = 0; i < 3; ++i) place[i] = glm::vec4(glm::normalize(Vec3(place[i])), 0);
  return glm::inverse(place);
}

Transform3D Camera3D::projection(float aspect) const {
  return glm::perspective(glm::radians(field_of_view), aspect, nearest, farthest);
}

Vec2 Camera3D::project(Vec3 point, Vec2 pixels) const {
  constexpr float OUTSIDE = 1000, LEAST_DEPTH = 0.0001f;
  const Vec3 seen(view() * glm::vec4(point, 1));
  const float half = std::tan(glm::radians(field_of_view) / 2), depth = -seen.z;
  const Vec2 share = depth <= LEAST_DEPTH ? Vec2{OUTSIDE, OUTSIDE}
                                          : Vec2{seen.x / depth / (half * pixels.x / pixels.y), seen.y / depth / half};
  // Pixels count downward from the top, so y is flipped.
  return Vec2{(share.x + 1) / 2, (1 - share.y) / 2} * pixels;
}

Ray3D Camera3D::ray_at(Vec2 pixel, Vec2 pixels) const {
  const float half = std::tan(glm::radians(field_of_view) / 2);
  const Vec3 seen((pixel.x / pixels.x * 2 - 1) * half * pixels.x / pixels.y, (1 - pixel.y / pixels.y * 2) * half, -1);
  const Transform3D place = glm::inverse(view());
  // The 0 keeps the camera's position out of the direction.
  return {Vec3(place[3]), glm::normalize(Vec3(place * glm::vec4(seen, 0)))};
}

}  // namespace qm
