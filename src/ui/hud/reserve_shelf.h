// The mercenaries that both players can hire, as small cards in the order in which they are hired. Phones show a pile
// with a number; a tap lays the cards out.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class Modal;

class ReserveShelf : public Panel {
 public:
  static constexpr float CARD_SCALE = 0.4f, PILE_SCALE = 0.33f, OPEN_SCALE = 1.13f;

  ReserveShelf();
  void show_cards(const std::vector<CardRef>& cards);  // hides the shelf when there are none
  void take_first();                                   // it was hired
  Signal<CardRef> card_pressed;

 private:
  void _add_card(CardRef card);
  void _add_pile();
  void _lay_out();
  Label* _title;
  Row* _row;
  std::vector<CardRef> _shown;
  StyleRef _usual_style;
  bool _pile = false;
  Modal* _all = nullptr;  // made at the first tap
};

}  // namespace qm
