#include "ui/cards/shelf_cell.h"

#include "ui/cards/rail.h"

namespace qm {

ShelfCell::ShelfCell(float place, float gap) : Column(4), _place(place), _gap(gap) {
  auto& room = add<Center>();
  room.name = "CardHolder";
  room.set_minimum(CardView::SIZE * place);
  _card = &room.add<CardCell>(place * CARD_SHARE);
}

CardCell& ShelfCell::show_card(CardRef card, CardOptions options, CardRef module) {
  options.art_only = true;  // its rules would be too small to read
  return _card->show_card(card, options, {}, module);
}

void ShelfCell::draw(Canvas& canvas) {
  draw_rail(canvas, {-_gap / 2, CardView::SIZE.y * _place * RAIL_Y},
            size().x + _gap + 1);  // avoids a seam where a cell begins between two pixels
}

}  // namespace qm
