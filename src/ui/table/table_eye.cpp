/*
 * Projects points of the table to pixels with one matrix, which look() builds from the pose and
 * the view's size. Pictures, bounds and scales all go through see(), so they agree with each
 * other. look() must run again when the pose or the size changes.
 */
#include "ui/table/table_eye.h"

#include <algorithm>
#include <array>
#include <glm/gtc/matrix_transform.hpp>

namespace qm {

Transform3D placed_at(Vec3 position, float turn) {
  // Turns the picture about its own middle first and then moves it; the other order would swing it
  // around the table's origin.
  return glm::rotate(glm::translate(Transform3D(1), position), turn, Vec3(0, 1, 0));
}

void TableEye::look(const Board3DLayout::Pose& pose, Vec2 pixels) {
  _pose = pose, _pixels = pixels;
  _camera.position = pose.position, _camera.field_of_view = pose.fov;
  _camera.nearest = 2, _camera.farthest = 80;
  _camera.look_at(pose.target);
  _to_clip = _camera.projection(pixels.x / pixels.y) * _camera.view();
}

Vertex TableEye::see(Vec3 point, Vec2 uv, Color color) const {
  constexpr float LEAST_DEPTH = 0.01f;
  const glm::vec4 clip = _to_clip * glm::vec4(point, 1);
  // Without this floor a point in the camera's plane would divide by zero, and one behind it would
  // appear mirrored inside the view.
  const float depth = std::max(clip.w, LEAST_DEPTH);
  // Clip space runs from -1 to 1 with y upward, pixels from 0 with y downward. At 1920 pixels
  // across, clip.x / depth = 0.5 gives 0.75 * 1920 = 1440.
  return {Vec2{(clip.x / depth + 1) / 2, (1 - clip.y / depth) / 2} * _pixels, uv, color, depth};
}

float TableEye::pixels_a_unit(Vec3 at) const { return pixel_of(at + Vec3(1, 0, 0)).x - pixel_of(at).x; }

namespace {

constexpr std::array<Vec2, 4> AROUND = {{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}};

Vec3 corner_of(const Transform3D& place, Vec2 size, Vec2 way) {
  return Vec3(place * glm::vec4(way.x * size.x / 2, 0, way.y * size.y / 2, 1));
}

}  // namespace

void TableEye::add_lying(std::vector<Vertex>& corners, const Transform3D& place, Vec2 size, Color color,
                         const Rect& uv) const {
  std::array<Vertex, 4> seen;
  for (size_t i = 0; i < AROUND.size(); ++i)
    seen[i] = see(corner_of(place, size, AROUND[i]), uv.position + uv.size * (AROUND[i] + Vec2{1, 1}) / 2, color);
  for (const int i : {0, 1, 2, 0, 2, 3}) corners.push_back(seen[i]);
}

Rect TableEye::bounds(const Transform3D& place, Vec2 size) const {
  // Starts at the picture's middle, which lies inside the box, rather than at (0, 0), which would
  // stretch it.
  Vec2 low = pixel_of(Vec3(place[3])), high = low;
  for (const Vec2 way : AROUND) {
    const Vec2 at = pixel_of(corner_of(place, size, way));
    low = {std::min(low.x, at.x), std::min(low.y, at.y)}, high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  return {low, high - low};
}

}  // namespace qm
