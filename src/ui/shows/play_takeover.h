// A card that takes the whole screen for half a second as it comes into play: the board goes dark, and its figure acts
// in the light of its faction, over its name in metal and its numbers. A card without a figure shows itself. It takes
// no input, and nothing waits for it.
#pragma once

#include <functional>
#include <string>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

// What a takeover may show in place of the card's own
struct TakeoverOverride {
  std::string color;            // as hex text; another one counts as none
  std::string effect = "full";  // or "rays", "beams", "burst", "none"
  std::function<void(Control& overlay, Vec2 center, Color accent, double pace)> draw;  // in place of those
  std::string name;
};

class PlayTakeover {
 public:
  static constexpr std::string_view NAME = "PlayTakeover", MARK = "play_takeover";
  static constexpr double HOLD = 0.34, FADE = 0.12;
  static constexpr float CARD_SCALE = 1.55f;

  // Null when it may not be shown. One that already runs on the host gives way.
  static Control* play(Control& host, CardRef card, double pace = 1, const TakeoverOverride& instead = {});
  static void dismiss(Control& host);
  static bool shows(const Control& host);
};

}  // namespace qm
