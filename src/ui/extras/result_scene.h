// The scene around a match's result panel. A victory shows the player's character before a risen sun under golden
// letters; a defeat shows the character ash-gray and struck out in red; a draw only dims it.
#pragma once

#include "core/catalogue/card_def.h"
#include "ui/battle/result_overlay.h"

namespace qm {

class ResultScene {
 public:
  enum class Outcome { win, loss, draw };
  // The overlay owns the parts, which follow its panel.
  static void put_around(ResultOverlay& overlay, Outcome outcome, CardRef character);
};

}  // namespace qm
