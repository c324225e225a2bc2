/*
 * Checks the numbers behind the battle display: sizes of grids, shares of a ring, texts of
 * counters and the moments at which animations reach them. Pure calculations are compared with
 * tables of cases. Widgets with a memory are added to a shared screen, given a state through
 * setters or render(), and read again after the stage has run for a chosen time. Many steps start
 * from what the step before has left, so their order matters.
 */
#include "core/i18n.h"
#include "ui/cards/card_view.h"
#include "ui/cards/reprisal_icon.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/charge_bar_view.h"
#include "ui/hud/essence_picker.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/mana_crystals.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

using enum EssenceKind;

// Motion is on, since many tests look into the middle of an animation. The member screen is
// already added when the constructor's body lets it cover the stage.
class HudNumbersTest : public PlayTest {
 protected:
  HudNumbersTest() : PlayTest(true) { screen.cover(); }
  Control& screen = stage.root().add<Control>();
};

// Makes a seat whose lives are all full, one for each number. The reprisals are the first in the
// catalogue's list, which must hold at least as many as are asked for.
PlayerState seat(std::initializer_list<int> lives, int reprisals = 0) {
  PlayerState player;
  player.index = 0;
  player.life_hp = player.life_max = lives;
  player.reprisals.clear();
  for (int i = 0; i < reprisals; ++i) player.reprisals.push_back(Characters::reprisal_cards()[i]);
  return player;
}

// ----- Mana

TEST_F(HudNumbersTest, CrystalsTakeTheRoomThatTheyHave) {
  struct Case {
    int count;
    Vec2 area;
    int columns, rows;
    float cell, in_row;
  };
  // The cells agree with gaps of 4: six rows in a height of 146 leave (146 - 5 * 4) / 6 = 21. In a
  // single row the gap is 2, so twelve in a width of 56 get (56 - 11 * 2) / 12 = 2.83. In a width
  // of 20 the gaps alone take too much, and the cells stop shrinking at 6 and 2.
  for (const Case& given :
       {Case{12, {56, 146}, 2, 6, 21, 2.833333f}, Case{10, {56, 146}, 2, 5, 26, 3.8f},
        Case{12, {100, 22}, 6, 2, 9, 6.5f}, Case{12, {20, 12}, 12, 1, 6, 2}, Case{0, {56, 146}, 2, 1, 26, 22}}) {
    const ManaCrystals::Cells cells = ManaCrystals::grid(given.count, given.area);
    EXPECT_EQ(cells.columns, given.columns) << given.count;
    EXPECT_EQ(cells.rows, given.rows) << given.count;
    EXPECT_NEAR(cells.cell, given.cell, 1e-4) << given.count;
    EXPECT_NEAR(ManaCrystals::row_cell(given.count, given.area), given.in_row, 1e-4) << given.count;
  }
  auto& row = screen.add<ManaCrystals>();
  row.set_row(true);
  row.set_size({200, 22});
  row.set_mana(3, 3);
  // Crystals in a row count from the right: the first centre is 200 - 11, and the third lies two
  // steps of 22 + 2 further left.
  EXPECT_EQ(row.crystal_center(0), Vec2(189, 11));
  EXPECT_EQ(row.crystal_center(2), Vec2(141, 11));
}

TEST_F(HudNumbersTest, SpentCrystalsBurstAndNewOnesLightUp) {
  auto& crystals = screen.add<ManaCrystals>();
  struct Step {
    int mana, maximum;
    bool bursts;
    double time;  // until they are lit as they should be
    int total, extra;
  };
  // From 3 to 1 bursts, while from 1 to 6 only lights up, and the sixth is extra because the
  // maximum is 5. With a maximum of 8 the same 6 are ordinary again, and nothing has to move.
  for (const Step& step : {Step{3, 5, false, 0, 5, 0}, Step{1, 5, true, 0.28, 5, 0}, Step{6, 5, false, 0.4, 6, 1},
                           Step{6, 8, false, 0, 8, 0}}) {
    crystals.set_mana(step.mana, step.maximum);
    EXPECT_EQ(crystals.burst > 0, step.bursts) << step.mana;
    EXPECT_EQ(crystals.shown == static_cast<float>(step.mana), step.time == 0) << step.mana;
    stage.run_for(step.time + 0.02);
    EXPECT_EQ(crystals.shown, step.mana);
    EXPECT_EQ(crystals.total(), step.total);
    EXPECT_EQ(crystals.extra(), step.extra);
    stage.run_for(0.4);
    EXPECT_EQ(crystals.burst, 0);
  }
  // This is still the range of the second step, from 3 down to 1, since no later step has burst.
  EXPECT_EQ(std::pair(crystals.burst_from, crystals.burst_to), std::pair(1, 3)) << "those that were spent";
}

