#include "ui/extras/match_intro.h"

#include "ui/extras/around.h"

namespace qm {
namespace {

class IntroTest : public Around {
 protected:
  explicit IntroTest(bool motion = true) : Around(motion) {}
  MatchIntro& meet() {
    open();
    return *widget<MatchIntro>();
  }
  // Seconds until nothing of it is left; -1 when it stays
  double life(double most = 4) {
    for (double time = 0; time < most; time += STEP, stage.frame(STEP))
      if (!widget<MatchIntro>()) return time;
    return -1;
  }
  static constexpr double STEP = 0.05;
};

TEST_F(IntroTest, ItLiesOverTheOpeningHandAndEndsByItself) {
  meet();
  EXPECT_TRUE(screen().is_modal_open());
  EXPECT_TRUE(ui().setup_screen->visible()) << "the match waits for nobody";
  int ended = 0;
  extras().intro->finished.connect([&] { ++ended; });
  EXPECT_NEAR(life(), MatchIntro::MIN_SECONDS + MatchIntro::FADE_TIME - 0.1, 3 * STEP);
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(extras().intro->is_open());
}

TEST_F(IntroTest, APressEndsItOnceItCouldBeSeen) {
  MatchIntro& intro = meet();
  const bool hand = ui().setup_screen->visible();
  stage.click(Vec2(900, 500));
  EXPECT_FALSE(intro.is_finished) << "too early";
  EXPECT_EQ(ui().setup_screen->visible(), hand) << "what lies below never hears of the press";
  stage.run_for(MatchIntro::SKIP_AFTER);
  press(Key::space);
  EXPECT_TRUE(intro.is_finished);
  EXPECT_FALSE(intro.skip());
}

TEST_F(IntroTest, PressesThatSkipItMarkNoCardOfTheHandBelow) {
  const auto unmarked = [this] { return ui().setup_screen->button->text() == tr("setup.keep_hand"); };
  meet();
  for (int again = 0; again < 3; ++again) {
    press(Key::enter);
    EXPECT_TRUE(unmarked()) << "too early to skip it";
  }
  for (const bool key : {true, false}) {
    meet();
    stage.run_for(MatchIntro::SKIP_AFTER + 0.1);
    for (int again = 0; again < 5; ++again) {
      key ? press(Key::enter) : stage.click(ui().setup_screen->cards()[1]->global_rect().center());
      stage.run_for(0.15);
    }
    EXPECT_FALSE(extras().intro->is_open());
    EXPECT_TRUE(unmarked()) << "quick presses, by key: " << key;
  }
}

TEST_F(IntroTest, ItWaitsForAMatchThatIsNotReady) {
  MatchIntro& intro = meet();
  intro.set_match_ready(false);
  stage.run_for(3);
  EXPECT_FALSE(intro.is_finished);
  intro.set_match_ready(true);
  stage.frame();
  EXPECT_TRUE(intro.is_finished);
}

TEST_F(IntroTest, WithReducedEffectsItStandsStillForASecond) {
  Fx::set_reduced(true);
  MatchIntro& intro = meet();
  EXPECT_EQ(intro.find("OwnHalf")->as_control()->display().pixels, Vec2());
  EXPECT_NEAR(life(), MatchIntro::STATIC_MIN_SECONDS - 0.1, 3 * STEP);
  Fx::set_reduced(false);
}

TEST(MatchIntroHalves, TheyMeetOnTheDivideAndBeginOutsideTheWindow) {
  for (const Vec2 window : {Vec2(1920, 1080), Vec2(1080, 1920)}) {
    const auto met = MatchIntro::halves(window), apart = MatchIntro::halves(window, 0);
    const bool wide = window.x > window.y;
    EXPECT_EQ(met[0][wide ? 1 : 3], met[1][0]);
    EXPECT_EQ(met[0][2], met[1][wide ? 3 : 1]);
    for (const Vec2 point : apart[0]) EXPECT_LE(wide ? point.x : point.y, 0.01f);
    for (const Vec2 point : apart[1]) EXPECT_GE(wide ? point.x - window.x : point.y - window.y, -0.01f);
  }
}

}  // namespace
}  // namespace qm
