// A newcomer's first match, played by what the bubbles say.
#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "net/local_session.h"
#include "net/tutorial_match.h"
#include "ui/battle/game_over.h"
#include "ui/coach/coach_layer.h"
#include "ui/coach/coach_marks.h"
#include "ui/coach/tutorial_director.h"
#include "ui/extras/by_keys.h"

namespace qm {
namespace {

bool is_offered() { return TutorialDirector::should_offer(false, TutorialDirector::saved_state()); }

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
    if (wait == "mulligan_done") return;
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
  EXPECT_FALSE(is_offered());

  stage.run_for(1);
  ASSERT_TRUE(ui().result->is_open());
  by_pointer() ? stage.click(*ui().result->primary) : act(GameInput::CONFIRM);
  stage.run_for(1);
  EXPECT_EQ(battle().match.kind, NextMatch::Kind::computer) << "an ordinary match follows";
  EXPECT_FALSE(widget<TutorialDirector>());
}

INSTANTIATE_TEST_SUITE_P(By, TutorialMatchTest, testing::Values(Hand::pointer, Hand::keys, Hand::pad, Hand::late));

// Nothing that the coach shows needs a mouse, and his bubble takes no key from the match.
class CoachKeysTest : public CursorTest, public testing::WithParamInterface<bool> {
 protected:
  CoachKeysTest() {
    by_pad = GetParam();
    InputHub::force_source(InputHub::Source::pointer);
    TutorialMatch::prepare_local();
    ScreenNav::show(std::make_unique<BattleView>());
    stage.run_for(0.2);
    act(GameInput::DETAIL);  // from now on it is played without the mouse
  }
  TutorialDirector& director() { return *widget<TutorialDirector>(); }
  CoachLayer& layer() { return *director().layer; }
  std::string step() { return get_text(director().current(), "id"); }
};

TEST_P(CoachKeysTest, SkipIsAlwaysWithinReach) {
  act(GameInput::CONFIRM);
  ASSERT_EQ(step(), "mulligan");
  stage.run_for(0.1);
  EXPECT_TRUE(stage.focused() && stage.focused()->is_below(*ui().setup_screen));
  act(GameInput::UP);
  EXPECT_TRUE(layer().skip->has_focus());
  act(GameInput::DOWN);
  EXPECT_TRUE(stage.focused()->is_below(*ui().setup_screen));
  ASSERT_NO_FATAL_FAILURE(keep_hand());
  ASSERT_EQ(step(), "program");
  stage.run_for(0.1);
  EXPECT_FALSE(stage.focused()) << "the keys are the cursor's";

  ASSERT_NO_FATAL_FAILURE(go(Zone::HUD, BattleCursor::LOCK_STOP + 1));
  EXPECT_TRUE(layer().skip->has_focus());
  act(GameInput::LEFT);
  EXPECT_FALSE(stage.focused());
  act(GameInput::RIGHT);
  act(GameInput::NEXT_ZONE);
  EXPECT_FALSE(stage.focused());
  act(GameInput::PREV_ZONE);
  stage.run_for(0.5);
  act(GameInput::CONFIRM);
  EXPECT_FALSE(director().is_running());
  EXPECT_FALSE(battle().busy()) << "and nothing else was pressed";
  EXPECT_EQ(TutorialDirector::saved_state(), "skipped");
  EXPECT_FALSE(is_offered());
}

TEST_P(CoachKeysTest, WhileHeWaitsTheArrowsMoveNothingBelow) {
  const auto confirms = [] {
    for (const auto& [action, label] : InputHub::hints())
      if (action == GameInput::CONFIRM) return label;
    return std::string();
  };
  act(GameInput::CONFIRM);
  ASSERT_NO_FATAL_FAILURE(keep_hand());
  EXPECT_EQ(layer().text->text(), tr("tutorial.program.keys"));
  deal({"Shield Recruit", "Shield Recruit", "Shield Recruit"});
  ASSERT_NO_FATAL_FAILURE(play_card(0));
  ASSERT_EQ(step(), "mana");
  EXPECT_EQ(confirms(), layer().next->text());
  const std::pair before(nav().zone, nav().index);
  act(GameInput::LEFT);
  EXPECT_EQ(confirms(), layer().skip->text());
  EXPECT_EQ(std::pair(nav().zone, nav().index), before);
}

TEST_P(CoachKeysTest, HeDoesNotSpeakOfAHandThatIsSettled) {
  EXPECT_TRUE(layer().next->has_focus());
  ASSERT_NO_FATAL_FAILURE(keep_hand());
  stage.run_for(0.1);
  act(GameInput::CONFIRM);
  EXPECT_EQ(step(), "program");
}

INSTANTIATE_TEST_SUITE_P(By, CoachKeysTest, testing::Bool());

class FirstDealTest : public Around {
 protected:
  void read_all() {
    constexpr double READS = 0.5;
    for (const CoachLayer* layer = widget<TutorialDirector>()->layer; layer->next->visible(); stage.run_for(READS))
      stage.click(*layer->next);
  }
};

TEST_F(FirstDealTest, DialogsAreReadWithoutTheBubble) {
  TutorialMatch::prepare_local();
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(0.2);
  const CoachLayer& layer = *widget<TutorialDirector>()->layer;
  EXPECT_TRUE(layer.skip->shown()) << "he speaks of the opening hand";
  extras().settings->open();
  stage.run_for(0.1);
  EXPECT_FALSE(layer.skip->shown());
  press(Key::escape);
  stage.run_for(0.1);
  EXPECT_TRUE(layer.skip->shown());
}

TEST_F(FirstDealTest, HeIsSilentUntilTheObjectivesHaveBeenShown) {
  Fx::force_tweens = 1;
  TutorialMatch::prepare_local();
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(6);  // both players have met
  read_all();
  stage.click(*ui().setup_screen->button);
  const CoachLayer& layer = *widget<TutorialDirector>()->layer;
  EXPECT_FALSE(layer.skip->shown()) << "not even for a frame";
  stage.run_for(0.5);
  EXPECT_TRUE(extras().intro->is_open());
  stage.run_for(10);
  EXPECT_FALSE(extras().intro->is_open());
  EXPECT_TRUE(layer.skip->shown());
}

TEST_F(FirstDealTest, InATallWindowTheBubbleLeavesTheBoardFree) {
  stage.set_pixels({1080, 1920});
  TutorialMatch::prepare_local();
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(0.2);
  TutorialDirector& director = *widget<TutorialDirector>();
  const auto expect_free = [&](bool playing) {
    stage.run_for(0.05);
    ASSERT_EQ(battle().busy(), playing);
    const Rect bubble = director.layer->bubble->global_rect();
    EXPECT_FALSE(bubble.overlaps(ui().board->global_rect()));
    EXPECT_FALSE(bubble.overlaps(ui().lock_button->global_rect()));
    EXPECT_EQ(bubble.overlaps(ui().hand_zone->global_rect()), playing) << "the hand is needed only to plan";
    EXPECT_EQ(ui().hand_box->tint.a, playing ? 0 : 1) << "no card looks out from behind the bubble";
  };
  stage.click(*director.layer->next);
  keep_hands();
  expect_free(false);
  play_something();
  read_all();
  stage.click(*ui().lock_button);
  expect_free(true);
}

TEST_F(FirstDealTest, NoHalfNameOfAnObjectiveLooksOutFromBehindTheBubble) {
  stage.set_pixels({1080, 1920});
  TutorialMatch::prepare_local();
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(0.2);
  CoachLayer& layer = *widget<TutorialDirector>()->layer;
  layer.text->override_font_size("font_size", 26);  // as on a touch device
  stage.click(*layer.next);
  keep_hands();
  stage.run_for(0.05);
  EXPECT_EQ(battle().extras().objectives->panel()->tint.a, 0);
  stage.click(*layer.skip);
  stage.run_for(0.05);
  EXPECT_EQ(battle().extras().objectives->panel()->tint.a, 1);
}

TEST_F(FirstDealTest, OnAPhoneHeldAcrossTheBubbleLeavesTheHandAndItsSubjectFree) {
  const auto read = [this] {
    for (const CoachLayer& layer = *widget<TutorialDirector>()->layer;; stage.click(*layer.next)) {
      stage.run_for(0.8);
      const Rect bubble = layer.bubble->global_rect();
      EXPECT_FALSE(bubble.overlaps(ui().hand_zone->global_rect())) << layer.text->text();
      EXPECT_FALSE(layer.frame->visible() && bubble.overlaps(layer.frame->global_rect())) << layer.text->text();
      if (!layer.next->shown()) return;
    }
  };
  for (const Vec2 pixels : {Vec2(2400, 1080), Vec2(1920, 1080), Vec2(1440, 1080)}) {
    SCOPED_TRACE(number_text(pixels.x) + " x " + number_text(pixels.y));
    hold_phone(pixels);
    TutorialMatch::prepare_local();
    ScreenNav::show(std::make_unique<BattleView>());
    stage.run_for(0.2);
    const TutorialDirector& director = *widget<TutorialDirector>();
    stage.click(*director.layer->next);
    keep_hands();
    ui().hand_box->focus();
    ui().hand_box->set_hovered(0);
    stage.run_for(0.3);
    EXPECT_EQ(director.layer->bubble->tint.a, 0) << "the card that is read lies there";
    ui().hand_box->unfocus();
    int turns_explained = 0;
    for (int turn = 0; turn < 5 && director.is_running(); ++turn) {
      read();
      play_something();
      read();
      stage.click(*ui().lock_button);
      stage.run_for(0.1);
      const Control& bubble = *director.layer->bubble;
      if (battle().busy() && bubble.shown()) {
        ++turns_explained;
        EXPECT_FALSE(bubble.global_rect().overlaps(ui().board->global_rect())) << "the turn plays there";
        EXPECT_FALSE(bubble.global_rect().overlaps(ui().hand_box->resting_rect()));
      }
      wait();
    }
    EXPECT_GE(turns_explained, 3);
    EXPECT_FALSE(director.is_running());
  }
}

TEST_F(FirstDealTest, TheHandStaysWhereItIsWhileCardsAreMarked) {
  stage.set_pixels({1080, 1920});
  TutorialMatch::prepare_local();
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(0.2);
  SetupScreen& hand = *ui().setup_screen;
  const Rect button = hand.button->global_rect(), neighbour = hand.cards()[1]->global_rect();
  stage.click(*widget<TutorialDirector>()->layer->next);
  stage.run_for(1);
  for (const bool marked : {true, false}) {
    stage.click(*hand.cards().front());
    stage.run_for(0.1);
    EXPECT_EQ(hand.cards().front()->find(SetupScreen::MARK_NAME) != nullptr, marked);
    EXPECT_EQ(hand.button->global_rect(), button);
    EXPECT_EQ(hand.cards()[1]->global_rect(), neighbour);
  }
}

TEST_F(FirstDealTest, NobodyLocksInBeforeTheFirstCard) {
  TutorialMatch::prepare_local();
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(0.2);
  TutorialDirector& director = *widget<TutorialDirector>();
  const auto step = [&] { return get_text(director.current(), "id"); };
  stage.click(*director.layer->next);
  keep_hands();
  stage.run_for(1);
  stage.click(*ui().lock_button);
  EXPECT_FALSE(battle().busy());
  EXPECT_EQ(ui().toast->text(), tr("battle.first_card"));

  deal({});
  stage.click(*ui().lock_button);
  EXPECT_TRUE(battle().busy()) << "nothing can be played";
  stage.run_for(0.1);
  EXPECT_FALSE(director.layer->skip->shown()) << "he asks for no card now";
  wait();
  stage.run_for(0.1);
  EXPECT_TRUE(director.layer->skip->shown());
  EXPECT_EQ(step(), "program");

  deal({"Shield Recruit", "Shield Recruit"});
  EXPECT_EQ(battle().session->program_order(0, 0, 0, 0), "");
  stage.click(*ui().lock_button);
  EXPECT_TRUE(battle().busy()) << "a card was placed before the page was opened anew";
  wait();

  deal({"Shield Recruit"});
  play_something();
  EXPECT_EQ(step(), "mana");
  stage.click(*ui().lock_button);
  read_all();
  EXPECT_EQ(step(), "reveal") << "he does not ask for what is done";
}

TEST_F(FirstDealTest, ItFitsWhatTheCoachSays) {
  MatchConfig::save_objectives(false);
  TutorialMatch::prepare_local();
  EXPECT_FALSE(MatchConfig::saved_objectives()) << "the player's own choice";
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
  ScreenNav::add_screen(ScreenNav::MAIN_MENU, [] { return std::make_unique<Screen>(); });
  const auto lose = [this] {
    stage.click(*widget<TutorialDirector>()->layer->next);
    keep_hands();
    battle().game_over().confirm_leave(true);
    stage.click(*ui().result->primary);
    stage.run_for(1);
    EXPECT_EQ(ui().result->primary->text(), tr("tutorial.try_again"));
    EXPECT_EQ(TutorialDirector::saved_state(), "");
  };
  TutorialMatch::prepare_local();
  ScreenNav::show(std::make_unique<BattleView>());
  stage.run_for(0.2);
  const Cards hand = battle().me().hand;
  const BattleView* first = &screen();
  lose();
  stage.click(*ui().result->primary);
  stage.run_for(1);
  ASSERT_NE(&screen(), first);
  EXPECT_EQ(battle().me().hand, hand);
  EXPECT_TRUE(widget<TutorialDirector>()->is_running());
  lose();
  stage.click(*ui().result->secondary);
  stage.run_for(1);
  EXPECT_FALSE(dynamic_cast<BattleView*>(ScreenNav::current()));
}

}  // namespace
}  // namespace qm
