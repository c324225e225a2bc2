#include "ui/battle/game_over.h"

#include "ui/battle/battle_log.h"
#include "ui/battle/table.h"
#include "ui/hud/pile_modal.h"
#include "ui/toolkit/music_agent.h"

namespace qm {
namespace {

class GameOverTest : public Table {
 protected:
  GameOverTest() {
    open();
    keep_hands();
  }
  ResultOverlay& overlay() { return *ui().result; }
};

TEST_F(GameOverTest, LeavingIsAskedAndCanBeTakenBack) {
  battle().flow().watch();
  battle().game_over().confirm_leave(true);
  EXPECT_FALSE(overlay().is_open()) << "no forfeit while a turn is played back";
  battle().flow().plan();
  press(Key::shift);  // focus shows to those who play with keys
  for (const bool forfeit : {true, false}) {
    battle().game_over().confirm_leave(forfeit);
    EXPECT_EQ(overlay().title->text(), tr(forfeit ? "battle.forfeit_match" : "battle.leave_match"));
    stage.settle();
    EXPECT_TRUE(overlay().secondary->has_focus()) << "two quick presses don't lose a match";
    press(Key::escape);
    EXPECT_FALSE(overlay().is_open());
  }
}

class MovingTable : public Table {
 protected:
  MovingTable() : Table(true) {}
};

TEST_F(MovingTable, AResultIsSeenBeforeItIsLeft) {
  MatchConfig::quick_start = true;
  open();
  press(Key::shift);
  screen().open_own_pile();
  battle().state()->winner = 0;
  battle().game_over().show();
  stage.frame(0.1);
  ASSERT_TRUE(ui().result->primary->has_focus());
  const Ref<BattleView> match(screen());
  press(Key::space);  // it was meant for the turn
  stage.run_for(1);
  ASSERT_TRUE(match && ui().result->is_open());
  EXPECT_FALSE(ui().pile_modal->is_open()) << "what was being read would lie over it";
  press(Key::space);
  stage.run_for(1);
  EXPECT_FALSE(match) << "a rematch";
}

TEST_F(GameOverTest, TheResultIsToldAsTheLocalPlayerSeesIt) {
  struct Case {
    bool vs_ai;
    int winner;
    std::string title;
  };
  for (const Case& given :
       {Case{true, 0, tr("battle.you_win")}, Case{true, 1, tr("battle.ai_wins")},
        Case{true, BattleState::DRAW, tr("battle.draw")}, Case{false, BattleState::DRAW, tr("battle.draw")}}) {
    battle().vs_ai = given.vs_ai;
    battle().state()->winner = given.winner;
    battle().game_over().show();
    EXPECT_EQ(overlay().title->text(), given.title);
  }
  battle().vs_ai = false;
  battle().state()->winner = 1;
  battle().game_over().show();
  EXPECT_EQ(overlay().title->text(), tr("battle.s_wins", battle().side_name(1)));
  EXPECT_TRUE(battle().game_over().was_shown());
}

class RunTest : public Table {};

struct Camp : Control {
  static constexpr std::string_view SCENE = "scenes/camp";
};

TEST_F(RunTest, ARunHearsOfItsEndAndIsReturnedTo) {
  ScreenNav::add_screen<Camp>();
  MatchConfig::quick_start = true;
  MatchConfig::save_board("line7");
  std::vector<std::tuple<bool, int, int>> heard;
  const MusicAgent& music = *stage.root().child_as<MusicAgent>("MusicAgent");
  open({.kind = NextMatch::Kind::daily,
        .session = PlayedMatch{}.play(),
        .return_scene = std::string(Camp::SCENE),
        .return_label = "To the camp",
        .on_finished = [&](bool won, int turns, int lives_lost) { heard.emplace_back(won, turns, lives_lost); }});
  EXPECT_EQ(battle().layout->id, "classic") << "the board of the match, not the player's choice";
  EXPECT_EQ(battle().setup().mode(), "daily");
  battle().state()->winner = 0;
  battle().game_over().show();
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0], std::tuple(true, battle().state()->turn, battle().me().lives_taken()));
  EXPECT_EQ(ui().result->primary->text(), "To the camp");
  EXPECT_EQ(music.current(), "battle");
  stage.click(*ui().result->primary);
  stage.run_for(0.5);
  EXPECT_TRUE(dynamic_cast<Camp*>(ScreenNav::current()));
  EXPECT_EQ(music.current(), "menu");
}

TEST_F(RunTest, WhoWantsToLeaveDuringTheLastTurnStillGetsItsResult) {
  MatchConfig::quick_start = true;
  int heard = 0;
  open({.kind = NextMatch::Kind::daily, .session = PlayedMatch{}.play(), .on_finished = [&](bool won, int, int) {
          heard += won;
        }});
  stage.click(*ui().lock_button);
  battle().state()->winner = 0;
  press(Key::escape);
  wait();
  stage.run_for(1);
  EXPECT_EQ(heard, 1);
  EXPECT_TRUE(ui().result->is_open());
}

TEST_F(GameOverTest, EveryEventIsFiledUnderItsTurn) {
  BattleLog& log = battle().log();
  log.entries.clear();
  Event hit(EventKind::hit, "A hit", 1, 2);
  hit.turn = 4;
  log.log_all({hit, Event(EventKind::objective_progress, "hidden"), Event(EventKind::heal, "Later").with("amount", 3)});
  ASSERT_EQ(log.entries.size(), 2u);
  EXPECT_EQ(std::pair(log.entries[0].turn, log.entries[0].player), std::pair(4, 1));
  EXPECT_EQ(log.entries[1].turn, 4);
  EXPECT_EQ(log.entries[1].amount, 3);
  EXPECT_FALSE(log.entries[1].to_player);

  I18n::use_language("es");
  EXPECT_EQ(BattleLog::localized(Event(EventKind::charge, "Idol: Charge 2").with("counter", "charge")).text,
            "Idol: Carga 2");

  battle().state()->turn = 4;
  battle().flow().watch();
  EXPECT_EQ(log.last_turn(), 3) << "the history tells nothing that is still to be seen";
  log.record_board(4);
  battle().flow().plan();
  EXPECT_EQ(log.last_turn(), -1);
  EXPECT_EQ(log.boards.at(4).units[0].size(), battle().me().field.size());
}

}  // namespace
}  // namespace qm
