#include "ui/battle/card_flights.h"

#include "ui/battle/board_picture.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/table.h"
#include "ui/battle/turn_playback.h"
#include "ui/effects/damage_number.h"
#include "ui/hud/card_pile.h"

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

// Nobody can pay for a card, so that hands only grow: each drawn card has to come once, on its way from the deck.
TEST_F(FlightTest, ADrawnCardArrivesOnceHoweverATurnBegins) {
  struct Dawn : LocalSession {
    Events start_turn() override {
      Events events = LocalSession::start_turn();
      if (strikes) {
        events.insert(events.begin(), Event(EventKind::base_damage, "struck at dawn", 0).with("amount", 1));
        events.front().snap = events.back().snap;
      }
      return events;
    }
    bool strikes = false;
  };
  struct Case {
    const char* what;
    bool strikes, turn_mode;
  };
  for (const Case& given : {Case{"quiet", false, false}, {"with a blow", true, false}, {"in turns", false, true}}) {
    SCOPED_TRACE(given.what);
    const auto session = std::make_shared<Dawn>();
    session->strikes = given.strikes;
    session->turn_mode = given.turn_mode;
    const Cards deck(20, CardDB::card_named("Leviathan"));
    session->start_match({deck, {}, {}}, {deck, {}, {}}, true);
    open({.kind = NextMatch::Kind::sandbox, .session = session});
    const auto shown = [&](bool own) { return ui().fan(own)->card_count() - ui().fan(own)->held_count(); };
    int before[2] = {shown(false), shown(true)}, came[2] = {}, flew[2] = {};
    stage.click(*ui().lock_button);
    for (int frame = 0; frame < 100; ++frame) {
      for (const bool own : {false, true}) {
        const int now = shown(own);
        ASSERT_GE(now, before[own]) << "a card has vanished";
        came[own] += now - std::exchange(before[own], now);
        flew[own] += ui().fan(own)->held_count() > 0;
      }
      stage.frame(0.05);
    }
    for (const bool own : {false, true}) {
      EXPECT_EQ(came[own], 1);
      EXPECT_GT(flew[own], 0);
      EXPECT_EQ(ui().deck(own)->count, 14);
    }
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

TEST_F(StillFlightTest, WhatBurnsIsNamedOnceOverTheHandThatIsFull) {
  const auto told = [this] {
    std::vector<std::string> texts;
    for (const DamageNumber* text : screen().all<DamageNumber>())
      if (text->text().find("hand is full") != std::string::npos) texts.push_back(text->text());
    return texts;
  };
  PlayerState& me = battle().state()->players[0];
  deal({"Standing Orders", "Mend", "Mend", "Mend", "Mend", "Mend", "Mend", "Mend"});
  battle().actions().try_program(0, 0);  // of its two cards one has room
  ASSERT_EQ(told().size(), 1u);
  EXPECT_NE(told()[0].find(me.graveyard.back()->name), std::string::npos) << told()[0];
  stage.run_for(3);
  me.hand.resize(BattleState::HAND_LIMIT, CardDB::card_named("Mend"));

  // Three more as the turn plays
  battle().picture().hold(battle().session->snapshot());
  Events events(3, Event(EventKind::discard, "", 0));
  for (Event& event : events) {
    me.graveyard.push_back(me.deck.back());
    me.deck.pop_back();
    event.snap = battle().session->snapshot();
  }
  const std::string last = me.graveyard.back()->name;
  me.graveyard.push_back(CardDB::card_named("Field Medic"));  // it fell later
  screen().start(battle().playback().play(events));
  stage.frame();
  ASSERT_EQ(told().size(), 1u) << "one sentence for all";
  EXPECT_NE(told()[0].find(last), std::string::npos) << told()[0];
}

}  // namespace
}  // namespace qm
