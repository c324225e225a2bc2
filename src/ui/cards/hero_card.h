// The most imposing card of a deck, as large as its box allows.
#pragma once

#include <string>
#include <vector>

#include "core/catalogue/card_db.h"
#include "scene/control.h"

namespace qm {

class CardView;

class HeroCard : public Control {
 public:
  HeroCard(const std::vector<std::string>& names, const Cards& catalog);
  CardView* view = nullptr;  // null without a card
};

}  // namespace qm
