#include "scene/tween.h"

#include "scene/stage.h"
#include "support/fixture.h"

namespace qm {
namespace {

class TweenTest : public Fixture {
 protected:
  Stage stage{{.display = false}};
  Control& card = stage.root().add<Control>();
  std::string said;
};

TEST_F(TweenTest, EveryCurveStartsAndEnds) {
  for (int i = 0; i <= static_cast<int>(Curve::elastic_in_out); ++i) {
    const Curve curve = Curve(i);
    EXPECT_EQ(ease(curve, 0), 0);
    EXPECT_EQ(ease(curve, 1), 1);
    EXPECT_NEAR(ease(curve, 0.001f), 0, 0.01f) << i;
    EXPECT_NEAR(ease(curve, 0.999f), 1, 0.01f) << i;
  }
  struct Case {
    const char* name;
    float quarter;  // value after a quarter of the time
  };
  for (const Case& it : {Case{"linear", 0.25f},
                         {"quad_in", 0.0625f},
                         {"quad_out", 0.4375f},
                         {"quad", 0.125f},
                         {"out_quad", 0.4375f},
                         {"sine_in", 0.07612f},
                         {"cubic_out", 0.578125f},
                         {"expo_in", 0.005524f},
                         {"back_in", -0.064137f},
                         {"back_out", 0.817410f},
                         {"bounce_out", 0.472656f},
                         {"unknown", 0.25f}})
    EXPECT_NEAR(ease(curve_named(it.name), 0.25f), it.quarter, 0.0001f) << it.name;
}

TEST_F(TweenTest, StepsFollowEachOtherOrRunTogether) {
  const TweenRef run = make_tween(card);
  run->to(0.2, alpha_of(card), 0.0f).with().to(0.4, part_of(shift_of(card), &Vec2::y), -40.0f).delay(0.1);
  run->call([&] { said += "up "; }).wait(0.1).each(0.2, 10, 20, [&](float value) { card.set_rotation(value); });
  run->on_finished.connect([&] { said += "done "; });
  stage.run_for(0.1);
  EXPECT_NEAR(card.tint.a, 0.5f, 0.001f);
  EXPECT_EQ(card.display().pixels, Vec2());
  stage.run_for(0.2);
  EXPECT_NEAR(card.display().pixels.y, -20, 0.01f);
  EXPECT_EQ(said, "");
  stage.run_for(0.25);
  EXPECT_EQ(card.display().pixels.y, -40);
  EXPECT_EQ(said, "up ");
  stage.run_for(0.15);
  EXPECT_NEAR(card.rotation(), 15, 0.1f);
  EXPECT_TRUE(run->running());
  stage.run_for(0.15);
  EXPECT_EQ(card.rotation(), 20);
  EXPECT_EQ(said, "up done ");
  EXPECT_FALSE(run->running());
}

TEST_F(TweenTest, LongFramesLoseNoTime) {
  tween(card).to(0.1, alpha_of(card), 0.0f).call([&] { said += "a "; }).to(0.1, alpha_of(card), 1.0f).loops(3);
  stage.frame(0.45);
  EXPECT_EQ(said, "a a ");
  EXPECT_NEAR(card.tint.a, 0.5f, 0.001f);
}

TEST_F(TweenTest, TheLastWriterWins) {
  tween(card).to(1, alpha_of(card), 0.0f);
  tween(card).from_to(1, alpha_of(card), 1.0f, 0.8f);
  stage.run_for(0.5);
  EXPECT_NEAR(card.tint.a, 0.9f, 0.001f);
}

TEST_F(TweenTest, StoppedFinishedSpedUp) {
  const TweenRef stopped = make_tween(card), endless = make_tween(card), finished = make_tween(card);
  stopped->to(1, alpha_of(card), 0.0f);
  endless->to(0.1, turn_of(card), 1.0f).to(0.1, turn_of(card), 0.0f).loops();
  finished->to(1, zoom_of(card), {2, 2}).call([&] { said += "end "; });
  finished->speed(0.5f);
  stage.run_for(0.5);
  stopped->stop();
  EXPECT_NEAR(card.display().scale.x, 1.25f, 0.001f);
  finished->finish();
  EXPECT_EQ(card.display().scale.x, 2);
  EXPECT_EQ(said, "end ");
  stage.run_for(0.55);
  EXPECT_NEAR(card.tint.a, 0.5f, 0.001f) << "it stays where it was stopped";
  EXPECT_NEAR(card.display().rotation, 0.5f, 0.001f);
  EXPECT_TRUE(endless->running());
}

Task<> wait_for(TweenRef run, std::string& said, std::string word) {
  co_await run->done;
  said += word + " ";
}

TEST_F(TweenTest, BoundToItsNode) {
  auto& chip = stage.root().add<Control>();
  const TweenRef run = make_tween(chip), other = make_tween(card);
  run->each(1, [&](float) { said += "x"; });
  other->to(0.5, position_of(chip), {10, 10});  // moves a control that will be deleted
  card.start(wait_for(run, said, "over"));
  card.start(wait_for(other, said, "other"));
  stage.frame();
  chip.free_later();
  stage.run_for(0.6);
  EXPECT_EQ(said, "xover other ") << "who waits goes on although the node is gone";
}

TEST_F(TweenTest, PauseAndFreeze) {
  auto& agent = stage.root().add<Control>();
  agent.run_while_paused(true);
  for (Control* control : {&card, &agent}) tween(*control).to(1, alpha_of(*control), 0.0f);
  tween(card).to(1, turn_of(card), 1.0f).while_paused();
  stage.set_paused(true);
  stage.run_for(0.5);
  EXPECT_EQ(card.tint.a, 1);
  EXPECT_NEAR(agent.tint.a, 0.5f, 0.001f);
  EXPECT_NEAR(card.display().rotation, 0.5f, 0.001f);
  stage.set_paused(false);
  card.freeze(true);
  stage.run_for(0.5);
  EXPECT_EQ(card.tint.a, 1);
}

}  // namespace
}  // namespace qm
