// A fight of an expedition from its screen to the table and back.
#include "core/battle/battle_state.h"
#include "core/player/match_config.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"
#include "ui/battle/result_overlay.h"
#include "ui/progress/expedition_screen.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class ExpeditionMatchTest : public PlayTest {};

TEST_F(ExpeditionMatchTest, AWonFightBringsACardAndALostOneComesAgain) {
  MatchConfig::quick_start = true;
  ScreenNav::add_screen<BattleView>();
  ScreenNav::add_screen<ExpeditionScreen>();
  Expedition::save(Expedition::new_run(3, Expedition::deck_ids()[0]));
  for (const bool won : {false, true}) {
    ScreenNav::go(ExpeditionScreen::SCENE);
    stage.run_for(0.3);
    ScreenNav::current()->find_as<Button>("PlayFight")->press();
    stage.run_for(0.3);
    auto* table = dynamic_cast<BattleView*>(ScreenNav::current());
    ASSERT_NE(table, nullptr);
    table->battle().state()->winner = won ? 0 : BattleState::DRAW;
    table->battle().game_over().show();
    stage.run_for(0.3);
    table->battle().ui.result->primary->press();
    stage.run_for(0.3);
    auto* camp = dynamic_cast<ExpeditionScreen*>(ScreenNav::current());
    ASSERT_NE(camp, nullptr);
    EXPECT_EQ(camp->run.losses, 1) << "a draw is a loss";
    EXPECT_EQ(camp->run.phase, won ? RunPhase::reward : RunPhase::fight);
  }
}

}  // namespace
}  // namespace qm
