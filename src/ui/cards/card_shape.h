// Which frame style a card's silhouette follows: that of its own skin, or of the deck that a side of the match plays.
// Shapes drawn without a card - backs, piles, cursors, empty slots - thus match the cards of their side.
#pragma once

#include "base/json.h"
#include "core/catalogue/card_db.h"
#include "core/player/card_look.h"

namespace qm {

class CardShape {
 public:
  static constexpr int SIDES = 2;  // 0: the local player or the first seat, 1: the rival

  static const Json& style_of_card(CardRef card, const std::optional<Look>& look = std::nullopt);
  static const Json& style(int side = 0);

  // At the start of a match
  static void reset(bool all = false);  // all: skins are read anew as well
  static void set_deck(int side, const Cards& deck);
  static void copy_side(int side, int other);
};

}  // namespace qm
