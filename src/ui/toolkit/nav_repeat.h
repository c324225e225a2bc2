// Makes steps of a direction that is held: one at once, the next after a moment, then a quick row of them.
#pragma once

#include <vector>

#include "base/geometry.h"

namespace qm {

class NavRepeat {
 public:
  static constexpr double INITIAL = 0.35, REPEAT = 0.12;
  static constexpr int MAX_STEPS = 4;  // of one update

  std::vector<Vec2> update(Vec2 direction, double dt);  // each step is the direction
  void reset() { held = {}, _timer = 0; }
  Vec2 held;

 private:
  double _timer = 0;  // until the next step
};

}  // namespace qm
