#include "ui/decks/deck_list.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "scene/stage.h"
#include "ui/cards/shelf_cell.h"
#include "ui/decks/deck_tile.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float MARGIN = 10;  // the frames reach beyond their tiles
constexpr float SCROLL_BAR = 14;

// Asks which card represents a deck.
class FeaturedPicker : public Modal {
 public:
  FeaturedPicker(const std::string& deck, const Cards& cards, const std::function<void(CardRef)>& choose)
      : Modal({.least = ALL, .spare = {100, 100}, .gap = 10}) {
    name = "FeaturedPicker";
    add_head(tr("deck_list.featured_title", deck), 28);
    auto& scroll = content->add<Scroll>();
    scroll.expand();
    auto& grid = scroll.add<Margin>(Sides(0, 8)).add<LazyGrid>(14.0f, 14.0f);
    std::vector<LazyGrid::Entry> cells;
    for (CardRef card : cards)
      cells.push_back({card->name, "", [this, card, choose] {
                         auto cell = std::make_unique<ShelfCell>(TouchKit::list_boost(), 14.0f);
                         cell->card().name = card->name;
                         cell->show_card(card);
                         cell->card().pressed.connect([this, card, choose] {
                           choose(card);
                           close_view();
                         });
                         return cell;
                       }});
    grid.show_cells(std::move(cells));
    closed.connect([this] { free_later(); });
  }
};

}  // namespace

DeckList::DeckList(DeckEditorModel& deck) : Column(12), _deck(deck) {
  name = "DeckList";
  bar = &add<Row>();
  new_button = &bar->adopt(UITheme::button(tr("deck_editor.new_deck"), UITheme::BUTTON_PRIMARY, [this] {
    _deck.create_deck();
    open_deck(_deck.current());
  }));
  new_button->name = "NewDeck";
  new_button->set_minimum({220, 48});
  _scroll = &add<Scroll>();
  _scroll->expand();
  grid = &_scroll->add<Margin>(Sides(MARGIN)).add<LazyGrid>(DeckTile::GAP, DeckTile::GAP);
  _scroll->on_resized.connect([this] { _show(); });
}

void DeckList::show_decks() {
  _confirming.clear();
  _show();
}

void DeckList::rest() {
  hide();
  grid->clear();
}

// As many tiles as have room fill the view; their cards grow with them.
Vec2 DeckList::_tile_size() const {
  const Vec2 room = _scroll->size() - Vec2(2 * MARGIN + SCROLL_BAR, 2 * MARGIN);
  const Vec2 least = TouchKit::is_touch() ? DeckTile::TOUCH_LEAST : DeckTile::LEAST;
  const auto fit = [](float all, float one) {
    const float count = std::max(1.0f, std::floor((all + DeckTile::GAP) / (one + DeckTile::GAP)));
    return std::floor((all - (count - 1) * DeckTile::GAP) / count);
  };
  return {fit(room.x, least.x), fit(room.y, least.y)};
}

std::string DeckList::_key(const Deck& deck) const {
  const Vec2 size = _tile_size();
  return join(
      {join(deck.cards, ","), deck.featured, deck.loadout.character, join(deck.loadout.reprisals, ","),
       deck.name == _deck.data().active ? "active" : "", deck.name == _confirming ? "confirming" : "",
       Economy::deck_problem(_deck.data(), deck.name), DeckStore::own_deck_count(_deck.data()) > 1 ? "" : "last",
       std::to_string(size.x), std::to_string(size.y)},
      "|");
}

void DeckList::_show() {
  if (_scroll->size().x <= 0 || _scroll->size().y <= 0) return;
  std::vector<LazyGrid::Entry> tiles;
  for (const bool presets : {false, true})
    for (const Deck& deck : _deck.data().decks)
      if (DeckStore::is_preset(deck.name) == presets)
        tiles.push_back({deck.name, _key(deck), [this, name = deck.name] { return _tile(name); }});
  grid->show_cells(std::move(tiles));
}

std::unique_ptr<Control> DeckList::_tile(const std::string& name) {
  const Deck* deck = _deck.data().find(name);
  if (!deck) return std::make_unique<Spacer>(_tile_size());
  auto tile = std::make_unique<DeckTile>(_deck.data(), *deck, _tile_size(), name == _confirming);
  const auto change = [this, name](bool (DeckEditorModel::*operation)()) {
    return [this, name, operation] {
      _deck.select(name);
      (_deck.*operation)();
      show_decks();
    };
  };
  tile->opened.connect([this, name] { open_deck(name); });
  tile->use->on_pressed.connect(change(&DeckEditorModel::use_deck));
  tile->duplicate->on_pressed.connect(change(&DeckEditorModel::duplicate_deck));
  tile->duplicate->ignore_double_presses();
  if (tile->feature) tile->feature->on_pressed.connect([this, name] { _choose_featured(name); });
  if (tile->remove) tile->remove->on_pressed.connect([this, name] { _delete(name); });
  return tile;
}

void DeckList::_delete(const std::string& name) {
  Stage::get().end_double_press();
  if (_confirming != name) {
    _confirming = name;
    return _show();
  }
  _deck.select(name);
  _deck.delete_deck();
  show_decks();
}

void DeckList::_choose_featured(const std::string& name) {
  Cards held;
  for (CardRef card : _deck.catalog())
    if (contains(_deck.data().find(name)->cards, card->name)) held.push_back(card);
  ancestor<Screen>()
      ->add<FeaturedPicker>(DeckStore::display_name(name), held,
                            [this, name](CardRef card) {
                              _deck.set_featured(name, card->name);
                              show_decks();
                            })
      .open_view();
}

}  // namespace qm
