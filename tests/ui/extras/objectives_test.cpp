#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_playback.h"
#include "ui/cards/art_store.h"
#include "ui/cards/art_variant.h"
#include "ui/extras/around.h"
#include "ui/extras/objective_intro.h"
#include "ui/extras/objective_panel.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/reserve_shelf.h"
#include "ui/hud/setup_screen.h"

namespace qm {
namespace {

class ObjectivesTest : public Around {
 protected:
  explicit ObjectivesTest(bool motion = false) : Around(motion) {}
  ObjectivePanel& panel() { return *widget<ObjectivePanel>(); }
  void expect_as_in_match() {
    const std::vector<ObjectiveView> now = battle().state()->objective_view();
    ASSERT_EQ(panel().card_count(), static_cast<int>(now.size()));
    for (int i = 0; i < panel().card_count(); ++i) {
      EXPECT_EQ(panel().objective(i).record(), now[i].record());
      EXPECT_FLOAT_EQ(panel().bar(i, true), static_cast<float>(now[i].progress[battle().local]) / now[i].target);
      EXPECT_FLOAT_EQ(panel().bar(i, false), static_cast<float>(now[i].progress[1 - battle().local]) / now[i].target);
    }
  }
};
class MovingObjectivesTest : public ObjectivesTest {
 protected:
  MovingObjectivesTest() : ObjectivesTest(true) {}
};

TEST_F(ObjectivesTest, AfterEveryTurnThePanelStandsWhereTheMatchDoes) {
  open_played({.turn = 2, .with_orders = false});
  bool moved = false;
  for (int turn = 0; turn < 12 && !battle().is_over(); ++turn) {
    while (play_something()) {
    }
    stage.click(*ui().lock_button);
    wait();
    expect_as_in_match();
    for (int i = 0; i < panel().card_count(); ++i) moved = moved || panel().bar(i, true) > 0;
  }
  EXPECT_TRUE(moved);
}

TEST_F(ObjectivesTest, TheirPicturesAreFetchedWhileThePlayerLooksAtTheOpeningHand) {
  ArtVariant::nothing_packed = true;
  ArtStore::reset("art_cache", "http://127.0.0.1:9");
  open();
  stage.run_for(1);
  ASSERT_TRUE(ui().setup_screen->visible());
  ObjectivePanel goals;
  goals.set_objectives(battle().state()->objective_view(), 0);
  ASSERT_GT(goals.card_count(), 0);
  for (int i = 0; i < goals.card_count(); ++i)
    EXPECT_TRUE(ArtVariant::part_pending(goals.card_for(i), ArtVariant::PART_BACKGROUND));
  ArtStore::reset();
}

TEST_F(ObjectivesTest, WonAndCancelledGoalsSayWhoGotThePrize) {
  open_played();
  const std::string id = panel().objective(0).id;
  const auto says = [&] { return get_text(*panel().card_for(0)->raw, "rules_text"); };
  panel().resolve_objective(id, 1, "Spoils of War");
  EXPECT_NE(says().find(tr("objective.won_line", tr("objective.rival"), I18n::card_name("Spoils of War"))),
            std::string::npos);
  EXPECT_FLOAT_EQ(panel().card_roots()[0]->tint.a, 0.55f);
  panel().resolve_objective(id, -1, "");
  EXPECT_NE(says().find(tr("objective.cancelled_line")), std::string::npos);
  panel().resolve_objective("unheard of", 0, "");
}

TEST_F(ObjectivesTest, AWindowThatWasUprightShowsItsUpperRowAsBefore) {
  open_played();
  const Vec2 pixels = stage.pixels();
  const Rect before = ui().reserve->global_rect();
  battle().status().show_toast("No");
  for (const Vec2 window : {Vec2(700, 1000), pixels}) {
    stage.set_pixels(window);
    stage.run_for(0.2);
    EXPECT_EQ(ui().lock_button->value(), window == pixels ? "" : "No") << "words stand there or above it";
  }
  EXPECT_EQ(ui().reserve->global_rect(), before);
}

TEST_F(ObjectivesTest, OnAPhoneHeldAcrossTheyMakeWayForALongMessage) {
  I18n::set_language("es");  // its texts are the longer ones
  for (const Vec2 pixels : {Vec2(2400, 1080), Vec2(1920, 1080), Vec2(1440, 1080)}) {
    hold_phone(pixels);
    open_played({});
    stage.run_for(0.2);
    ASSERT_GT(ui().pending->card_count(), 0);
    const std::string longest = tr("battle.drag_order_hint") + " " + tr("battle.drag_order_cascade", 2);
    const std::string usual = tr("battle.drop_glowing_target");  // shown whenever a card is dragged
    for (const std::string& text : {longest, tr("battle.titan_needs_room"), usual, std::string()}) {
      SCOPED_TRACE(number_text(pixels.x) + " x " + number_text(pixels.y) + ": " + text);
      battle().status().show_toast(text);
      stage.settle();
      const Rect message = ui().toast->global_rect();
      EXPECT_FALSE(message.overlaps(ui().pending->stack_rect().grown(-1)));
      EXPECT_FALSE(message.overlaps(ui().toolbar->global_rect()));
      for (const Control* goal : panel().card_roots()) {
        EXPECT_FALSE(goal->shown() && message.overlaps(goal->global_rect()));
        EXPECT_TRUE(goal->shown() || (text != usual && !text.empty()));
      }
    }
  }
}

TEST_F(MovingObjectivesTest, ProgressCountsWhenItsChipLandsUnlessThePanelWasSetAnew) {
  open_played();
  std::vector<ObjectiveView> goals = {{.id = "hunter", .category = "combat", .target = 5}};
  panel().set_objectives(goals, 0);
  stage.settle();
  const auto fly = [&](int kills) { panel().fly_chip("hunter", 0, {900, 500}, 1, {kills, 0}); };
  fly(2);
  stage.run_for(ObjectivePanel::FLIGHT_TIME / 2);
  EXPECT_EQ(panel().bar(0, true), 0);
  const Node* chip = screen().find("ObjectiveChip");
  ASSERT_TRUE(chip);
  EXPECT_EQ(chip->as_control()->size(), ObjectivePanel::CHIP_SIZE);
  stage.run_for(ObjectivePanel::FLIGHT_TIME);
  EXPECT_FLOAT_EQ(panel().bar(0, true), 0.4f);
  EXPECT_FALSE(screen().find("ObjectiveChip"));
  fly(3);
  goals[0].progress = {4, 0};
  panel().set_objectives(goals, 0);
  stage.run_for(1);
  EXPECT_FLOAT_EQ(panel().bar(0, true), 0.8f);
}

TEST_F(MovingObjectivesTest, ThePressEndsTheReadingOnlyAndTheCardsLandOnTheirPlaces) {
  open_played({.turn = 1, .with_orders = false});
  stage.run_for(0.5);
  screen().start([this]() -> Task<> {
    Task<> show = extras().intro->play_objectives();
    co_await show;
  });
  stage.run_for(0.1);
  auto* intro = widget<ObjectiveIntro>();
  ASSERT_TRUE(intro);
  EXPECT_TRUE(screen().is_modal_open());
  press(Key::escape);
  EXPECT_FALSE(ui().result->is_open()) << "the match behind heard of the key";
  const std::vector<CardView*> cards = intro->all<CardView>();
  ASSERT_EQ(cards.size(), 3u);
  stage.run_for(ObjectiveIntro::POP_TIME);
  EXPECT_GT(cards[0]->scale().x, 1) << "it pops up whole";
  std::vector<Rect> last;
  for (int i = 0; i < 120 && extras().intro->is_open(); ++i) {
    last.clear();
    for (CardView* card : cards) last.push_back(card->global_rect());
    stage.frame();
  }
  ASSERT_FALSE(extras().intro->is_open());
  for (int i = 0; i < 3; ++i) {
    EXPECT_NEAR(last[i].position.x, panel().card_place(i).position.x, 2);
    EXPECT_NEAR(last[i].size.x, panel().card_place(i).size.x, 2);
  }
  EXPECT_EQ(panel().tint.a, 1);
  screen().start(extras().intro->play_objectives());
  EXPECT_FALSE(extras().intro->is_open()) << "once a match";
}

TEST_F(MovingObjectivesTest, TallWindowsShowThemWhole) {
  stage.set_pixels({1080, 1920});
  open_played({.turn = 1, .with_orders = false});
  stage.run_for(0.5);
  screen().start(extras().intro->play_objectives());
  stage.run_for(2 * ObjectiveIntro::POP_TIME);
  for (CardView* card : widget<ObjectiveIntro>()->all<CardView>()) {
    const Rect place = card->global_rect(), window{{}, stage.size()};
    EXPECT_EQ(place.clipped(window), place) << card->name;
  }
}

TEST_F(MovingObjectivesTest, TheReadingLastsAsLongWhereFramesAreFew) {
  open_played({.turn = 1, .with_orders = false});
  stage.run_for(0.5);
  screen().start(extras().intro->play_objectives());
  constexpr double FRAME = 0.1;
  double time = 0;
  do stage.frame(FRAME), time += FRAME;
  while (time < 20 && extras().intro->is_open());
  EXPECT_NEAR(time, ObjectiveIntro::POP_TIME + ObjectiveIntro::HOLD_TIME + ObjectiveIntro::FLY_TIME, 1);
}

}  // namespace
}  // namespace qm
