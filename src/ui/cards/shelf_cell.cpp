#include "ui/cards/shelf_cell.h"

#include "cardkit/livery.h"

namespace qm {

namespace {

constexpr float SHADOW = 5;

}  // namespace

ShelfCell::ShelfCell(float place, float gap) : Column(4), _place(place), _gap(gap) {
  auto& room = add<Center>();
  room.name = "CardHolder";
  room.set_minimum(CardView::SIZE * place);
  _card = &room.add<CardCell>(place * CARD_SHARE);
  _card->card().art_face = _card->card().art_only = true;  // rules this small could not be read
}

void ShelfCell::draw_rail(Canvas& canvas, Vec2 from, float width, float fade) {
  struct Line {
    float height;
    Color color;
  };
  constexpr Line LINES[] = {{1, Livery::CUT},          {1, Color::hex("efd499")}, {2, Livery::GOLD},
                            {2, Color::hex("58411b")}, {1, Livery::CUT},          {SHADOW, Color(0, 0, 0, 0.35f)}};
  float y = std::round(from.y);
  for (const auto& [height, color] : LINES) {
    canvas.rect({from.x + fade, y, width - 2 * fade, height}, color);
    const Color gone = color.with_alpha(0);
    for (const auto& [end, inner] :
         {std::pair(from.x, from.x + fade), std::pair(from.x + width, from.x + width - fade)})
      if (fade > 0)
        canvas.polygon({{end, y}, {inner, y}, {inner, y + height}, {end, y + height}}, {gone, color, color, gone});
    y += height;
  }
}

void ShelfCell::draw(Canvas& canvas) {
  draw_rail(canvas, {-_gap / 2, CardView::SIZE.y * _place * RAIL_Y},
            size().x + _gap + 1);  // no seam where a cell begins between two pixels
}

}  // namespace qm
