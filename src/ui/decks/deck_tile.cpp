#include "ui/decks/deck_tile.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "scene/tween.h"
#include "ui/cards/card_cell.h"
#include "ui/cards/card_frame.h"
#include "ui/choices/loadout_summary.h"
#include "ui/scenery/country.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float LEAST_CARD = 0.92f, CARD_SHARE = 0.94f;  // the rest of the card's place is for the deck behind it
constexpr float COLUMN_WIDTH = 280, COUNTRY_WIDTH = 350, CARD_GAP = 24;
constexpr Vec2 PADDING{32, 28};
constexpr float LOADOUT_SIZE = 56;
constexpr float ONE_IN_ROW = 800, LARGE_PRINT = 1.2f;
constexpr float AT_REST = 0.68f, DRAFT_AT_REST = 0.45f;  // the country's light
constexpr Color DELETE_TEXT = Color::hex("ff9a94");

// A deck has thickness: behind its card lie more, one for every five after the first five.
class Stack : public Center {
 public:
  explicit Stack(size_t cards) : _behind(cards > 5 ? static_cast<int>(cards - 1) / 5 : 0) {}
  void draw(Canvas& canvas) override {
    const Control* card = children().empty() ? nullptr : children().front()->as_control();
    if (!card) return;
    for (int i = _behind; i > 0; --i) {
      Polygon back = CardFrame::pentagon(card->size());
      for (Vec2& point : back) point = point + card->position() + Vec2(4.2f, 2.6f) * static_cast<float>(i);
      canvas.polygon(back, Livery::GOLD.darkened(0.5f + 0.08f * static_cast<float>(i)));
      canvas.polyline(back, Livery::CUT, 1.5f, true);
    }
  }

 private:
  const int _behind;
};

// A warm light around the deck of the next match
void draw_glow(Canvas& canvas, const Rect& box) {
  constexpr float REACH = 12;  // not onto its neighbors
  constexpr Color LIGHT = Color::hex("ffbe64").with_alpha(0.6f), GONE = LIGHT.with_alpha(0);
  const auto corners = [](const Rect& at) {
    return std::array<Vec2, 4>{at.position, {at.right(), at.top()}, at.end(), {at.left(), at.bottom()}};
  };
  const std::array<Vec2, 4> near = corners(box), far = corners(box.grown(REACH));
  for (size_t i = 0; i < 4; ++i) {
    const size_t next = (i + 1) % 4;
    canvas.polygon({far[i], far[next], near[next], near[i]}, {GONE, GONE, LIGHT, LIGHT});
  }
}

float card_scale(Vec2 tile) {
  const Vec2 room = tile - Vec2(TouchKit::scaled(COLUMN_WIDTH) + PADDING.x + CARD_GAP, PADDING.y);
  return std::max(LEAST_CARD, std::min(room.x / CardView::SIZE.x, room.y / CardView::SIZE.y));
}

}  // namespace

DeckTile::DeckTile(const DeckData& data, const Deck& deck, Vec2 size, bool confirming)
    : _facts{deck.name == data.active, DeckStore::is_preset(deck.name), DeckStore::is_draft(deck.cards),
             Economy::deck_problem(data, deck.name)},
      _print(size.x > ONE_IN_ROW && !TouchKit::is_touch() ? LARGE_PRINT : 1) {
  name = "DeckTile";
  set_minimum(size);
  override_style("panel", PanelArt::style("panel", _facts.active ? "gold" : "steel", "normal", Sides(5)));
  const CardRef card = CardDB::card_named(DeckStore::featured_of(data, deck.name));
  _country = &add<Country>();
  _country->set_minimum({COUNTRY_WIDTH, 0});
  _country->fit(Fit::begin, Fit::fill);
  if (!card->empty()) _country->show_card(card);

  auto& row = add<Margin>(Sides(11, 9)).add<Row>(CARD_GAP);
  _add_card(row, card, deck.cards.size(), card_scale(size));
  auto& column = row.add<Column>(6.0f);
  column.set_minimum({TouchKit::scaled(COLUMN_WIDTH) - CARD_GAP, 0});
  column.expand();
  _add_texts(column, data, deck);
  column.add<Spacer>(Vec2{}, true);
  _add_buttons(column, data, deck, confirming);

  _wake(false);
  on_pointer_entered.connect([this] { _wake(true); });
  on_pointer_left.connect([this] { _wake(false); });
}

