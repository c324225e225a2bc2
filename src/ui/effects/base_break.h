// The destruction of a base: the screen goes dark, cracks of light spread over it from the base, the base's panel
// bursts, and the pieces hang in the air until the result appears.
#pragma once

#include "scene/control.h"

namespace qm {

class BaseBreak {
 public:
  static constexpr double CRACKS = 0.16, BURSTS = 0.4;  // seconds, one after the other
  static constexpr double HOLD = 0.3;                   // the pieces hang in the air
  // `heart` is the stage point where the cracks begin. The effect frees itself a little after the times above.
  static void play(Control& host, const Control& panel, Vec2 heart, Color color, double pace);
};

}  // namespace qm
