#include "ui/battle/battle_log.h"
#include "ui/battle/game_over.h"
#include "ui/battle/table.h"
#include "ui/battle/turn_playback.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"

namespace qm {
namespace {

struct Kind {
  const char* board;
  bool turn_mode, animated;
};

void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.board; }

class MatchTest : public Table, public testing::WithParamInterface<Kind> {
 protected:
  MatchTest() : Table(GetParam().animated) {}
  size_t acts() { return battle().me().orders.size() + battle().me().played.size(); }

  // What the slots show, and what the match holds
  void expect_true_board() {
    for (int seat = 0; seat < 2; ++seat)
      for (int slot = 0; slot < battle().slot_count(); ++slot) {
        const Unit& unit = battle().state()->players[seat].field[slot];
        const SlotView::Numbers& shown = battle().slot_view(seat, slot)->shown_stats();
        ASSERT_EQ(!unit, shown.empty()) << "seat " << seat << " slot " << slot;
        if (!unit) continue;
        EXPECT_EQ(shown.name, unit->name_text());
        EXPECT_EQ(std::tuple(shown.atk, shown.hp, shown.shield), std::tuple(unit->atk(), unit->hp, unit->shield));
      }
  }
};

TEST_P(MatchTest, IsPlayedFromTheOpeningHandToTheResult) {
  open({.board = GetParam().board, .turn_mode = GetParam().turn_mode});
  ASSERT_TRUE(ui().setup_screen->visible()) << "the opening hand";
  keep_hands();
  int orders = 0;
  for (int turn = 1; turn < 80 && !battle().is_over(); ++turn) {
    wait();
    for (int card = 0; card < 8 && !battle().is_over(); ++card) {
      const size_t before = acts();
      if (!play_something()) break;
      wait();
      ASSERT_GT(acts(), before) << "a card that can be played was refused: " << ui().toast->text();
      ++orders;
    }
    if (battle().is_over()) break;
    ASSERT_FALSE(ui().lock_button->disabled());
    stage.click(*ui().lock_button);
    EXPECT_TRUE(battle().busy());
    battle().playback().skip();
    wait();
    expect_true_board();
  }
  EXPECT_GT(orders, 4);
  ASSERT_TRUE(battle().is_over());
  stage.run_for(1);
  ASSERT_TRUE(ui().result->is_open());
  EXPECT_EQ(ui().result->body->text(), tr("battle.match_finished_after_n_turns", battle().state()->round_num()));

  BattleView* first = &screen();
  stage.click(*ui().result->primary);  // once more
  stage.run_for(1);
  EXPECT_NE(&screen(), first);
  EXPECT_EQ(battle().state()->turn, 1);
}

INSTANTIATE_TEST_SUITE_P(Boards, MatchTest,
                         testing::Values(Kind{"classic", false, false}, Kind{"line7", false, false},
                                         Kind{"duo", true, false}, Kind{"classic", false, true},
                                         Kind{"big_center", true, true}),
                         [](const auto& info) {
                           const Kind& kind = info.param;
                           return std::string(kind.board) + (kind.turn_mode ? "_turns" : "") +
                                  (kind.animated ? "_animated" : "");
                         });

class FlowTest : public Table {
 protected:
  void pick_up() {  // the first card
    stage.move_pointer(grip(0));
    stage.press_pointer();
    stage.move_pointer(grip(0) - Vec2(0, 40));
    ASSERT_TRUE(stage.dragging());
  }
};

TEST_F(FlowTest, InATallWindowNothingCoversTheOpeningHand) {
  stage.set_pixels({1080, 1920});
  open();
  stage.run_for(0.5);
  stage.click(*ui().setup_screen->button);
  EXPECT_FALSE(ui().setup_screen->visible());
}

TEST_F(FlowTest, ThePlayerMayActOnlyInPlanning) {
  using Phase = Battle::Phase;
  const auto expect = [this](Phase phase) {
    EXPECT_EQ(battle().phase(), phase);
    EXPECT_EQ(battle().may_act(), phase == Phase::planning);
  };
  open();
  expect(Phase::opening);
  keep_hands();
  expect(Phase::planning);
  stage.click(*ui().lock_button);
  expect(Phase::watching);
  battle().state()->winner = 0;
  expect(Phase::watching);  // the last turn is seen to its end
  wait();
  expect(Phase::over);
}

TEST_F(FlowTest, TheClockStandsUntilPlanningHasBegun) {
  open();
  stage.run_for(2 * TurnFlow::TIME_LIMIT, 1);
  EXPECT_EQ(battle().state()->turn, 1);
  EXPECT_FALSE(battle().me().locked);
  keep_hands();
  EXPECT_NEAR(battle().flow().time_left, TurnFlow::TIME_LIMIT, 1);
  stage.run_for(TurnFlow::TIME_LIMIT + 5, 1);
  wait();
  EXPECT_GT(battle().state()->turn, 1) << "when it runs out, the turn is locked";
}

TEST_F(FlowTest, ADoublePressOnLockInEndsOneTurn) {
  const auto session = std::make_shared<LocalSession>();
  const Cards dear(20, CardDB::card_named("High Marshal"));
  session->start_match({dear, {}, {}}, {dear, {}, {}}, true, 1);
  open({.kind = NextMatch::Kind::sandbox, .session = session});
  stage.click(*ui().lock_button);
  stage.run_for(0.38);
  ASSERT_EQ(battle().state()->turn, 2);
  ASSERT_TRUE(battle().may_act()) << "a turn without orders is short";
  stage.click(*ui().lock_button);
  EXPECT_TRUE(battle().may_act());
}

TEST_F(FlowTest, TheComputersTurnIsShownAsItsOwn) {
  open({.turn_mode = true});
  keep_hands();
  wait();
  stage.click(*ui().lock_button);
  EXPECT_EQ(ui().turn_label->text(), tr("battle.round_n", 1));
  EXPECT_TRUE(ui().phase_label->text().ends_with(tr("battle.s_turn", battle().side_name(1))));  // it may be day
  EXPECT_EQ(ui().lock_button->text(), tr("battle.rival_turn"));
  wait();
  EXPECT_EQ(ui().turn_label->text(), tr("battle.round_n", 2));
  EXPECT_EQ(ui().lock_button->text(), tr("battle.end_turn"));
}

TEST_F(FlowTest, WhoFallsAsATurnBeginsIsSeenToFall) {
  struct Dawn : LocalSession {
    Events start_turn() override {
      Events events = LocalSession::start_turn();
      events.insert(events.begin(), Event(EventKind::death, "struck at dawn", 0, 0));
      return events;
    }
  };
  const auto session = std::make_shared<Dawn>();
  const Cards deck(20, CardDB::card_named("Field Medic"));
  session->start_match({deck, {}, {}}, {deck, {}, {}}, true, 1);
  open({.kind = NextMatch::Kind::sandbox, .session = session});
  int seen = 0;
  screen().unit_removed.connect([&seen](int, int) { ++seen; });
  stage.click(*ui().lock_button);
  wait();
  EXPECT_EQ(seen, 1);
  const auto& log = battle().log().entries;
  EXPECT_EQ(std::count_if(log.begin(), log.end(), [](const auto& line) { return line.text == "struck at dawn"; }), 1);
  EXPECT_EQ(battle().phase(), Battle::Phase::planning);
}

TEST_F(FlowTest, NightIsAnnouncedWithItsTurn) {
  open_played({.turn = 2, .with_orders = false});
  BattleState& match = *battle().state();
  match.moon_start = 1;
  stage.click(*ui().lock_button);
  wait();
  const auto& banners = ui().banner->history;
  ASSERT_EQ(match.turn, 3);
  EXPECT_EQ(banners.back().first, tr("battle.turn_n", 3) + " · " + tr("battle.night_falls"));
  for (const auto& [text, kind] : banners) EXPECT_NE(kind, "night") << "one banner is enough";
}

TEST_F(FlowTest, PilesTellNothingOfATurnThatStillPlays) {
  open_played({.turn = 2, .with_orders = false});
  const int played = static_cast<int>(battle().foe().played.size());
  stage.click(*ui().lock_button);
  ASSERT_TRUE(battle().busy());
  ASSERT_GT(static_cast<int>(battle().foe().played.size()), played) << "the match is ahead of the screen";
  stage.click(*ui().rival_grave);
  EXPECT_EQ(ui().pile_modal->tab_total(PileModal::TAB_PLAYED), played);
}

TEST_F(FlowTest, ALocationThatARiftHasChangedSaysWhatItDoesNow) {
  open_played({.turn = 2, .with_orders = false});
  BattleState& match = *battle().state();
  const LaneEffect before = match.lane_effects[0];
  match.rifts[0] = 1;
  stage.click(*ui().lock_button);
  wait();
  const LaneEffect now = match.lane_effects[0];
  ASSERT_NE(now, before);
  EXPECT_EQ(ui().board->lane_headers[0]->text(), tr(BattleState::lane_name_key(now)));
  EXPECT_EQ(ui().board->lane_rules[0]->text(), tr(BattleState::lane_short_key(now)));
  EXPECT_TRUE(ui().banner->history.back().first.ends_with(
      tr("battle.the_rift_changes_the_location_s", BattleState::lane_name(now))));
}

TEST_F(FlowTest, TheComputerThinksWhileThePlayerDoes) {
  struct Watched : LocalSession {
    void think_ahead(double) override { ++slices; }
    int slices = 0;
  };
  const auto session = std::make_shared<Watched>();
  const Cards deck(20, CardDB::card_named("Field Medic"));
  session->start_match({deck, {}, {}}, {deck, {}, {}}, true, 1);
  open({.kind = NextMatch::Kind::sandbox, .session = session});
  deal({"Field Medic"});
  const auto thinks = [&] {
    const int before = session->slices;
    stage.frame(0.02);
    return session->slices > before;
  };
  EXPECT_TRUE(thinks());
  pick_up();
  EXPECT_FALSE(thinks()) << "a dragged card must not stutter";
  stage.release_pointer();
  stage.settle();
  EXPECT_TRUE(thinks());
  stage.click(*ui().lock_button);
  ASSERT_TRUE(battle().busy());
  EXPECT_FALSE(thinks());
}

TEST_F(FlowTest, TwoOnOneDeviceNeverSeeTheOtherHand) {
  MatchConfig::quick_start = true;
  open({.kind = NextMatch::Kind::hotseat});
  for (const int seat : {0, 1}) {
    EXPECT_EQ(battle().local, seat);
    EXPECT_TRUE(ui().result->is_open() && ui().result->is_opaque());
    for (int again = 0; again < 3; ++again) {
      stage.click(*ui().result->primary);
      EXPECT_TRUE(ui().result->is_open()) << "whoever locked in is still pressing";
      stage.run_for(0.3);
    }
    stage.run_for(0.2);
    stage.click(*ui().result->primary);
    stage.settle();
    EXPECT_FALSE(ui().result->is_open());
    EXPECT_FALSE(ui().you_hud->life_ring->inspectable()->empty());
    stage.click(*ui().lock_button);
    stage.settle();
  }
  ASSERT_TRUE(battle().busy());
  EXPECT_TRUE(ui().you_hud->life_ring->inspectable()->empty()) << "nor a reprisal";
  stage.click(*ui().own_deck);
  EXPECT_EQ(ui().pile_modal->current, PileModal::TAB_PLAYED) << "nor the deck";
  ui().pile_modal->close_view();
  while (battle().busy()) {
    EXPECT_EQ(battle().local, 1) << "until the device is handed over";
    for (const CardView* card : ui().hand_box->card_views()) EXPECT_TRUE(card->def->empty()) << "both look on";
    stage.frame(0.25);
  }
  stage.frame(0.25);
  EXPECT_EQ(battle().local, 0);
  EXPECT_TRUE(ui().result->is_opaque());
}

TEST_F(FlowTest, TwoOnOneDeviceLearnNothingOfTheOthersPlans) {
  MatchConfig::quick_start = true;
  open({.kind = NextMatch::Kind::hotseat});
  const auto take_device = [this] {
    stage.run_for(0.5);
    stage.click(*ui().result->primary);
  };
  take_device();
  const int deck = ui().own_deck->count;
  deal({"Standing Orders"});  // draws cards at once
  play(0, *ui().board);
  ASSERT_LT(battle().me().mana, 30);
  ASSERT_LT(ui().own_deck->count, deck);
  stage.click(*ui().lock_button);
  take_device();
  EXPECT_EQ(ui().rival_hud->mana_value->text(), "30/30");
  EXPECT_EQ(ui().rival_deck->count, deck);

  const EssenceRow& essence = *ui().you_hud->essence_row;
  at(battle().state()->players[1].essence, EssenceKind::red) = 2;
  deal({"Field Medic", "Field Medic"});
  EXPECT_EQ(essence.count_of(EssenceKind::red), 2);
  play(0, *battle().views_of(true)[0]);
  screen().open_own_pile();
  battle().flow().time_left = 0.01;
  Fx::force_tweens = 1;  // the order takes a moment to turn over
  stage.frame(0.02);
  ASSERT_TRUE(battle().busy());
  EXPECT_EQ(essence.count_of(EssenceKind::red), 0);
  EXPECT_TRUE(ui().hand_box->card_views().front()->def->empty());
  EXPECT_GT(ui().rival_fan->held_count(), 0) << "now the other player's cards are seen to be drawn";
  stage.run_for(0.5);
  EXPECT_FALSE(ui().pile_modal->is_open());
}

TEST_F(FlowTest, TwoOnOneDeviceLookBackAtATurnUnlessTheySkip) {
  MatchConfig::quick_start = true;
  struct Case {
    const char* name;
    bool empty, skips_turn, skips_look;
  };
  for (const auto& [name, empty, skips_turn, skips_look] :
       {Case{"seen", false, false, false}, Case{"empty", true, false, false}, Case{"skipped", false, true, false},
        Case{"skipped at its end", false, false, true}}) {
    open({.kind = NextMatch::Kind::hotseat});
    bool shown = false;
    screen().playback_ended.connect([&shown](int) { shown = true; });
    for (int seat = 0; seat < 2; ++seat) {
      stage.run_for(0.5);
      stage.click(*ui().result->primary);
      if (seat == 0) deal({"Field Medic"});
      if (seat == 0 && !empty) play(0, *battle().views_of(true)[0]);
      stage.click(*ui().lock_button);
    }
    for (int i = 0; i < 500 && !shown; ++i) {
      if (skips_turn) battle().playback().skip();
      stage.frame(0.05);
    }
    ASSERT_TRUE(shown) << name;
    if (skips_look) battle().playback().skip();
    stage.run_for(0.3);
    EXPECT_EQ(ui().result->is_open(), empty || skips_turn || skips_look) << name;
    stage.run_for(1);
    EXPECT_TRUE(ui().result->is_open()) << name;
  }
}

TEST_F(FlowTest, WhatAPlayerHoldsWhenTheTimeIsOverGoesToNobody) {
  MatchConfig::quick_start = true;
  open({.kind = NextMatch::Kind::hotseat});
  stage.run_for(0.5);
  stage.click(*ui().result->primary);
  deal({"Field Medic"});
  pick_up();
  stage.run_for(TurnFlow::TIME_LIMIT + 1, 1);
  ASSERT_EQ(battle().local, 1);
  battle().state()->players[1].mana = 10;
  stage.move_pointer(battle().views_of(true)[0]->global_rect().center());
  stage.release_pointer();
  EXPECT_TRUE(battle().me().orders.empty()) << "the other player's card was played";
}

TEST_F(FlowTest, NothingIsDraggedIntoATurnThatTheServerBegins) {
  open_played();
  pick_up();
  battle().session->lock_in(0);
  screen().start(battle().flow().show_turn());
  EXPECT_FALSE(stage.dragging());
}

TEST_F(FlowTest, NothingIsDraggedOverTheResultWhenTheRivalGivesUp) {
  open_played();
  pick_up();
  battle().session->forfeit(1);
  battle().game_over().show();
  EXPECT_FALSE(stage.dragging());
}

TEST(TurnPlaybackTest, StrikesFallIntoBeats) {
  struct Case {
    std::vector<std::pair<EventKind, int>> strikes;  // kind and attacker's slot
    std::vector<size_t> beats;
  };
  for (const Case& given :
       {Case{{{EventKind::hit, 0}, {EventKind::hit, 1}, {EventKind::hit, 0}, {EventKind::hit, 1}}, {2, 2}},
        Case{{{EventKind::death_hit, 4}, {EventKind::hit, 0}, {EventKind::base_hit, 0}, {EventKind::reflect, 3}},
             {2, 2}},
        Case{{}, {}}}) {
    Events events;
    for (const auto& [kind, slot] : given.strikes) events.push_back(Event(kind, "").from(0, slot));
    TurnPlayback::Beat strikes;
    for (const Event& event : events) strikes.push_back(&event);
    std::vector<size_t> sizes;
    for (const TurnPlayback::Beat& beat : TurnPlayback::strike_beats(strikes)) sizes.push_back(beat.size());
    EXPECT_EQ(sizes, given.beats);
  }
}

}  // namespace
}  // namespace qm
