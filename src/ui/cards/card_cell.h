// A card in a list, a grid or a row, as large as its cell. Mouse, finger, keys and pad press it alike: accept does what
// a click does; a right click, a long press and the detail key ask for the card's detail. At rest its face is a still
// picture, which is made when its turn has come; it leans under the pointer.
#pragma once

#include "scene/signal.h"
#include "ui/cards/card_view.h"

namespace qm {

class CardCell : public Control, public EffectTarget {
 public:
  explicit CardCell(float size = 1);  // at least, as a share of CardView::SIZE

  // Fields of the card that shall differ from those of other lists are set before `show_card`.
  CardView& card() const { return *_card; }
  CardCell& show_card(CardRef card, const CardView::State& state = {}, ShownStats stats = {}, CardRef module = nullptr);

  Signal<> pressed;       // of a card that can be turned over (`inspect`): it shows its other face instead
  Signal<> detail_asked;  // without a listener a long press is a click

  Polygon card_polygon() const override;
  void input(InputEvent& event) override;
  void resized() override;

 private:
  CardView* _card;
};

}  // namespace qm
