// A fight of an expedition from its screen to the table and back.
#include "core/battle/battle_state.h"
#include "core/player/match_config.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"
#include "ui/battle/result_overlay.h"
#include "ui/game.h"
#include "ui/progress/card_stand.h"
#include "ui/progress/expedition_screen.h"
#include "ui/table_player.h"

namespace qm {
namespace {

class ExpeditionMatchTest : public GameTest {
 protected:
  ExpeditionMatchTest() { MatchConfig::quick_start = true; }
  // The camp as the saved run has it: nothing else is left of the last fight.
  ExpeditionScreen& arrive() {
    ScreenNav::go(ExpeditionScreen::SCENE);
    stage.run_for(0.3);
    return dynamic_cast<ExpeditionScreen&>(*ScreenNav::current());
  }
  Battle& begin_fight() {
    ScreenNav::current()->find_as<Button>("PlayFight")->press();
    stage.run_for(0.3);
    return dynamic_cast<BattleView&>(*ScreenNav::current()).battle();
  }
};

TEST_F(ExpeditionMatchTest, EveryCardIsPlayedFromTheStarterToTheEnd) {
  arrive().all<CardStand>().front()->ancestor<Button>()->press();
  for (ExpeditionRun run = arrive().run; !Expedition::is_over(run); run = arrive().run) {
    ASSERT_LT(run.wins + run.losses, Expedition::FIGHTS + Expedition::MAX_LOSSES);
    Battle& table = begin_fight();
    TablePlayer player;
    for (int i = 0; i < 20000 && !table.game_over().was_shown(); ++i) player.act(table), stage.frame(0.1);
    ASSERT_TRUE(table.game_over().was_shown());
    const bool won = table.state()->winner == table.local;
    ExpeditionScreen& camp = arrive();
    EXPECT_EQ(camp.run.wins, run.wins + won);
    EXPECT_EQ(camp.run.losses, run.losses + !won);
    if (camp.run.phase == RunPhase::reward) camp.take_reward(camp.run.options.front());
    EXPECT_EQ(camp.run.deck.size(), run.deck.size() + (won && !Expedition::is_over(camp.run)));
  }
}

TEST_F(ExpeditionMatchTest, AWonFightBringsACardAndALostOneComesAgain) {
  Expedition::save(Expedition::new_run(3, Expedition::deck_ids()[0]));
  for (const bool won : {false, true}) {
    arrive();
    Battle& table = begin_fight();
    table.state()->winner = won ? 0 : BattleState::DRAW;
    table.game_over().show();
    stage.run_for(0.3);
    table.ui.result->primary->press();
    stage.run_for(0.3);
    auto* camp = dynamic_cast<ExpeditionScreen*>(ScreenNav::current());
    ASSERT_NE(camp, nullptr);
    EXPECT_EQ(camp->run.losses, 1) << "a draw is a loss";
    EXPECT_EQ(camp->run.phase, won ? RunPhase::reward : RunPhase::fight);
  }
}

}  // namespace
}  // namespace qm
