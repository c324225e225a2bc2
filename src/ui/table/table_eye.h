// The camera over the 3D table: converts points of the table to pixels of the view and back. Cards and effects draw
// themselves on the stage as pictures in perspective, so that a frame costs only what changes.
#pragma once

#include <vector>

#include "scene/control.h"
#include "scene/space/node3d.h"
#include "ui/table/board3d_layout.h"

namespace qm {

class TableEye {
 public:
  void look(const Board3DLayout::Pose& pose, Vec2 pixels);  // `pixels`: size of the view
  const Board3DLayout::Pose& pose() const { return _pose; }
  const Camera3D& camera() const { return _camera; }
  Vec2 pixels() const { return _pixels; }

  Vec2 pixel_of(Vec3 point) const { return see(point).position; }
  Ray3D ray_at(Vec2 pixel) const { return _camera.ray_at(pixel, _pixels); }
  std::optional<Vec3> table_point(Vec2 pixel, float height = 0) const {
    return Board3DLayout::ray_plane(ray_at(pixel), height);
  }
  float pixels_a_unit(Vec3 at) const;  // across the view

  // A corner of a picture. Points behind the camera land far outside the view.
  Vertex see(Vec3 point, Vec2 uv = {}, Color color = {1, 1, 1}) const;
  // Adds a picture that lies in the xz plane of `place`, its top toward -z, as two triangles
  void add_lying(std::vector<Vertex>& corners, const Transform3D& place, Vec2 size, Color color = {1, 1, 1},
                 const Rect& uv = {{0, 0}, {1, 1}}) const;
  Rect bounds(const Transform3D& place, Vec2 size) const;  // of such a picture

 private:
  Board3DLayout::Pose _pose{};
  Camera3D _camera;
  Vec2 _pixels{1920, 1080};
  Transform3D _to_clip{1};
};

// A control's rectangle on the stage, without shakes, which would redraw the whole table.
inline Rect resting_place(const Control& control) {
  return control.global_layout_transform().bounds({{}, control.size()});
}

Transform3D placed_at(Vec3 position, float turn = 0);  // radians about the vertical axis

}  // namespace qm
