// Pages that show the large view of a card, one for each kind of thing that it can be opened with.
#include "app/pages.h"
#include "base/platform.h"
#include "core/catalogue/characters.h"
#include "core/i18n.h"
#include "core/player/deck_editor_model.h"
#include "ui/cards/card_view.h"
#include "ui/detail/art_side.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/filter_drawer.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/screen_header.h"

namespace qm {

namespace {

// A screen with some cards, and over it the detail of one, or without `open` the drawer of filters.
class DetailPage : public Screen {
 public:
  explicit DetailPage(std::function<void(CardDetail&)> open) {
    dress();
    auto& page = add<Scroll>();
    page.cover();
    auto& cards = page.add<Margin>(Sides(24)).add<Flow>(24.0f, 32.0f);
    for (CardRef card : CardDB::load_cards()) {
      if (cards.children().size() == 24) break;
      cards.add<CardView>().setup(card, {});
    }
    ScreenHeader::attach(*this, page, tr("deck_editor.all_decks"), [] {});
    auto& detail = add<CardDetail>();
    auto& drawer = add<FilterDrawer>(_filters, CardDB::load_cards());
    after(0.1, [&detail, &drawer, open = std::move(open)] { open ? open(detail) : drawer.open_view(); });
  }

 private:
  CardFilters _filters;
};

// Keeps the card turned, as a hand would.
class HoldingHand : public Node {
 public:
  explicit HoldingHand(CardDetail& detail) : _detail(detail) { updates(true); }
  void update(double) override {
    constexpr Vec2 TURN{2.37f, 0.16f};
    if (CardArtFlip* flip = _detail.art().flip()) flip->turn_to(TURN);
  }

 private:
  CardDetail& _detail;
};

std::unique_ptr<Control> page(std::function<void(CardDetail&)> open) {
  return std::make_unique<DetailPage>(std::move(open));
}

// A unit in the middle of a match: hurt, poisoned, with a module, and changed by a spell.
Unit worn_unit() {
  const Unit unit = BattleUnit::make(CardDB::card_named("Sentinel Prime"), 0, 1, BoardLayout::classic());
  unit->equipment = CardDB::load_equipment().front();
  unit->attack += 2, unit->hp -= 3, unit->shield = 2;
  unit->poison = 2, unit->stun = 1, unit->kills = 1, unit->turns_survived = 3;
  for (CardRef card : CardDB::load_cards())
    if (card->is_spell()) {
      unit->mark_altered(card);
      break;
    }
  return unit;
}

// As the deck editor opens it: one of many cards, some of them in a new deck.
void open_from_deck(CardDetail& detail) {
  static DeckEditorModel deck;
  deck.create_deck();
  Cards units;
  const CardRef shown = CardDB::card_named(option("--card", "Sentinel Prime"));
  for (CardRef card : deck.catalog())
    if (card == shown || (card->faction == shown->faction && card->is_unit())) units.push_back(card);
  if (units.empty()) return detail.open_card(shown);
  for (CardRef card : {units.front(), shown}) deck.add_card(card->name);
  deck.assign_equipment(units.front()->name, deck.equipment_catalog()[1]->name);
  const auto at = std::find(units.begin(), units.end(), shown) - units.begin();
  detail.open(deck, units, static_cast<int>(at));
}

CardRef first_card(CardType type) {
  for (CardRef card : CardDB::load_cards())
    if (card->type == type) return card;
  return no_card();
}

std::unique_ptr<Control> make_card_detail_page() { return page(open_from_deck); }
std::unique_ptr<Control> make_card_turned_page() {
  return page([](CardDetail& detail) {
    open_from_deck(detail);
    detail.add<HoldingHand>(detail);
  });
}
std::unique_ptr<Control> make_card_immersive_page() {
  return page([](CardDetail& detail) {
    open_from_deck(detail);
    detail.after(0.2, [&detail] { detail.art().open_immersive(); });
  });
}
std::unique_ptr<Control> make_card_detail_equip_page() {
  return page([](CardDetail& detail) {
    open_from_deck(detail);
    detail.choose(DetailTab::module);
  });
}
std::unique_ptr<Control> make_card_detail_equipment_page() {
  return page([](CardDetail& detail) {
    open_from_deck(detail);
    detail.go_to(CardDB::load_equipment().front());
  });
}
std::unique_ptr<Control> make_card_detail_spell_page() {
  return page([](CardDetail& detail) { detail.open_card(first_card(CardType::spell)); });
}
std::unique_ptr<Control> make_card_detail_module_page() {
  return page([](CardDetail& detail) { detail.open_card(first_card(CardType::tactical_module)); });
}
std::unique_ptr<Control> make_card_detail_character_page() {
  return page([](CardDetail& detail) { detail.open_card(Characters::card(Characters::DEFAULT_ID)); });
}
std::unique_ptr<Control> make_filters_page() { return page(nullptr); }
std::unique_ptr<Control> make_card_detail_unit_page() {
  return page([](CardDetail& detail) { detail.open_unit(worn_unit()); });
}

const AddPages DETAIL_PAGES{
    {"card-detail", "a card of a deck in large: --card NAME", make_card_detail_page, 1.5},
    {"card-turned", "the same card in a hand that turns it", make_card_turned_page, 1.5},
    {"immersive", "its art as large as the window", make_card_immersive_page, 3},
    {"detail-equip", "the modules that it can wear", make_card_detail_equip_page, 1.5},
    {"detail-equipment", "the units that can wear a module", make_card_detail_equipment_page, 1.5},
    {"detail-spell", "the same of a spell", make_card_detail_spell_page, 1.5},
    {"detail-module", "the same of a module", make_card_detail_module_page, 1.5},
    {"detail-character", "the same of a character", make_card_detail_character_page, 1.5},
    {"detail-unit", "the same of a unit in a match", make_card_detail_unit_page, 1.5},
    {"filters", "the drawer that narrows a list of cards", make_filters_page, 1},
};

}  // namespace
}  // namespace qm
