/*
 * Arranges the entries beside a view of the active deck: a column on larger screens, wrapping rows
 * on phones. The constructor moves the buttons over and links the keys once; _place() then only
 * sets sizes and rects. In both arrangements the entries are measured first and the deck gets the
 * room they leave.
 */
#include "ui/menu/menu_classic.h"

#include <algorithm>

#include "ui/cards/card_holder.h"
#include "ui/detail/card_detail.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_layouts.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float ENTRY_GAP = 10, PHONE_SIDE = 16, PHONE_COLUMNS = 420, PHONE_PLAY = 80;

}  // namespace

MenuClassic::MenuClassic(MainMenu& menu) : MenuLook(menu) {
  if (TouchKit::is_phone())
    _entries = &add<Flow>(ENTRY_GAP, ENTRY_GAP);
  else
    _entries = &add<Column>(TouchKit::is_touch() ? 12.0f : 14.0f);
  // Must come before entries() is asked, which then leaves Quit out of both the column and the key
  // links.
  if (TouchKit::is_touch()) menu.entry("QuitButton")->hide();
  std::vector<Control*> buttons;
  for (Button* button : menu.entries()) {
    MenuLayouts::adopt(*button, *_entries);
    MenuLayouts::style_entry(*button, ENTRY_SIZE, ENTRY_FONT,
                             button == menu.play_button ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_SECONDARY);
    button->fit(Fit::fill, Fit::center);
    buttons.push_back(button);
  }
  _follow(*_entries);
  FocusGrid::column(buttons);
  _deck = &add<MenuDeckView>();
  _deck->show_deck(MenuDeckView::active_deck());
  // Every entry leads right to the deck's first card. An empty deck has none, and front() may not
  // be called on an empty list.
  if (!_deck->card_holders().empty())
    for (Control* button : buttons) FocusGrid::link(*button, Edge::right, *_deck->card_holders().front()->card());
  _deck->card_chosen.connect([this](CardRef card) {
    _menu.card_detail->open_card_with_look(card);
    _deck->reset_hover();
  });
}

void MenuClassic::_place() {
  const Vec2 area = MenuLayouts::apply_zoom(_menu, *this);
  const float top = MenuLayouts::title_bottom(_menu, *this) + 16;
  if (TouchKit::is_phone()) return _place_on_phone(area, top);
  const Vec2 needs = _entries->minimum_size();
  // Centered in the height, but no higher than just below the title.
  _entries->set_rect({{SIDE_MARGIN, std::max(top, (area.y - needs.y) / 2)}, needs});
  const float left = SIDE_MARGIN + std::max(needs.x, TouchKit::scaled(ENTRY_SIZE.x)) + DECK_GAP;
  // In a small window the difference can fall below zero, so the room stops at nothing.
  const Vec2 room(std::max(0.0f, area.x - left - SIDE_MARGIN), std::max(0.0f, area.y - top - DECK_BOTTOM));
  _deck->set_rect({{left, top}, room});
  _deck->fit_cards(room);
}

void MenuClassic::_place_on_phone(Vec2 area, float top) {
  const bool upright = area.y > area.x;
  // Rounded down so that two halves and the gap fit one row: 420 gives 205, and 205 + 10 + 205 =
  // 420.
  const float width = upright ? area.x - 2 * PHONE_SIDE : PHONE_COLUMNS, half = std::floor((width - ENTRY_GAP) / 2);
  for (Button* entry : _menu.entries())
    entry->set_minimum(entry == _menu.play_button ? Vec2(width, PHONE_PLAY) : Vec2(half, TouchKit::PHONE_TARGET));
  // Asked only after the minimum sizes are set, because they decide how the entries wrap and so
  // how high the rows get.
  const float height = _entries->minimum_height(width), foot = area.y - PHONE_SIDE;
  // Upright, the entries stand at the foot with the deck above them. Lying, they are centered at
  // the left and the deck starts at 420 + 2 * 16 = 452.
  _entries->set_rect({PHONE_SIDE, upright ? foot - height : (top + foot - height) / 2, width, height});
  const float left = upright ? PHONE_SIDE : width + 2 * PHONE_SIDE;
  const Vec2 room(area.x - left - PHONE_SIDE, (upright ? foot - height - PHONE_SIDE : foot) - top);
  _deck->set_rect({{left, top}, room});
  _deck->fit_cards(room);
}

}  // namespace qm
