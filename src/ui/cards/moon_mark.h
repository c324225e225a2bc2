// Day and night in a match, as the cards on the screen know it: the mark of cards that read the moon, the line that
// their tooltips add, and the drawn sun and moon.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "cardkit/keyword_layer.h"
#include "core/catalogue/card_def.h"
#include "scene/picture.h"

namespace qm {

class MoonMark {
 public:
  static constexpr std::string_view ID = "moon", LIT = "a9bcff", DAY = "8a8f9c", ASLEEP = "5f6678";

  // Set by the battle screen, cleared when it leaves. True when something changed.
  static bool set_state(bool in_battle, bool moon_awake, bool is_night);
  static inline bool active = false, awake = false, night = false;

  static std::vector<KeywordEffect> looks_for(CardRef card);  // none, or the moon's
  static std::string tip(CardRef card);
  static TextureRef icon(bool as_moon);  // white
};

}  // namespace qm
