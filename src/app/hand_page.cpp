// A page for developers: both hands at rest and with a lifted card, drop zones, and the arrows and ribbons that aim.
#include "app/pages.h"
#include "core/catalogue/card_db.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/card_view.h"
#include "ui/effects/arrow_layer.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Sets out the parts that deal with cards in hand at fixed places on one page, with no match
// running. make_hand_page prepares the backdrop and theme, then adds three fans, the drop zones
// and last the layers that aim. fill_fan turns names with a playable flag into card views, while
// add_card places the single cards between which ribbons and arrows run. All positions are
// absolute, so moving one part does not shift the others.
struct HandCard {
  const char* name;
  bool playable;
};

// Builds two lists in step: fresh owns the cards, order holds plain pointers to the same cards in
// hand order.
void fill_fan(HandFan& fan, const std::vector<HandCard>& cards) {
  std::vector<std::unique_ptr<CardView>> fresh;
  std::vector<CardView*> order;
  for (const HandCard& each : cards) {
    const int index = static_cast<int>(order.size());
    auto card = std::make_unique<CardView>();
    card->setup(CardDB::card_named(each.name), {.hand_index = index, .art_face = true, .lazy_detail = true});
    // Has to follow setup, since it reads the cost from the card's definition.
    card->refresh_state(index, each.playable, true, each.playable, card->def->cost);
    // The pointer is taken before the card is moved into the other list; the move hands over
    // ownership but leaves the card where it is in memory.
    order.push_back(card.get());
    fresh.push_back(std::move(card));
  }
  fan.set_cards(std::move(fresh), order);
}

HandFan& add_fan(Control& page, bool own, const Rect& rect) {
  auto& fan = page.add<HandFan>(own);
  fan.set_rect(rect);
  return fan;
}

CardView& add_card(Control& page, const char* name, Vec2 at, float scale) {
  CardView& card = page.adopt(CardView::ghost_of(CardDB::card_named(name)));
  card.set_position(at);
  card.set_scale({scale, scale});
  return card;
}

// Small cards with a ribbon of each kind, and the arrow with which a spell is aimed
void add_arrows(Control& page) {
  constexpr std::pair<const char*, const char*> CASTS[] = {
      {"Trial by Steel", "damage"}, {"Rally Cry", "buff"}, {"Iron Plate", "shield"}, {"Overdrive Cell", "debuff"}};
  auto& ribbons = page.add<ArrowRibbon>();
  float x = 1560;
  for (const auto& [name, category] : CASTS) {
    CardView& from = add_card(page, name, {x, 620}, 0.48f);
    // The targets spread wider than the sources because they are larger: x runs 1560, 1646, 1732,
    // 1818, while 1.4x - 870 gives 1314, 1434.4, 1554.8, 1675.2.
    CardView& to = add_card(page, "Line Captain", {x * 1.4f - 870, 150}, 0.6f);
    ribbons.cast(name, from, {&to}, category);
    x += 86;
  }
  ribbons.glow_area("area", {1400, 20, 440, 100}, ArrowRibbon::colour_for("heal"), 1);
  auto& arrows = page.add<ArrowLayer>();
  CardView& aimed = add_card(page, "Trial by Steel", {24, 290}, 1);
  arrows.set_arrow_to_pointer("drag", aimed, {0.8f, 0.6f, 1});
  // Fixes the point that the arrow aims at, so the picture does not depend on where the mouse is.
  arrows.pointer_override = {560, 300};
  arrows.set_arrow("back", add_card(page, "Line Captain", {330, 30}, 0.7f), aimed, UITheme::ACCENT);
}

std::unique_ptr<Control> make_hand_page() {
  // Static, so that the host outlives the page whose drop zones are built on it.
  static const BattleHost HOST;
  auto page = std::make_unique<ColorBox>(UITheme::BG);
  page->cover();
  PanelArt::dress_backdrop(page.get());
  page->set_theme(UITheme::make());

  HandFan& rival = add_fan(*page, false, {520, 0, 880, 160});
  rival.set_back("crimson");
  // The rival's hand is given by number alone; no card definitions are needed for it.
  rival.set_count(5);
  fill_fan(add_fan(*page, true, {540, 844, 840, 236}), {{"Field Medic", true},
                                                        {"Lance Rider", false},
                                                        {"Rally Cry", true},
                                                        {"Oathbound Knight", false},
                                                        {"Overdrive Cell", true},
                                                        {"Drill Sentinel", false}});
  HandFan& lifted = add_fan(*page, true, {440, 560, 1040, 236});
  fill_fan(lifted, {{"Field Medic", true},
                    {"Lance Rider", false},
                    {"Rally Cry", true},
                    {"Oathbound Knight", true},
                    {"Overdrive Cell", true},
                    {"Drill Sentinel", false},
                    {"Gate Warden", true},
                    {"Pike Sergeant", true}});
  // Comes after fill_fan, as there must be cards in the fan before one can be raised.
  lifted.preview("selected");

  auto& hand_zone = page->add<HandDrop>(HOST);
  hand_zone.set_rect({24, 860, 420, 180});
  hand_zone.show_for_drag();
  // Shows both answers of a zone: the accepting one at x 1500 and the refusing one at 1700.
  for (const bool ok : {true, false})
    page->add<DropZone>(HOST).show_for_drag(ok, {ok ? 1500.0f : 1700.0f, 860, 180, 180});
  add_arrows(*page);
  return page;
}

const AddPages HAND_PAGES{
    {"hand", "both hands at rest and raised, the drop zones, arrows and ribbons", make_hand_page, 1},
};

}  // namespace
}  // namespace qm
