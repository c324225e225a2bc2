// The end of a base: everything else goes dark, light cracks the whole screen from its heart outward, its panel bursts
// and the pieces hang in the air until the result comes.
#pragma once

#include "scene/control.h"

namespace qm {

class BaseBreak {
 public:
  static constexpr double CRACKS = 0.16, BURSTS = 0.4;  // first the one, then the other
  static constexpr double HOLD = 0.3;                   // the pieces hang in the air
  // The heart is a point of the stage. It frees itself, a little later than all of that.
  static void play(Control& host, const Control& panel, Vec2 heart, Color color, double pace);
};

}  // namespace qm