void DeckTile::draw(Canvas& canvas) {
  if (_facts.active) draw_glow(canvas, {{}, size()});
  Panel::draw(canvas);
}

void DeckTile::_add_card(Row& in, CardRef card, size_t cards, float scale) {
  auto& holder = in.add<Stack>(cards);
  holder.name = "FeaturedHolder";
  holder.set_minimum(CardView::SIZE * scale);
  holder.fit(Fit::fill, Fit::center);
  if (card->empty()) return;
  auto& face = holder.add<CardCell>(scale * CARD_SHARE);
  face.name = "FeaturedCard";
  face.show_card(card, {.art_only = true});
  face.pressed.connect([this] { opened(); });
}

void DeckTile::_add_texts(Column& in, const DeckData& data, const Deck& deck) {
  Label& title = in.adopt(UITheme::title_label(DeckStore::display_name(deck.name), 24 * _print));
  title.set_align(Align::begin);
  title.set_wrap(Wrap::words_or_letters);
  title.set_max_lines(2);  // all tiles are as high as the highest
  std::vector<std::string> state = {fill("%d / %d", {deck.cards.size(), DeckStore::DECK_SIZE})};
  if (_facts.active) state.push_back(tr("deck_list.active"));
  if (_facts.preset || _facts.draft) state.push_back(tr(_facts.preset ? "deck_list.ready_made" : "deck_list.draft"));
  if (!_facts.lacking.empty()) state.push_back(tr("loadout.not_owned"));
  const Color color = _facts.active ? UITheme::GOOD : UITheme::MUTED;
  in.adopt(UITheme::text_label(join(state, " · "), 16 * _print, color)).name = "State";

  auto& loadout = in.add<LoadoutSummary>(true, LOADOUT_SIZE);
  loadout.show_loadout(DeckStore::loadout_of(data, deck.name));
  if (auto* cards = loadout.find_as<Box>("LoadoutCards")) {
    cards->set_vertical(false);
    cards->fit(Fit::begin, Fit::fill);
  }
  if (auto* reprisals = loadout.find_as<Control>("ReprisalCards")) reprisals->fit(Fit::center, Fit::end);
  for (Label* line : {loadout.name_label, loadout.lives_label, loadout.reprisal_label}) {
    line->set_align(Align::begin);
    if (_print > 1) line->override_font_size("font_size", line == loadout.name_label ? 20 : 17);
  }
}

void DeckTile::_add_buttons(Column& in, const DeckData& data, const Deck& deck, bool confirming) {
  auto& flow = in.add<Flow>(6.0f, 6.0f);
  const auto add_button = [&](const char* key, std::string_view variant) {
    Button& button = flow.adopt(UITheme::button(tr(key), variant));
    button.name = key;
    button.set_minimum({TouchKit::pressable(0), 40 * _print});
    button.override_font_size("font_size", 16 * _print);
    return &button;
  };
  open = add_button(_facts.preset ? "deck_list.view" : "deck_list.edit", UITheme::BUTTON_SECONDARY);
  open->on_pressed.connect([this] { opened(); });
  use = add_button("deck_editor.use_deck", UITheme::BUTTON_SECONDARY);
  use->set_disabled(_facts.active || _facts.draft || !_facts.lacking.empty());
  use->tooltip = _facts.lacking;
  duplicate = add_button("deck_editor.duplicate", UITheme::BUTTON_GHOST);
  if (_facts.preset) return;
  feature = add_button("deck_list.featured", UITheme::BUTTON_GHOST);
  feature->set_disabled(deck.cards.empty());
  remove = add_button(confirming ? "deck_list.confirm_delete" : "deck_editor.delete_deck",
                      confirming ? UITheme::BUTTON_DANGER : UITheme::BUTTON_GHOST);
  if (!confirming) remove->override_color("font_color", DELETE_TEXT);
  remove->set_disabled(DeckStore::own_deck_count(data) <= 1);
}

// A hovered deck shows its country in full light and a golden button.
void DeckTile::_wake(bool on) {
  const float light = on || _facts.active ? 1 : _facts.draft ? DRAFT_AT_REST : AT_REST;
  const Color tint(light, light, light);
  if (on && Fx::flights_on())
    tween(*_country).to(0.2, tint_of(*_country), tint);
  else
    _country->tint = tint;
  if (!use->disabled()) UITheme::style_button(*use, on ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_SECONDARY);
}

}  // namespace qm
