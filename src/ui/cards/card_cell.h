// A card in a list, a grid or a row, as large as its cell. Mouse, finger, keys and gamepad work alike: accept does what
// a click does; a right click, a long press and the detail key ask for the card's detail. At rest the cell shows a
// still picture of the face, made when its turn comes; under the pointer the card leans.
#pragma once

#include "scene/signal.h"
#include "ui/cards/card_view.h"

namespace qm {

class CardCell : public Control, public EffectTarget {
 public:
  explicit CardCell(float size = 1);  // least size, as a share of CardView::SIZE

  CardView& card() const { return *_card; }
  // How the card loads and moves is always as in a list.
  CardCell& show_card(CardRef card, CardOptions options = {}, ShownStats stats = {}, CardRef module = nullptr);

  Signal<> pressed;       // not sent by a card with `inspect`, which shows its other face instead
  Signal<> detail_asked;  // without a listener a long press is a click

  Polygon card_polygon() const override;
  void input(InputEvent& event) override;
  void resized() override;

 private:
  CardView* _card;
};

}  // namespace qm
