// A control that shows a world. Its picture has as many pixels as the control covers on the screen.
#pragma once

#include "scene/space/world3d.h"

namespace qm {

class WorldView : public Control {
 public:
  WorldView();
  Viewport& view;
  World3D& world;

  bool seen() const;  // neither hidden nor faded away, by itself or by what holds it; else nothing in it need move

  void set_samples(int samples);  // 0 or 2: smooth edges
  // Between the control's own places and the world
  Vec2 place_of(Vec3 point) const { return world.camera().project(point, size()); }
  Ray3D ray_at(Vec2 place) const { return world.camera().ray_at(place, size()); }

  void draw(Canvas& canvas) override;
  void resized() override;
};

}  // namespace qm
