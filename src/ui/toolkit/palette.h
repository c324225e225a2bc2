// The colors that several screens share, from dark to light; the inks and the gold of cards are those of
// cardkit/livery.h, and what follows the player's theme stands in ui_theme.h. A tone that one drawing needs alone stays
// with that drawing.
#pragma once

#include "base/color.h"

namespace qm {

struct Palette {
  // Metal
  static constexpr Color BRONZE = Color::hex("58411b"), BRASS = Color::hex("785c30"), OLD_GOLD = Color::hex("c99f4c"),
                         PALE_GOLD = Color::hex("e1b968"), SHINE = Color::hex("efd499");
  static constexpr Color DULL_IRON = Color::hex("45426c"), IRON = Color::hex("555978");

  // Light of lamps and candles
  static constexpr Color GLOW = Color::hex("ffbe5a"), LAMP = Color::hex("ffc460"), CANDLE = Color::hex("ffd98a"),
                         IVORY = Color::hex("fff0c4");

  // What keys and pad have chosen, and the purse's dust
  static constexpr Color FOCUS{1, 0.92f, 0.55f}, DUST{0.65f, 0.8f, 1};

  // The edge of great letters and what darkens a screen behind them; the outline of others that stand on a picture
  static constexpr Color INK{0.02f, 0.015f, 0.06f}, OUTLINE{0, 0, 0, 0.75f};
};

}  // namespace qm
