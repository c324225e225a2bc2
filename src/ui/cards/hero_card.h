// The most imposing card of a deck, as large as its box allows.
#pragma once

#include <string>
#include <vector>

#include "core/catalogue/card_db.h"
#include "ui/cards/card_view.h"

namespace qm {

class HeroCard : public Control {
 public:
  HeroCard(const std::vector<std::string>& names, const Cards& catalog);
  void resized() override;
  CardView* view = nullptr;  // null without a card
};

}  // namespace qm
