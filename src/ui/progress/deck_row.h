// All cards of a deck side by side in a groove, cheap ones first, as close together as its width demands.
#pragma once

#include "core/catalogue/card_db.h"
#include "scene/control.h"

namespace qm {

class DeckRow : public Control {
 public:
  static constexpr float HEIGHT = 168;

  explicit DeckRow(Cards deck);
  void resized() override;
  void draw(Canvas& canvas) override;

 private:
  std::vector<Control*> _cards;
};

}  // namespace qm
