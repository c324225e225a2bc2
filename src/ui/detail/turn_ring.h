// The ring under a large card while it is turned: two nibs show which way its front and its back face, and the arc that
// it has turned through is bright.
#pragma once

#include "scene/control.h"

namespace qm {

class TurnRing : public Control {
 public:
  static constexpr Vec2 RADII{216, 38};
  TurnRing();
  void follow(float yaw, bool turning, double dt);
  void draw(Canvas& canvas) override;

 private:
  Vec2 _at(float angle, float reach = 1) const;  // angle from the viewer's side, to the right
  float _yaw = 0;
  double _rested = 1e9;  // seconds since the card came to rest
};

}  // namespace qm