// ----- Lives

TEST_F(HudNumbersTest, TheRingSharesItselfAmongTheLives) {
  constexpr float TURN = 2 * 3.14159265f;
  auto& ring = screen.add<LifeRing>(UITheme::PLAYER);
  EXPECT_EQ(ring.segment_count(), 2);
  EXPECT_NEAR(ring.span(0), TURN / 2, 1e-5);
  EXPECT_EQ(ring.fill(0), 1);

  PlayerState player = seat({10, 20, 30}, 5);
  player.damage_base(10);
  player.damage_base(5);
  player.revealed.push_back({0, player.reprisals[0], 1});
  for (const bool own : {true, false}) {
    ring.render(player, own, false);
    // Each life gets 0.42 for certain, and the rest of the turn, TURN - 3 * 0.42, is shared by
    // size: 10, 20 and 30 are 1/6, 2/6 and 3/6 of 60.
    for (int life : {0, 1, 2})
      EXPECT_NEAR(ring.span(life), 0.42f + (TURN - 1.26f) * static_cast<float>(life + 1) / 6, 1e-5);
    EXPECT_TRUE(ring.is_spent(0));
    EXPECT_EQ(ring.label_of(2), "30");
    EXPECT_EQ(std::vector({ring.fill(0), ring.fill(1), ring.fill(2)}), std::vector({0.0f, 0.75f, 1.0f}));
    EXPECT_EQ(ring.value_label->text(), "15/20");
    ASSERT_EQ(ring.icon_count(), 2) << "none on the last life";
    EXPECT_TRUE(ring.icon(0)->used);
    // A rival's reprisal that is still to come is an empty card, so only the revealed one can be
    // inspected there. The own seat gets the next one instead.
    EXPECT_EQ(ring.icon(1)->card->empty(), !own);
    EXPECT_EQ(ring.inspectable(), player.reprisals[own ? 1 : 0]) << "what is still to come counts more";
    EXPECT_EQ(ring.icon_point(2), ring.global_rect().center());
  }
  // Two blows are needed, because damage beyond a life does not reach the next one: the first ends
  // the 20, the second the 30.
  for (int life : {0, 1}) player.damage_base(99 + life);
  ring.render(player, true, true);
  stage.run_for(1.5);
  EXPECT_EQ(ring.value_label->text(), "0/30");
  EXPECT_EQ(ring.ratio(), 0);
  EXPECT_TRUE(ring.is_spent(2));
}

TEST_F(HudNumbersTest, OnlyDamageToTheSameLifeLeavesATrail) {
  auto& ring = screen.add<LifeRing>(UITheme::PLAYER);
  PlayerState player = seat({20, 20});
  ring.render(player, true, false);
  player.damage_base(10);
  ring.render(player, true, true);
  // The fill is already at 10/20, but the trail starts from the old 1. It is about halfway, at
  // 0.75, after 0.53 s and ends at the fill's 0.5.
  EXPECT_EQ(ring.trail(), 1);
  stage.run_for(0.28);
  EXPECT_EQ(ring.trail(), 1) << "it holds before it falls";
  stage.run_for(0.25);
  EXPECT_NEAR(ring.trail(), 0.75, 0.06);
  stage.run_for(0.3);
  EXPECT_EQ(ring.trail(), 0.5f);

  // These run in this order on one player: the heal makes 10 into 15, and the blow of 20 then ends
  // that life and brings up the next.
  const std::vector<std::pair<const char*, std::function<void()>>> changes = {
      {"a heal", [&] { player.heal_base(5); }},
      {"a lost life", [&] { player.damage_base(20); }},
      {"another seat", [&] { player.life_max = player.life_hp = {30}, player.life_index = 0; }}};
  for (const auto& [name, change] : changes) {
    change();
    ring.render(player, true, true);
    EXPECT_EQ(ring.trail(), 0) << name;
  }
}

