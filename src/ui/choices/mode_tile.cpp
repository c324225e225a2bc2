/*
 * Draws a wide button with a colored bar, two texts and, if asked for, a scene or a row of cards.
 * The constructor makes the texts and the bar; show_scene() or show_row() then adds the picture as
 * the first child, behind them. Neither sets the picture's place: resized() does, and it also
 * decides how much width is left for the text. Pointer and focus both light the scene.
 */
#include "ui/choices/mode_tile.h"

#include <algorithm>

#include "base/text.h"
#include "ui/cards/card_picture.h"
#include "ui/cards/card_view.h"
#include "ui/detail/picker_parts.h"
#include "ui/scenery/card_scene.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float EDGE = 9;  // of the frame
constexpr float TEXT_LEFT = 32, TEXT_WIDTH = 312, PICTURE_WIDTH = 306;
constexpr float BAR = 7;
constexpr size_t LONG_TITLE = 16;  // characters

}  // namespace

ModeTile::ModeTile(std::string title, std::string about, Color accent) {
  UITheme::style_button(*this, UITheme::BUTTON_SECONDARY);
  tooltip = about;
  expand(true, false);
  set_minimum(LEAST);
  _texts = &add<Column>(4.0f);
  _texts->set_align(Align::center);
  const float title_size = length(title) > LONG_TITLE ? 25 : 28;
  add_line(*_texts, std::move(title), title_size, accent.lightened(0.25f), {.weight = 800, .outline = 4});
  add_line(*_texts, std::move(about), 17, UITheme::MUTED.lightened(0.45f), {.wrap = true, .outline = 4});
  fill_button(*this, *_texts, {TEXT_LEFT, 12, EDGE, 12}, LEAST.y);

  Control& bar = add<Control>();
  bar.set_anchors(0, 0, 0, 1);
  // With these sizes the bar runs from 11 to 18 across and keeps 12 from the top and bottom.
  bar.set_offsets(EDGE + 2, EDGE + 3, EDGE + 2 + BAR, -EDGE - 3);
  bar.pointer = Pointer::ignore;
  bar.on_draw.connect([&bar, accent](Canvas& canvas) {
    const Color light = accent.lightened(0.45f), dark = accent.darkened(0.5f);
    const Vec2 size = bar.size();
    canvas.rect(Rect({}, size).grown(1.5f), {0, 0, 0, 0.7f});
    // The corners on the left are light and those on the right dark, so the color fades across the
    // bar.
    canvas.polygon({{}, {size.x, 0}, size, {0, size.y}}, {light, dark, dark, light});
  });
  for (Signal<>* arrives : {&on_pointer_entered, &on_focus_gained}) arrives->connect([this] { _light(true); });
  // Losing one of the two is not enough: a tile that still has the focus stays lit when the
  // pointer leaves.
  for (Signal<>* goes : {&on_pointer_left, &on_focus_lost}) goes->connect([this] { _light(hovered() || has_focus()); });
}

void ModeTile::show_scene(const Cards& cards, float middle) {
  _scene = &add<CardScene>();
  _scene->set_look({.middle = middle});
  _scene->move_to(0);
  _scene->show_cards(cards);
}

// The cards are added unscaled and all in one place; _place_row arranges them later.
void ModeTile::show_row(const Cards& cards) {
  _row = &add<Control>();
  _row->move_to(0);
  for (CardRef card : cards) {
    if (TouchKit::is_phone()) {
      _row->add<CardPicture>(card, 1.0f);
      continue;
    }
    _row->add<CardView>().setup(card, {.interactive = false, .art_only = true, .face_sway = 0});
  }
  _row->clip = Clip::rect;
  // The cards let presses through, so the whole tile acts as one button.
  _row->set_pointer_below(Pointer::ignore);
}

// The picture is at the right, under the frame's edge; in a narrow tile the text gets the larger part.
void ModeTile::resized() {
  constexpr float ROW_WIDTH = 720, ROW_SHARE = 0.56f, OVERLAP = 0.85f,
                  BESIDE_ROW = 20;  // text may reach into the picture's soft end
  const float inner = size().y - 2 * EDGE;
  float right = EDGE;
  if (_scene) {
    const float width = std::min(PICTURE_WIDTH, size().x * 0.5f);
    _scene->set_rect({size().x - EDGE - width, EDGE, width, inner});
    // Keeps TEXT_WIDTH for the text where possible, but lets it cover only 15% of the picture in a
    // wide tile. At 590 the picture is 295 wide and the text stops 246 from the right edge; at
    // 1000 it would be 656, limited to about 260.
    right = std::clamp(size().x - TEXT_LEFT - TEXT_WIDTH, EDGE, width * OVERLAP);
  }
  if (_row) {
    right = std::min(size().x * ROW_SHARE, ROW_WIDTH);
    _place_row({size().x - EDGE - right, EDGE, right, inner});
    // The text stops short of the row: at 590 the row takes about 330, and the text ends 350 from
    // the edge.
    right += BESIDE_ROW;
  }
  _texts->cover({TEXT_LEFT, 12, right, 12});
}

// The cards get larger toward the end; the last ones extend below the frame. In a narrow tile the first ones are
// hidden.
void ModeTile::_place_row(const Rect& room) {
  constexpr float LEAST = 62, MOST = 104, DIMMEST = 0.5f, TOP_FIRST = 28, TOP_LAST = 4, STEP = 56;
  _row->set_rect(room);
  const auto& cards = _row->children();
  const size_t last = cards.size() - 1;
  // How many steps fit beside the last, largest card. A room of 330 gives 4, so five of seven
  // cards show. There must be at least two cards, since the upper limit may not be below 1.
  const size_t shown = std::clamp<size_t>(static_cast<size_t>((room.size.x - MOST) / STEP), 1, last);
  for (size_t i = 0; i <= last; ++i) {
    Control& card = *cards[i]->as_control();
    card.set_visible(i + shown >= last);
    if (!card.visible()) continue;
    // Runs from 0 at the first visible card to 1 at the last. A card at 0.5 is 83 wide, has a
    // light of 0.75 and starts 16 from the top.
    const float share = static_cast<float>(i + shown - last) / static_cast<float>(shown);
    const float zoom = (LEAST + (MOST - LEAST) * share) / CardView::SIZE.x, lit = DIMMEST + (1 - DIMMEST) * share;
    // At 1 the spread is 1 too, so the last card ends at the room's right edge; at 0.5 it is only
    // 0.445.
    const float spread = share * (0.78f + 0.22f * share);  // closer together where they are smaller
    card.set_scale({zoom, zoom});
    card.set_position({(room.size.x - MOST) * spread, TOP_FIRST + (TOP_LAST - TOP_FIRST) * share});
    card.tint = {lit, lit, lit};
  }
}

// Only a scene responds; a row of cards looks the same when lit.
void ModeTile::_light(bool on) {
  if (_scene) _scene->light_up(on);
}

}  // namespace qm
