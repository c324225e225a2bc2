// The mercenaries that both players can hire, as small cards in the order in which they are hired.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class ReserveShelf : public Panel {
 public:
  static constexpr float CARD_SCALE = 0.4f;

  ReserveShelf();
  void show_cards(const std::vector<CardRef>& cards);  // none: it is hidden
  Signal<CardRef> card_pressed;

 private:
  Row* _row;
  std::vector<CardRef> _shown;
};

}  // namespace qm
