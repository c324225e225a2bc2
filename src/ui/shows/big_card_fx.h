// A card that flies from its pile to the middle of the screen, stays a moment and burns away. Cards shown at the same
// time lie side by side.
#pragma once

#include <functional>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class BigCardFx : public Control {
 public:
  static constexpr int LAYER = 46;
  static Vec2 card_size(float height);  // of the window
  static constexpr double FLY_TIME = 0.34, HOLD_TIME = 0.75, BURN_TIME = 0.55;

  struct Show {
    CardRef card;
    Vec2 from;         // middle of the pile, on the stage
    double delay = 0;  // seconds, not multiplied by `pace`
    double pace = 1;
    std::function<void()> shown, burning, gone;  // each called once; each optional
  };
  // Null when flights are off; then no callback runs.
  static BigCardFx* play(Control& host, Show show);

  explicit BigCardFx(Show show) : _show(std::move(show)) {}

 private:
  void _fly();
  void _burn();
  const Show _show;
};

}  // namespace qm
