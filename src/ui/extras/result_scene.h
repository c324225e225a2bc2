// What a match ends with, around the panel of its result: the winner's character before a risen sun under golden
// letters, or the beaten one in ash, struck out by a red stroke. A draw is neither.
#pragma once

#include "core/catalogue/card_def.h"
#include "ui/battle/result_overlay.h"

namespace qm {

class ResultScene {
 public:
  enum class Outcome { win, loss, draw };
  // Its parts belong to the overlay from then on and follow the panel.
  static void put_around(ResultOverlay& overlay, Outcome outcome, CardRef character);
};

}  // namespace qm
