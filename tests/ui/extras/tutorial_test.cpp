// A newcomer's first match, played by what the bubbles say.
#include "core/player/progression_data.h"
#include "net/local_session.h"
#include "net/tutorial_match.h"
#include "ui/coach/coach_layer.h"
#include "ui/coach/tutorial_director.h"
#include "ui/extras/by_keys.h"

namespace qm {
namespace {

enum class Hand { pointer, keys, pad, late };  // late: every answer waits, and every button is pressed before its time

class TutorialMatchTest : public CursorTest, public testing::WithParamInterface<Hand> {
 protected:
  TutorialMatchTest() { by_pad = GetParam() == Hand::pad; }
  bool by_pointer() const { return GetParam() == Hand::pointer || GetParam() == Hand::late; }
  TutorialDirector& director() { return *widget<TutorialDirector>(); }
  std::string wait_for() { return get_text(director().current(), "wait_for"); }

  void begin() {
    TutorialMatch::prepare_local();
    ScreenNav::show(std::make_unique<BattleView>());
    stage.run_for(0.2);
  }
  void read_on() {
    if (by_pointer()) return stage.click(*director().layer->next);
    ASSERT_TRUE(director().layer->next->has_focus()) << director().current();
    act(GameInput::CONFIRM);
  }
  void settle_hand() { by_pointer() ? keep_hands() : keep_hand(); }
  void place_one() {
    if (by_pointer()) {
      play_something();
      return;
    }
    for (int card = 0; card < static_cast<int>(battle().me().hand.size()); ++card)
      if (battle().hand().can_play(card)) return play_card(card);
  }
  void lock() {
    if (!by_pointer()) return end_turn();
    stage.click(*ui().lock_button);
    if (GetParam() == Hand::late) stage.click(ui().lock_button->global_rect().center());
    wait();
  }
  void do_as_told() {
    const std::string wait = wait_for();
    if (GetParam() == Hand::late) stage.run_for(3);
    if (wait == "next") return read_on();
    if (ui().setup_screen->visible()) settle_hand();
    if (wait == "order_programmed") return place_one();
    for (int i = 0; i < 10; ++i) place_one();
    lock();
  }
};

TEST_P(TutorialMatchTest, LeadsToTheWin) {
  begin();
  if (GetParam() == Hand::late) stage.click(ui().lock_button->global_rect().center());  // behind the first bubble
  for (int step = 0; director().is_running() && !battle().is_over(); ++step) {
    ASSERT_LT(step, 40) << "it stands still at " << director().current();
    ASSERT_NO_FATAL_FAILURE(do_as_told());
    stage.run_for(0.1);
  }
  EXPECT_LE(battle().state()->turn, 4) << "all is told";
  for (int turn = 0; turn < 30 && !battle().is_over(); ++turn) {
    for (int i = 0; i < 10; ++i) place_one();
    ASSERT_NO_FATAL_FAILURE(lock());
  }
  ASSERT_TRUE(battle().is_over());
  EXPECT_EQ(battle().state()->winner, 0);
  EXPECT_EQ(TutorialDirector::saved_state(), "done");
}

INSTANTIATE_TEST_SUITE_P(By, TutorialMatchTest, testing::Values(Hand::pointer, Hand::keys, Hand::pad, Hand::late));

class FirstDealTest : public Around {};

TEST_F(FirstDealTest, ItFitsWhatTheCoachSays) {
  MatchConfig::objectives = false;
  TutorialMatch::prepare_local();
  EXPECT_FALSE(MatchConfig::objectives) << "the player's own choice";
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(0.2);
  const PlayerState& me = battle().me();
  EXPECT_FALSE(battle().state()->objectives.empty());
  EXPECT_TRUE(std::any_of(me.hand.begin(), me.hand.end(),
                          [&](CardRef card) { return card->is_unit() && card->cost <= me.mana; }));
  EXPECT_TRUE(std::any_of(me.hand.begin(), me.hand.end(), [](CardRef card) { return card->is_spell(); }));
}

TEST_F(FirstDealTest, ANoviceWinsIt) {
  const auto session = TutorialMatch::make_local_session(ProgressionData::tutorial_seed());
  BattleState& match = *session->state;
  AIPlayer newcomer = AIPlayer::for_level("novice", 1);
  while (!match.is_over()) {
    newcomer.take_turn(match, 0);
    session->ai.take_turn(match, 1);
    session->resolve_turn();
    if (!match.is_over()) session->start_turn();
  }
  EXPECT_EQ(match.winner, 0);
}

TEST_F(FirstDealTest, AfterALossItIsDealtAgain) {
  TutorialMatch::prepare_local();
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(0.2);
  const Cards hand = battle().me().hand;
  const BattleView* first = &screen();
  extras().tutorial->match_over(false);
  EXPECT_EQ(TutorialDirector::saved_state(), "");
  extras().tutorial->start_again();
  stage.run_for(1);
  EXPECT_NE(&screen(), first);
  EXPECT_EQ(battle().me().hand, hand);
  EXPECT_TRUE(widget<TutorialDirector>()->is_running());
}

}  // namespace
}  // namespace qm
