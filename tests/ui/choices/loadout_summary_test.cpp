/*
 * Checks the short display of a loadout and the cost curve of a deck. The summary is handed whole
 * loadouts one after the other and changes its existing cards to match, so the tests compare card
 * pointers as well as texts. The curve is tested without a stage, by its counts alone.
 */
#include "ui/choices/loadout_summary.h"

#include "core/i18n.h"
#include "ui/detail/deck_curve.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class LoadoutSummaryTest : public PlayTest {};

TEST_F(LoadoutSummaryTest, NamesEachReprisalOnceAndKeepsItsCards) {
  const std::string first = Characters::reprisal_cards()[0]->id, second = Characters::reprisal_cards()[1]->id;
  const auto name = [](const std::string& id) { return I18n::card_name(Characters::reprisal(id)->name); };
  auto& summary = stage.root().add<LoadoutSummary>();
  const std::string hero = Characters::default_character();
  // Three entries, two of them equal, give two names and two cards, in the order of their first
  // appearance.
  summary.show_loadout({hero, {first, first, second}});
  EXPECT_EQ(summary.reprisal_label->text(), tr("loadout.reprisals_s", name(first) + ", " + name(second)));
  ASSERT_EQ(summary.reprisal_cards().size(), 2u);

  const CardView *card = summary.character_card(), *reprisal = summary.reprisal_cards()[0];
  summary.show_loadout({hero, {first, second}});
  // Equal pointers mean that the cards were kept and not built anew.
  EXPECT_EQ(summary.character_card(), card);
  EXPECT_EQ(summary.reprisal_cards()[0], reprisal);
  summary.show_loadout({hero, {second, first}});
  EXPECT_EQ(summary.character_card(), card);
  // The order counts: after the swap the first card shows the other reprisal.
  EXPECT_EQ(summary.reprisal_cards()[0]->def->id, second);

  const Vec2 room = summary.find_as<Control>("CharacterCardHolder")->minimum_size();
  // An empty loadout removes the card but not its room, so what stands around it does not jump.
  summary.show_loadout({});
  EXPECT_FALSE(summary.character_card());
  EXPECT_EQ(summary.name_label->text(), "");
  EXPECT_EQ(summary.reprisal_label->text(), tr("loadout.no_reprisal"));
  EXPECT_EQ(summary.find_as<Control>("CharacterCardHolder")->minimum_size(), room);
}

// Costs below zero go into bucket 0, and everything from 6 upward shares bucket 6, so 10 lands
// there too.
TEST_F(LoadoutSummaryTest, CurveCountsTheDearestTogether) {
  for (const auto& [cost, bucket] :
       {std::pair(-1, 0), std::pair(0, 0), std::pair(5, 5), std::pair(6, 6), std::pair(10, 6)})
    EXPECT_EQ(DeckCurve::bucket_of(cost), bucket) << cost;
  DeckCurve curve;
  // An empty curve has the height 0 and must be able to say so before any cards are set.
  EXPECT_EQ(curve.tallest(), 0);
  const CardRef card = CardDB::card_named("Pyromancer");
  curve.set_cards(Cards(25, card));
  EXPECT_EQ(curve.tallest(), 25);
  EXPECT_EQ(curve.counts()[DeckCurve::bucket_of(card->cost)], 25);
}

}  // namespace
}  // namespace qm
