// A control that shows a world. Its picture has as many pixels as the control covers on the screen.
#pragma once

#include "scene/space/world3d.h"

namespace qm {

class WorldView : public Control {
 public:
  WorldView();
  Viewport& view;
  World3D& world;

  bool seen() const;  // neither it nor an ancestor is hidden or transparent; if false, nothing in it has to move

  void set_samples(int samples);  // 0 or 2: smooth edges
  // Convert between the control's own coordinates and the world
  Vec2 place_of(Vec3 point) const { return world.camera().project(point, size()); }
  Ray3D ray_at(Vec2 place) const { return world.camera().ray_at(place, size()); }

  void draw(Canvas& canvas) override;
  void resized() override;
};

}  // namespace qm
