/*
 * Turns the saved active deck into a sorted record and shows it as a grid of cards, scaled to the
 * room at hand. show_deck rebuilds the grid and fills _holders and _badges, which share one index
 * per distinct card, then ends in fit_cards. fit_cards only measures and resizes, so it can be
 * called again by itself whenever the room changes. A click on a card leaves through card_chosen.
 */
#include "ui/menu/menu_deck_view.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/match_config.h"
#include "scene/tween.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_holder.h"
#include "ui/choices/loadout_summary.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float GAP = 12, READABLE = 240;  // the width from which a card's rules can be read

}  // namespace

// A card without any faces counts as loaded, so code that waits for faces doesn't wait for one
// that will not come.
bool MenuDeckView::face_loaded(const CardView& card) {
  const auto loaded = [](const auto& face) { return face->is_loaded(); };  // only the visible face is loaded
  return card.faces().empty() || std::any_of(card.faces().begin(), card.faces().end(), loaded);
}

float MenuDeckView::card_gap() { return TouchKit::is_phone() ? PHONE_CARD_GAP : CARD_GAP; }

// ---- The record ----

Cards ActiveDeck::copies() const {
  Cards all;
  // Relies on counts having an entry for each card: cards {a, b} with counts {2, 1} give a, a, b.
  for (size_t i = 0; i < cards.size(); ++i) all.insert(all.end(), counts[i], cards[i]);
  return all;
}

// If the active name matches no stored deck, the record still carries name, loadout and equipment,
// with no cards and size 0.
ActiveDeck MenuDeckView::active_deck(const DeckData& data) {
  ActiveDeck deck{.name = DeckStore::plain_name(data.active),
                  .loadout = DeckStore::loadout_of(data, data.active),
                  .equipment = DeckStore::equipment_modules(DeckStore::equipment_of(data, data.active))};
  const Deck* active = data.find(data.active);
  if (!active) return deck;
  const Cards copies = CardDB::deck_from_names(CardDB::load_cards(), active->cards);
  for (const CardRef card : copies)
    if (!contains(deck.cards, card)) deck.cards.push_back(card);
  // The order uses the translated name, so cards of equal cost can change places with the
  // language.
  std::stable_sort(deck.cards.begin(), deck.cards.end(), [](CardRef a, CardRef b) {
    return a->cost != b->cost ? a->cost < b->cost : I18n::card_name(a->name) < I18n::card_name(b->name);
  });
  // Counted after sorting, so that counts[i] belongs to cards[i].
  for (const CardRef card : deck.cards)
    deck.counts.push_back(static_cast<int>(std::count(copies.begin(), copies.end(), card)));
  deck.size = static_cast<int>(copies.size());
  return deck;
}

// ---- The view ----

MenuDeckView::Layout MenuDeckView::best_layout(int count, Vec2 room) {
  // Tries the widest grid first; a narrower one must beat the best scale by WORTH, so near ties go
  // to more columns and rounding noise can't decide. Once a grid reaches MAX_SCALE no later one
  // can win.
  constexpr float WORTH = 0.001f;
  Layout best;
  for (int columns = MAX_COLUMNS; columns >= MIN_COLUMNS; --columns) {
    // Skips grids with more columns than cards, but MIN_COLUMNS is always tried: 2 cards still get
    // 4 columns.
    if (columns > std::max(count, MIN_COLUMNS)) continue;
    // Rounds up: 30 cards in 12 columns need (30 + 11) / 12 = 3 rows. An empty deck counts as one
    // row, which keeps the division below valid.
    const int rows = std::max(1, (count + columns - 1) / columns);
    const Vec2 cells(static_cast<float>(columns), static_cast<float>(rows));
    // There is one gap fewer than there are cells in each direction, so the gaps are taken off the
    // room before it is shared among the cells.
    const Vec2 fits = (room - (cells - Vec2{1, 1}) * card_gap()) / (cells * CardView::SIZE);
    // The lower bound also covers a room too small or negative; as it exceeds the starting scale
    // of 0, some layout is always chosen.
    const float scale = std::clamp(std::min(fits.x, fits.y), 0.05f, MAX_SCALE);
    if (scale > best.scale + WORTH) best = {columns, rows, scale};
  }
  return best;
}

MenuDeckView::MenuDeckView() : Column(GAP) {
  name = "DeckView";
  _head = &add<Flow>(14.0f, 8.0f);
  _head->set_align(Align::center);
  auto& back = _head->add<Control>();
  back.name = "ChosenBack";
  back.pointer = Pointer::ignore;
  // The holder asks for the scaled size, to match the picture that is scaled by the same factor
  // below.
  back.set_minimum(CardView::SIZE * BACK_SCALE);
  Control& picture = back.adopt(CardView::back(MatchConfig::saved_card_back(), UITheme::ACCENT));
  picture.set_scale({BACK_SCALE, BACK_SCALE});
  title_label = &_head->adopt(UITheme::text_label("", 26, UITheme::ACCENT));
  title_label->name = "DeckTitle";
  title_label->set_align(Align::center, Align::center);
  loadout_summary = &_head->add<LoadoutSummary>(false, 56.0f);
  if (auto* cards = loadout_summary->find_as<Box>("LoadoutCards"); cards && TouchKit::is_phone())
    cards->set_vertical(false);  // the deck's cards need the height
  for (const auto& part : _head->children()) part->as_control()->fit(Fit::fill, Fit::center);
  auto& middle = add<Center>();
  middle.expand(true, true);
  cards_grid = &middle.add<Grid>(MIN_COLUMNS, card_gap(), card_gap());
  cards_grid->name = "DeckGrid";
}

