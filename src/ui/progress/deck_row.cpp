/*
 * Shows a deck as a row of plain pictures standing on a rail. The constructor sorts the cards and
 * makes one cell for each; later changes of size only move these cells, and draw paints the groove
 * behind them.
 */
#include "ui/progress/deck_row.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "ui/cards/card_cell.h"
#include "ui/cards/shelf_cell.h"

namespace qm {

namespace {

constexpr float CARD = 0.6f, RIM = 30, FOOT = 16, GAP = 6;

}  // namespace

DeckRow::DeckRow(Cards deck) {
  name = "DeckRow";
  pointer = Pointer::ignore;
  set_minimum({0, HEIGHT});
  // The stable sort keeps cards of equal cost in the order of the deck.
  std::stable_sort(deck.begin(), deck.end(), [](CardRef a, CardRef b) { return a->cost < b->cost; });
  for (const CardRef card : deck) {
    auto& cell = add<CardCell>(CARD);
    cell.card().art_face = cell.card().art_only = true;
    // The cells are for looking at only: no interaction, no focus, and the pointer passes through
    // them.
    cell.show_card(card, {.interactive = false});
    cell.focus_mode = FocusMode::none;
    cell.set_pointer_below(Pointer::ignore);
    _cards.push_back(&cell);
  }
}

void DeckRow::resized() {
  if (_cards.empty()) return;
  const Vec2 card = CardView::SIZE * CARD;
  // At least 1, so that a single card does not divide by zero.
  const auto gaps = static_cast<float>(std::max<size_t>(_cards.size() - 1, 1));
  // Cards stand GAP apart if they fit and overlap otherwise. With cards 100 wide in a row of 1000,
  // five keep the step of 106, while thirty get 840 / 29, about 29, and fill the width between the
  // rims.
  const float step = std::min(card.x + GAP, (size().x - 2 * RIM - card.x) / gaps);
  float x = (size().x - card.x - step * static_cast<float>(_cards.size() - 1)) / 2;
  for (Control* each : _cards) {
    each->set_rect({{x, size().y - FOOT - card.y}, card});
    x += step;
  }
}

void DeckRow::draw(Canvas& canvas) {
  const Color top = Color::hex("1a1430"), foot = Livery::NIGHT;
  canvas.polygon({{}, {size().x, 0}, size(), {0, size().y}}, {top, top, foot, foot});
  // Two triangles form a shadow 34 high under the upper edge, fading to nothing.
  canvas.triangles({{{0, 0}, {}, Color(0, 0, 0, 0.5f)},
                    {{size().x, 0}, {}, Color(0, 0, 0, 0.5f)},
                    {{size().x, 34}, {}, Color(0, 0, 0, 0)},
                    {{0, 0}, {}, Color(0, 0, 0, 0.5f)},
                    {{size().x, 34}, {}, Color(0, 0, 0, 0)},
                    {{0, 34}, {}, Color(0, 0, 0, 0)}});
  ShelfCell::draw_rail(canvas, {0, size().y - FOOT}, size().x);
}

}  // namespace qm
