// The tooltip text of cards, for the card widget and for everything else that stands for a card.
#pragma once

#include <string>

#include "core/catalogue/card_def.h"
#include "ui/cards/shown_stats.h"

namespace qm {

class CardTooltip {
 public:
  static std::string bbcode(CardRef card, bool can_pay = true, bool with_terms = true);
  static std::string stats_bbcode(CardRef card,
                                  const ShownStats& stats);  // a unit's changed numbers; empty without any
};

}  // namespace qm
