// The ring under a large card while it is turned: two nibs show where its front and its back look, and the arc it has
// been turned by is bright.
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
  Vec2 _at(float angle, float reach = 1) const;  // from the onlooker's side, to the right
  float _yaw = 0;
  double _rested = 1e9;  // seconds since the card came to rest
};

}  // namespace qm
