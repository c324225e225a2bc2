/*
 * Fills a dialog with the piles of one seat, one tab at a time. open() copies the piles into lists
 * by tab name, builds the buttons and hands over to select(), which sets the current tab and its
 * explanation and lets _fill() build the cards. As the lists are copies, changes in the battle
 * show up only after another open(). The number of columns follows the width of the scroll area.
 */
#include "ui/hud/pile_modal.h"

#include <algorithm>

#include "core/battle/seat_view.h"
#include "core/i18n.h"
#include "core/texts/explain.h"
#include "ui/cards/card_cell.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float GAP = 24;         // so that the stones of neighbours keep apart
constexpr Sides OVERHANG(16, 8);  // of the stones on the cards' edges

float card_scale() { return TouchKit::is_phone() ? PileModal::PHONE_CARD_SCALE : PileModal::CARD_SCALE; }

std::string_view caption_key(std::string_view tab) {
  return tab == PileModal::TAB_DECK     ? "battle.pile_tab_deck"
         : tab == PileModal::TAB_PLAYED ? "battle.pile_tab_played"
                                        : "battle.pile_tab_graveyard";
}

}  // namespace

std::vector<std::string_view> PileModal::tabs_for(bool own) {
  // The deck is offered for the own side alone; open() does not even copy the rival's.
  if (own) return {TAB_DECK, TAB_PLAYED, TAB_GRAVEYARD};
  return {TAB_PLAYED, TAB_GRAVEYARD};
}

PileModal::PileModal() : Modal({.least = {1560, 900}, .gap = 12}) {
  _tabs = &add_head("", 28);

  _about = &content->add<Label>();
  _about->set_wrap(Wrap::words);
  _about->override_font_size("font_size", 18);
  _about->override_color("font_color", UITheme::MUTED);

  _scroll = &content->add<Scroll>();
  _scroll->expand();
  // The margin lies inside the scroll area, so the stones that stick out over the outer cards have
  // room there.
  Column& list = _scroll->add<Margin>(OVERHANG).add<Column>(0);
  _grid = &list.add<Grid>(COLUMNS, GAP, 12);
  _grid->fit(Fit::center, Fit::begin);
  _scroll->on_resized.connect([this] {                    // tall windows have room for fewer columns
    const float around = TouchKit::is_phone() ? 44 : 70;  // the dialog's own frame
    const float cell = CardView::SIZE.x * card_scale() + GAP;
    // The smaller of the scroll area and the window's room counts, so an area that is still too
    // wide does not yield too many columns. The last column needs no gap after it, hence the GAP
    // added: with cells of 200 including the gap, a width of 850 gives 4 columns, and the minimum
    // below is 4 * 200 - 24 = 776.
    const float width = std::min(_scroll->size().x, room().x - around) - OVERHANG.total().x + GAP;
    _grid->set_columns(std::clamp(static_cast<int>(width / cell), 1, COLUMNS));
    _grid->set_minimum({static_cast<float>(_grid->columns()) * cell - GAP, 0});
  });
  _empty = &list.add<Label>(tr("battle.pile_empty"));
  _empty->override_font_size("font_size", 22);
  _empty->override_color("font_color", UITheme::MUTED);
}

// The tabs are beside the title; upright phones have no room for both in one line.
void PileModal::_place_tabs() {
  const bool below = TouchKit::is_upright_phone();
  Node& home = below ? static_cast<Node&>(*content) : *title->parent();
  // Moves the row only when its home changes, so repeated resizing leaves it alone. Index 0 puts
  // it at the top of the content, index 1 right after the title.
  if (_tabs->parent() != &home) home.adopt(_tabs->detach(), below ? 0 : 1);
}

void PileModal::resized() {
  // Comes first, so that the base class works with the tabs in their final home.
  _place_tabs();
  Modal::resized();
}

// Opening