void MenuDeckView::show_deck(const ActiveDeck& deck) {
  // The two lists point at children of the grid, so they are emptied together with it.
  cards_grid->clear();
  _holders.clear();
  _badges.clear();
  ArtVariant::prefetch(deck.cards);
  title_label->set_text(tr("menu.active_deck_s_n_n", deck.name, deck.size, DeckStore::DECK_SIZE));
  loadout_summary->show_loadout(deck.loadout);
  for (size_t i = 0; i < deck.cards.size(); ++i) {
    const CardRef card = deck.cards[i];
    const auto module = deck.equipment.find(card->name);
    CardHolder& holder = cards_grid->add<CardHolder>(1.0f);
    // Phones show the pictured form, without the equipped module; elsewhere the module is passed
    // on, or null if the card has none.
    auto view = TouchKit::is_phone()
                    ? pictured_card(card)
                    : shown_card(card, true, module == deck.equipment.end() ? nullptr : module->second);
    when_opened(holder.show_card(std::move(view)), [this, card] { card_chosen.emit(card); });
    _holders.push_back(&holder);
    _add_badge(holder, deck.counts[i]);
  }
  fit_cards(size());
}

void MenuDeckView::_add_badge(CardHolder& holder, int copies) {
  // Adds a null entry even for a single copy, because fit_cards reads _badges at the index of
  // _holders.
  _badges.push_back(nullptr);
  if (copies < 2) return;
  const auto face = UITheme::flat_box(UITheme::ACCENT, UITheme::ACCENT, 0, 10);
  face->content = {};
  auto& badge = holder.add<Panel>(face);
  badge.name = "CountBadge";
  badge.pointer = Pointer::ignore;
  Label& label = badge.adopt(UITheme::text_label(fill("%dx", {copies}), 16, {0, 0, 0}));
  label.name = "Text";
  label.set_align(Align::center, Align::center);
  label.pointer = Pointer::ignore;
  _badges.back() = &badge;
  if (holder.card()->options().defer_faces)
    badge.start(_reveal_badge(Ref<Control>(badge), Ref<CardView>(*holder.card())));
}

// Shows the badge once the card's face has loaded; before that it would float on nothing.
Task<> MenuDeckView::_reveal_badge(Ref<Control> badge, Ref<CardView> card) {
  // A limit on the wait: after this many frames the badge appears even if the face is still
  // missing.
  constexpr int MOST_FRAMES = 240;
  badge->set_alpha(0);
  // The card is tested anew each frame, since it may be gone by the time the wait resumes.
  for (int i = 0; i < MOST_FRAMES && card && !face_loaded(*card); ++i) co_await next_frame();
  if (UIMotion::enabled())
    tween(*badge).to(0.25, alpha_of(*badge), 1.0f).curve(Curve::sine_in_out);
  else
    badge->set_alpha(1);
}

void MenuDeckView::fit_cards(Vec2 room) {
  // Clipping and the old minimum are taken off first; otherwise the width measured next would
  // reflect the last call instead of the text.
  title_label->set_clip_text(false);
  title_label->set_minimum({0, 0});
  const float written = title_label->minimum_width();
  title_label->set_clip_text(written > room.x);  // a long name would push the cards out of the window
  title_label->set_minimum({std::min(written, room.x), 0});
  // The head wraps, so its height depends on the width, and it is asked only after the title has
  // its final minimum.
  const float height = std::max(0.0f, room.y - _head->minimum_height(room.x) - GAP);
  const Layout layout = best_layout(static_cast<int>(_holders.size()), {room.x, height});
  scale_used = layout.scale;
  cards_grid->set_columns(layout.columns);
  // About a quarter of the card's width, within bounds that keep the count legible, with a higher
  // floor on phones. A side of 20 gives a badge of 25 by 16 with font size 12.
  const float side = std::clamp(CardView::SIZE.x * scale_used * 0.26f, TouchKit::is_phone() ? 31.0f : 16.0f, 36.0f);
  const Vec2 box(side * 1.25f, side * 0.8f);
  for (size_t i = 0; i < _holders.size(); ++i) {
    _holders[i]->set_card_scale(scale_used);
    _holders[i]->card()->set_detail(CardView::SIZE.x * scale_used >= READABLE);  // small cards show more picture
    if (!_badges[i]) continue;
    _badges[i]->child_as<Label>("Text")->override_font_size("font_size", std::floor(side * 0.6f));
    // A module fills the card's upper right corner.
    const float right = _holders[i]->card()->module ? 0.5f * CardView::SIZE.x * scale_used - box.x / 2 : 0;
    // Hangs from the upper right corner and sticks out above the card by 0.3 of its own height.
    // With a module, `right` moves the badge's middle to the middle of the card's top edge.
    _badges[i]->pin({1, 0}, {-box.x - right, -0.3f * box.y, box.x, box.y});
  }
}

void MenuDeckView::reset_hover() {
  for (CardHolder* holder : _holders) holder->card()->reset_hover();
}

}  // namespace qm
