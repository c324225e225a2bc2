// A card of a list, standing on a rail of metal that runs on from cell to cell, with the cell's further lines below it.
#pragma once

#include "scene/containers.h"
#include "ui/cards/card_cell.h"

namespace qm {

class ShelfCell : public Column {
 public:
  static constexpr float CARD_SHARE = 0.92f;  // of its place; in a larger share its stones cover neighbors' numbers

  // `place`: the card's room, as a share of CardView::SIZE. `gap`: to the next cell of the shelf.
  explicit ShelfCell(float place = 1, float gap = 16);
  CardCell& card() const { return *_card; }
  CardCell& show_card(CardRef card, CardOptions options = {}, CardRef module = nullptr);
  void draw(Canvas& canvas) override;

  static constexpr float RAIL_Y = 0.952f;  // of the place's height: the card's lowest stone touches it

 private:
  const float _place, _gap;
  CardCell* _card;
};

}  // namespace qm