TEST_F(HudNumbersTest, ALostLifeRunsOutBeforeTheNextOneFills) {
  auto& ring = screen.add<LifeRing>(UITheme::PLAYER);
  PlayerState player = seat({8, 6});
  // A reference to the label's own text, so that it follows the label; a copy would stay at what
  // it said here.
  const std::string& shown = ring.value_label->text();
  player.damage_base(4);
  ring.render(player, true, false);
  // The ring stands at 4/8 and takes the blow off by itself. The state that follows has already
  // gone on to the life of 6, yet the ring must finish the 8 first.
  ring.take_blow(4);
  EXPECT_EQ(shown, "0/8") << "at the blow, before any state tells";
  player.damage_base(4);
  ring.render(player, true, true);
  // This stops 0.05 s before the hold ends, and the 0.1 s after the redraw reach 0.05 s beyond it.
  // Had the redraw begun the sequence anew, 0/8 would still stand.
  stage.run_for(LifeRing::RUN_OUT + LifeRing::HOLD - 0.05);
  EXPECT_EQ(shown, "0/8") << "it holds";
  ring.render(player, true, true);  // redraws don't disturb it
  stage.run_for(0.1);
  EXPECT_EQ(shown, "0/6");
  stage.run_for(LifeRing::BREAK + LifeRing::FILL);
  EXPECT_EQ(shown, "6/6");
}

TEST_F(HudNumbersTest, ABlowCountsWhileTheLifeBeforeStillBreaks) {
  auto& ring = screen.add<LifeRing>(UITheme::PLAYER);
  PlayerState player = seat({8, 6});
  ring.render(player, true, false);
  player.damage_base(8);
  ring.render(player, true, true);
  stage.run_for(LifeRing::RUN_OUT);
  // The life of 8 is still breaking, but this blow belongs to the 6 after it and must count once:
  // 6 - 2 = 4.
  ring.take_blow(2);
  player.damage_base(2);
  ring.render(player, true, true);
  stage.run_for(2);
  EXPECT_EQ(ring.value_label->text(), "4/6");
}

// ----- Piles

TEST_F(HudNumbersTest, PilesAreAsHighAsTheirCards) {
  // Half as many layers as cards, rounded up and at most 10: 3 cards give 2, 19 give 10, and so do
  // 40. A single card has none.
  for (const auto& [cards, layers] : {std::pair{0, 0}, {1, 0}, {2, 1}, {3, 2}, {4, 2}, {18, 9}, {19, 10}, {40, 10}})
    EXPECT_EQ(CardPile::layers(cards), layers) << cards;
  auto& pile = screen.add<CardPile>();
  int built = 0;
  pile.changed.connect([&] { ++built; });
  const auto rebuilds = [&](const std::function<void()>& change) {
    built = 0;
    change();
    return built > 0;
  };
  const CardRef wisp = CardDB::card_named("Pale Wisp"), idol = CardDB::card_named("Vengeful Idol");
  EXPECT_TRUE(rebuilds([&] { pile.set_deck(30); }));
  EXPECT_FALSE(rebuilds([&] { pile.set_deck(30); }));
  EXPECT_TRUE(rebuilds([&] { pile.set_deck(30, 1); })) << "the next empty draw hurts more";
  EXPECT_TRUE(rebuilds([&] { pile.set_deck(0, 2); }));
  // The label names the next loss, one more than the 2 handed over.
  EXPECT_EQ(pile.all<Label>().back()->text(), "-3");
  EXPECT_TRUE(rebuilds([&] { pile.set_graveyard({wisp, idol}); }));
  // Only the number of cards and the last card count as a change, and here both stay the same.
  EXPECT_FALSE(rebuilds([&] { pile.set_graveyard({idol, idol}); }));
  EXPECT_TRUE(rebuilds([&] { pile.set_graveyard({wisp, idol, idol}); }));
  EXPECT_FALSE(rebuilds([&] { pile.set_back("crimson"); })) << "a graveyard shows no back";
  EXPECT_EQ(pile.back_id, "crimson");
  pile.set_back("no such back");
  EXPECT_EQ(pile.back_id, "default");
}

// ----- Counters

TEST_F(HudNumbersTest, ChargeBarsEndAtTheirLastThreshold) {
  ChargeBar none{.counter = Counter::charge}, open = none, bar = none;
  open.value = 3;
  bar.value = 2, bar.thresholds = {3, 5};
  // A counter with neither value nor thresholds is left out, though it still has one step. Without
  // thresholds the value sets the length, here 3; with them the last one does, here 5.
  EXPECT_EQ(ChargeBarView::shown({none, open, bar}).size(), 2u);
  EXPECT_EQ(ChargeBarView::steps(none), 1);
  EXPECT_EQ(ChargeBarView::steps(open), 3);
  EXPECT_EQ(ChargeBarView::describe(bar), tr("counter.charge") + " 2/5 [3,5]");
  EXPECT_EQ(ChargeBarView::tip(ChargeBar()), "");
}

