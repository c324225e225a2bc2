// Fills the screen with a card for half a second as it comes into play: the board goes dark, and the card's figure acts
// in the light of its faction, above the card's name and numbers. A card without a figure is shown whole. The show
// takes no input, and nothing waits for it.
#pragma once

#include <functional>
#include <string>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

// Replaces parts of the card's own takeover
struct TakeoverOverride {
  std::string color;            // as hex text; anything else is ignored
  std::string effect = "full";  // or "rays", "beams", "burst", "none"
  std::function<void(Control& overlay, Vec2 center, Color accent, double pace)> draw;  // replaces `effect`
  std::string name;
};

class PlayTakeover {
 public:
  static constexpr std::string_view NAME = "PlayTakeover", MARK = "play_takeover";
  static constexpr double HOLD = 0.34, FADE = 0.12;
  static constexpr float CARD_SCALE = 1.55f;

  // Null without a card or with flights off. Replaces one that already runs on the host.
  static Control* play(Control& host, CardRef card, double pace = 1, const TakeoverOverride& instead = {});
  static void dismiss(Control& host);
  static bool shows(const Control& host);
};

}  // namespace qm
