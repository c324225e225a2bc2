// A gold coin that flies from one player's panel to the other's when the right to reveal first changes sides.
#pragma once

#include <functional>

#include "scene/control.h"

namespace qm {

class PriorityCoin : public Control {
 public:
  static constexpr float RADIUS = 30, ARC = 90;
  static constexpr double TIME = 0.85;
  static constexpr int TURNS = 2;
  static constexpr Color GOLD{1, 0.78f, 0.2f}, RIM{0.55f, 0.36f, 0.05f}, FACE{0.32f, 0.24f, 0.05f};

  // `from` and `to` are points on the stage. Null when flights are off; `landed` has run by then.
  static PriorityCoin* fly(Control& layer, Vec2 from, Vec2 to, double pace, std::function<void()> landed);
  PriorityCoin();
  void place(Vec2 from, Vec2 to, float t);
  void draw(Canvas& canvas) override;
};

}  // namespace qm