void PileModal::open(bool own_side, const PlayerState& player, std::string_view tab) {
  own = own_side;
  _entries.clear();
  // Empty entries stand for cards that are not known. If a deck holds nothing else,
  // _deck_is_secret removes its tab; a deck that has really run out keeps the tab and shows the
  // note for an empty pile. For the rival the flag may be left from an earlier call, but
  // tab_names() ignores it then.
  if (own) {
    std::vector<Entry>& deck = _entries[std::string(TAB_DECK)];
    for (CardRef card : SeatView::sort_cards(player.deck))
      if (!card->empty()) deck.push_back({card});
    _deck_is_secret = deck.empty() && !player.deck.empty();
  }
  std::vector<Entry>& played = _entries[std::string(TAB_PLAYED)];
  for (const Played& record : player.played) played.push_back({record.card, record.turn});
  std::vector<Entry>& graveyard = _entries[std::string(TAB_GRAVEYARD)];
  // Backwards, so the card that was added last comes first.
  for (auto card = player.graveyard.rbegin(); card != player.graveyard.rend(); ++card) graveyard.push_back({*card});

  title->set_text(tr(own ? "battle.pile_title_own" : "battle.pile_title_rival"));
  title->override_color("font_color", own ? UITheme::PLAYER : UITheme::ENEMY);
  _tabs->clear();
  // Must be emptied together with the row, as it points to the row's buttons.
  tab_buttons.clear();
  for (std::string_view each : tab_names()) {
    Button& button = _tabs->adopt(UITheme::button(tr(caption_key(each), tab_total(each))));
    button.set_toggle(true);
    button.set_minimum({TouchKit::is_upright_phone() ? 0.0f : 150.0f, 40});
    button.expand(TouchKit::is_upright_phone(), false);
    // The captured name is a view of one of the TAB_ constants, so it outlives the button.
    button.on_pressed.connect([this, each] { select(each); });
    tab_buttons[std::string(each)] = &button;
  }
  open_view();
  // An empty or unavailable tab, such as the rival's deck, falls back to the first one.
  select(contains(tab_names(), tab) ? tab : tab_names().front());
}

// Tabs

void PileModal::select(std::string_view tab) {
  if (!contains(tab_names(), tab)) return;
  current = tab;
  // Also presses the current tab's button again, which a second click on a toggle would release.
  for (const auto& [name, button] : tab_buttons) button->set_pressed(name == tab);
  const Glossary::Entry& about = Explain::entry(Explain::key("battle", tab));
  _about->set_text(about.empty() ? "" : fill("%s: %s", {about.title, about.body}));
  _fill();
  // The new list may be shorter, and it should be read from its top.
  _scroll->set_scroll({});
}

int PileModal::tab_total(std::string_view tab) const {
  const auto found = _entries.find(tab);
  return found == _entries.end() ? 0 : static_cast<int>(found->second.size());
}

Cards PileModal::shown_cards() const {
  Cards cards;
  if (const auto found = _entries.find(current); found != _entries.end())
    for (const Entry& entry : found->second) cards.push_back(entry.card);
  return cards;
}

std::vector<CardView*> PileModal::card_views() const { return _grid->all<CardView>(); }

// Rebuilds the grid from nothing; the cells hold no state that must survive a change of tab.
void PileModal::_fill() {
  _grid->clear();
  const std::vector<Entry>& entries = _entries[current];
  _empty->set_visible(entries.empty());
  for (const Entry& entry : entries) {
    Column& cell = _grid->add<Column>(2);
    CardCell& card = cell.add<CardCell>(card_scale());
    card.show_card(entry.card, {.art_only = TouchKit::is_phone()}, {},
                   own && module_for ? module_for(entry.card) : nullptr);
    // Captures the card by value, because `entry` refers to a list that the next open() clears. A
    // tap and a request for details both end in the same signal.
    const auto open = [this, shown = entry.card] { card_pressed(shown); };
    card.pressed.connect(open);
    card.detail_asked.connect(open);
    // Only played cards carry a turn; in the other piles it stays 0.
    if (current != TAB_PLAYED) continue;
    Label& turn = cell.add<Label>(tr("battle.pile_turn_n", entry.turn));
    turn.set_align(Align::center);
    turn.override_font_size("font_size", 14);
    turn.override_color("font_color", UITheme::MUTED);
  }
}

}  // namespace qm
