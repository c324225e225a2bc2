#include "ui/battle/feedback.h"

#include "ui/battle/event_effects.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/table.h"
#include "ui/effects/damage_number.h"
#include "ui/hud/player_hud.h"

namespace qm {
namespace {

class FeedbackTest : public Table {
 protected:
  FeedbackTest() : Table(true) {}
  int count(const char* name) {
    int found = 0;
    for (const auto& child : screen().children()) found += child->name == name;
    return found;
  }
};

TEST_F(FeedbackTest, APanelRestsWhereItWasAfterAnyNumberOfBlows) {
  open();
  PlayerHud& panel = *ui().rival_hud;
  for (int blow = 0; blow < 6; ++blow) {
    battle().feedback().hit(panel, {1, 0, 0});
    stage.run_for(0.05);
    EXPECT_LE(std::abs(panel.display().pixels.x), 8.1f);
  }
  stage.run_for(1);
  EXPECT_EQ(panel.display().pixels, Vec2());
  EXPECT_EQ(panel.tint, Color(1, 1, 1));
}

TEST_F(FeedbackTest, NightDarkensTheBoardAlthoughDayWasStillBreaking) {
  open_played({.turn = 2, .with_orders = false});
  battle().state()->moon_start = 1;
  battle().status().refresh_moon();
  battle().state()->turn = 3;
  battle().status().refresh_moon();
  stage.run_for(2);
  EXPECT_GT(ui().moon_tint->tint.a, 0);
}

TEST_F(FeedbackTest, OnlyTheLastShakeRuns) {
  open();
  Feedback& feedback = battle().feedback();
  feedback.shake_board(14, {1, 0});
  feedback.shake_board(4, {1, 0});
  float most = 0;
  for (int i = 0; i < 60; ++i) {
    stage.frame(1 / 120.0);
    most = std::max(most, screen().display().pixels.length());
  }
  EXPECT_GT(most, 2);
  EXPECT_LT(most, 4.5f);
  EXPECT_EQ(screen().display().pixels, Vec2());
}

TEST_F(FeedbackTest, AUnitThatComesBackSaysSo) {
  open();
  battle().effects().play_effect(Event(EventKind::reborn, "", 0, 0));
  std::string said;
  for (const auto& child : screen().children())
    if (const auto* number = dynamic_cast<const DamageNumber*>(child.get())) said += number->text();
  EXPECT_EQ(said, "Reborn");
}

TEST_F(FeedbackTest, AHeavyBlowFlashesTheScreen) {
  open();
  stage.run_for(2);
  Control& target = *battle().slot_view(0, 0);
  battle().feedback().impact(target, {1, 0, 0}, 4);
  EXPECT_EQ(count("ScreenFlash"), 0);
  EXPECT_EQ(count("Burst"), 1);
  battle().feedback().impact(target, {1, 0, 0}, 7);
  EXPECT_EQ(count("ScreenFlash"), 1);
  EXPECT_EQ(count("Burst"), 3);
  EXPECT_EQ(count("Ring"), 2);
  stage.run_for(1.5);
  EXPECT_EQ(count("Burst") + count("Ring") + count("ScreenFlash"), 0);
}

}  // namespace
}  // namespace qm