// ----- Announcements

TEST_F(HudNumbersTest, OneAnnouncementShowsAndTheLatestWaits) {
  auto& banner = screen.add<MatchBanner>();
  banner.announce("A", "turn");
  EXPECT_NEAR(banner.remaining("turn"), 1.38, 1e-3);
  EXPECT_EQ(banner.remaining("combat"), 0);
  stage.run_for(0.4);
  // Only one can wait: C takes the place of B, which therefore never gets into the history.
  banner.announce("B");
  banner.announce("C", "of its own");
  stage.run_for(0.5);
  EXPECT_EQ(banner.history.size(), 1u);
  stage.run_for(0.1);  // hurried: 0.98 s are over in 0.55
  using History = std::vector<std::pair<std::string, std::string>>;
  EXPECT_EQ(banner.history, (History{{"A", "turn"}, {"C", "of its own"}}));
  EXPECT_GT(banner.remaining("of its own"), 0);
  banner.announce("D");
  banner.skip();
  stage.run_for(2);
  EXPECT_FALSE(banner.is_showing());
  EXPECT_EQ(banner.history.size(), 2u);

  EXPECT_EQ(MatchBanner::color_of("of its own"), MatchBanner::color_of("combat"));
  EXPECT_EQ(MatchBanner::kind_of_window(tr("battle.quick_attacks")), "quick");
  EXPECT_EQ(MatchBanner::font_size_for(std::string(30, 'a'), 1152), 62);
  EXPECT_EQ(MatchBanner::font_size_for(std::string(300, 'a'), 1152), 24);
  EXPECT_EQ(MatchBanner::font_size_for("Turn 1", 1920), 76);
}

// ----- Pending orders

TEST_F(HudNumbersTest, PendingCardsStandOnTheFootOfTheirColumn) {
  for (const auto& [width, columns] : {std::pair{150.0f, 2}, {250.0f, 3}, {400.0f, 4}, {900.0f, 4}})
    EXPECT_EQ(PendingOrders::columns(width), columns) << width;
  struct Case {
    int count;
    Rect column;
    std::vector<Vec2> places;
  };
  const Vec2 card = PendingOrders::card_size();
  // The foot of the column keeps 12 free, and cards are 10 apart. Three cards in two columns fill
  // the upper row and leave the third below it; of nine cards only four get a place, in one row.
  const float low = 600 - 12 - card.y, high = low - card.y - 10, step = card.x + 10;
  for (const Case& given :
       {Case{0, {0, 0, 400, 600}, {}}, Case{1, {100, 0, card.x, 600}, {{100, low}}},
        Case{3, {0, 0, 2 * step - 10, 600}, {{0, high}, {step, high}, {0, low}}},
        Case{9, {0, 0, 4 * step - 10, 600}, {{0, low}, {step, low}, {2 * step, low}, {3 * step, low}}}}) {
    const std::vector<Vec2> places = PendingOrders::layout(given.count, given.column);
    ASSERT_EQ(places.size(), given.places.size());
    for (size_t i = 0; i < places.size(); ++i)
      EXPECT_LT((places[i] - given.places[i]).length(), 0.01f) << given.count << " " << i;
  }
}

