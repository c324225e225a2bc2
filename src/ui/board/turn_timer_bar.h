// The thin bar along the foot of the battle screen that fills as the planning time runs out.
#pragma once

#include "scene/control.h"

namespace qm {

class TurnTimerBar : public Control {
 public:
  static constexpr float HEIGHT = 5, WARN_AT = 0.75f, DANGER_AT = 0.9f;
  static constexpr int LAYER = 50;
  TurnTimerBar();
  void set_time(double left, double total);
  static Color color_for(float used);
  float used = 0;  // share of the time
  void draw(Canvas& canvas) override;
};

}  // namespace qm
