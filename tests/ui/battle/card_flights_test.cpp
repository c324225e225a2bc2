#include "ui/battle/card_flights.h"

#include "ui/battle/player_actions.h"
#include "ui/battle/table.h"
#include "ui/effects/damage_number.h"

namespace qm {
namespace {

class FlightTest : public Table {
 protected:
  explicit FlightTest(bool motion = true) : Table(motion) {
    open_played();
    deal({"Field Medic", "Lance Rider", "Iron Plate", "Mend"});
  }
  CardFlights& flights() { return battle().flights(); }
  HandFan& hand() { return *ui().hand_box; }
};

TEST_F(FlightTest, DrawnCardsArriveOneAfterTheOther) {
  flights().play_draw(true, 3);
  EXPECT_EQ(hand().held_indices(), (std::vector{1, 2, 3}));
  EXPECT_EQ(flights().draw_flights(), 3);
  stage.run_for(0.55);  // 0.32 to fly and 0.17 to turn face up
  EXPECT_EQ(hand().held_indices(), (std::vector{2, 3}));
  stage.run_for(0.12);
  EXPECT_EQ(hand().held_indices(), std::vector{3});
  flights().clear_draws();
  EXPECT_EQ(hand().held_count() + flights().draw_flights(), 0) << "the end of a playback ends every flight";
  for (const Control* card : hand().cards()) EXPECT_EQ(card->tint.a, 1);

  flights().play_draw(false, 2);
  EXPECT_EQ(ui().rival_fan->held_count(), 2);
  stage.run_for(1);
  EXPECT_EQ(ui().rival_fan->held_count(), 0);
}

TEST_F(FlightTest, ASpellThatDrawsShowsItAtOnce) {
  deal({"Standing Orders", "Mend"});
  const size_t deck = battle().me().deck.size();
  battle().actions().try_program(0, 0);
  const int drawn = static_cast<int>(deck - battle().me().deck.size());
  ASSERT_GT(drawn, 0);
  EXPECT_EQ(hand().held_count(), drawn);
  stage.run_for(1.5);
  EXPECT_EQ(hand().held_count(), 0);
  EXPECT_FALSE(battle().actions().can_drag_order(0)) << "it is final";
}

TEST_F(FlightTest, ACopyFliesAtThePaceOfThePlayback) {
  for (const double speed : {1.0, 2.0}) {
    battle().playback_speed = speed;
    const Ref<CardView> copy = flights().fly_card(CardDB::card_named("Mend"), {100, 100}, {800, 800, 100, 100}, 0.4);
    ASSERT_TRUE(copy);
    stage.run_for(0.36 / speed);
    EXPECT_TRUE(copy);
    stage.run_for(0.1 / speed);
    EXPECT_FALSE(copy);
  }
}

class StillFlightTest : public FlightTest {
 protected:
  StillFlightTest() : FlightTest(false) {}
};

TEST_F(StillFlightTest, WithoutMotionCardsShowAtOnce) {
  flights().play_draw(true, 2);
  EXPECT_EQ(hand().held_count(), 0);
  EXPECT_FALSE(flights().fly_card(CardDB::card_named("Mend"), {}, {1, 1, 1, 1}, 0.4));
}

TEST_F(StillFlightTest, WhatBurnsAsATurnBeginsIsNamedOverEachFullHand) {
  BattleState& match = *battle().state();
  for (PlayerState& player : match.players) player.hand.resize(BattleState::HAND_LIMIT, CardDB::card_named("Mend"));
  match.flush_events();
  const CardFlights::Counts before = flights().counts();
  match.start_turn();
  const CardRef burnt = match.players[0].graveyard.back();
  match.players[0].graveyard.push_back(CardDB::card_named("Field Medic"));  // fell as night came
  ASSERT_NE(burnt->name, "Field Medic");
  flights().animate_growth(before, match.flush_events());
  const std::vector<DamageNumber*> told = screen().all<DamageNumber>();
  ASSERT_EQ(told.size(), 2u);
  EXPECT_NE(told[0]->text().find(burnt->name), std::string::npos) << told[0]->text();
  EXPECT_FALSE(told[0]->global_rect().overlaps(told[1]->global_rect()));
}

}  // namespace
}  // namespace qm