TEST_F(HudNumbersTest, PendingCardsChangeWithTheOrders) {
  auto& pending = screen.add<PendingOrders>();
  const auto order = [](OrderKind kind, int slot) {
    Order made;
    made.kind = kind, made.slot = slot, made.card = CardDB::card_named("Rally Cry");
    return made;
  };
  Orders orders{order(OrderKind::unit, 0)};
  EXPECT_FALSE(pending.set_orders(orders)) << "units lie on the board";
  // The unit keeps index 0, so the spells are orders 1 to 6. Four fit: 3 to 6 are shown, while 1
  // and 2 are the overflow.
  for (int slot = 0; slot < 6; ++slot) orders.push_back(order(OrderKind::spell, slot));
  EXPECT_TRUE(pending.set_orders(orders));
  EXPECT_FALSE(pending.set_orders(orders));
  EXPECT_EQ(pending.order_indices(), (std::vector{1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(pending.visible_count(), 4);
  EXPECT_EQ(pending.overflow_count(), 2);
  EXPECT_FALSE(pending.card_for(2));
  EXPECT_EQ(pending.anchor_for(2), pending.card_for(3)) << "the oldest stands for those that are not shown";
  EXPECT_FALSE(pending.anchor_for(0));
  // Another slot counts as a change, another cost does not. After invalidate() even the same
  // orders are taken as new.
  orders[3].slot = 7;
  EXPECT_TRUE(pending.set_orders(orders));
  orders[3].cost = 9;
  EXPECT_FALSE(pending.set_orders(orders));
  pending.invalidate();
  EXPECT_TRUE(pending.set_orders(orders));
}

// ----- Essence

TEST_F(HudNumbersTest, EssenceShowsInItsOwnOrder) {
  auto& row = screen.add<EssenceRow>();
  row.set_essence({1, 2, 9, 0}, {blue, red, blue}, {0, 1, 0, 0});
  EXPECT_EQ(row.shown_colors(), (std::vector{red, blue}));
  EXPECT_FALSE(row.chip(yellow)->visible()) << "held, but not to be shown";
  EXPECT_FALSE(row.chip(any)->visible());
  row.make_interactive({});
  EXPECT_TRUE(row.chip(any)->visible());
  row.set_essence({}, {}, {}, 3);
  EXPECT_TRUE(row.visible());
  EXPECT_FALSE(row.chip(any)->visible());
  EXPECT_EQ(row.unassigned_button->text(), "? 3");
  row.set_essence({}, {});
  EXPECT_FALSE(row.visible());

  row.set_style(EssenceRow::STYLE_CRYSTALS);
  // Red gets 2 + 1 pips. Blue has nothing and still keeps one, while green has too many and goes
  // over to a number.
  row.set_essence({6, 2, 0, 0}, {green, red, blue}, {3, 1, 0, 0});
  EXPECT_EQ(std::vector({row.pip_count(green), row.pip_count(red), row.pip_count(blue)}), (std::vector{0, 3, 1}));
  EXPECT_TRUE(row.count_label(green)->visible()) << "too many to count";
  EXPECT_FALSE(row.count_label(red)->visible());
}

TEST_F(HudNumbersTest, ThePickerKeepsItsBounds) {
  auto& picker = screen.add<EssencePicker>();
  int changes = 0;
  picker.changed.connect([&] { ++changes; });
  // The value already adds up to the 4 asked for, so no plus works until a minus has made room.
  // Green goes down to 1, the first press on blue fills the gap, and the second changes nothing
  // and sends no signal.
  picker.configure({0, 2, 0, 0}, {2, 1, 0, 3}, 4, {9, 0, 5, 0});
  EXPECT_EQ(picker.value(), (Essence{2, 2, 0, 0}));
  EXPECT_TRUE(picker.complete());
  for (EssenceKind color : ESSENCE_COLORS) EXPECT_TRUE(picker.plus_button(color)->disabled());
  EXPECT_TRUE(picker.minus_button(red)->disabled());
  picker.minus_button(green)->press();
  EXPECT_FALSE(picker.complete());
  picker.plus_button(blue)->press();
  picker.plus_button(blue)->press();
  EXPECT_EQ(changes, 2) << "the last step was refused";
  EXPECT_EQ(picker.colors(), (GainColors{green, red, red, blue}));
}

// ----- The opening hand

TEST_F(HudNumbersTest, CardsLieSoThatTheyAreLargest) {
  struct Case {
    int count;
    Vec2 room;
    int columns, rows;
    float scale;
  };
  // Two rows leave 600 - 20 of the height for 2 * 218, which gives 580 / 436; three rows leave 300
  // - 40 for 3 * 218. The scale stays between 0.3 and 1.9, so a huge room doesn't enlarge a card
  // without end, and a tiny one falls back to a single row.
  for (const Case& given :
       {Case{5, {1000, 600}, 3, 2, 580 / 436.0f}, Case{3, {900, 600}, 3, 1, 1.9f},
        Case{12, {400, 300}, 4, 3, 260 / 654.0f}, Case{1, {4000, 4000}, 1, 1, 1.9f}, Case{9, {50, 50}, 9, 1, 0.3f}}) {
    const SetupScreen::CardLayout layout = SetupScreen::best_layout(given.count, given.room);
    EXPECT_EQ(layout.columns, given.columns) << given.count;
    EXPECT_EQ(layout.rows, given.rows) << given.count;
    EXPECT_NEAR(layout.scale, given.scale, 1e-4) << given.count;
  }
}

}  // namespace
}  // namespace qm
