#include "core/presentation/presentation_tokens.h"
#include "ui/effects/damage_number.h"
#include "ui/effects/impact_art.h"
#include "ui/effects/impact_fx.h"
#include "ui/effects/pentagon_glow.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/touch_hub.h"

namespace qm {
namespace {

class ImpactTest : public PlayTest {
 protected:
  ImpactTest() : PlayTest(true) {
    host.cover();
    target.set_rect({100, 100, 400, 200});
  }
  Control& host = stage.root().add<Control>();
  Control& target = host.add<Control>();
  static void token(const char* key, const Json& value) {
    PresentationTokens::use(
        {{"format", PresentationTokens::FORMAT}, {"version", 1}, {"tokens", {{"base", {{key, value}}}}}});
  }
};

TEST_F(ImpactTest, TheEventAndItsDamageChooseThePreset) {
  const struct {
    EventKind kind;
    int amount;
    const char *own, *asked;
  } cases[] = {{EventKind::hit, 4, "light", "light"},       {EventKind::hit, 5, "medium", "medium"},
               {EventKind::death_hit, 7, "heavy", "heavy"}, {EventKind::deploy, 9, "light", "light"},
               {EventKind::death, 0, "heavy", "heavy"},     {EventKind::base_hit, 1, "medium", "medium"},
               {EventKind::clash, 0, "", "medium"}};
  for (const auto& c : cases) {
    EXPECT_EQ(ImpactFx::preset_for_event(c.kind, c.amount), c.own) << text_of(c.kind);
    EXPECT_EQ(ImpactFx::event_strength(c.kind, c.amount), c.asked) << text_of(c.kind);
  }
}

TEST_F(ImpactTest, WhatPlaysIsHeldWithinItsBounds) {
  const ImpactFx::Applied light = ImpactFx::impact(host, "light", &target);
  EXPECT_EQ(light.flash, 0) << "white over the whole screen is kept for lost lives and the greatest blows";
  EXPECT_FLOAT_EQ(light.shake, 2.5f);
  EXPECT_EQ(light.chromatic, 0) << "there are no shaders";
  EXPECT_FLOAT_EQ(ImpactFx::impact(host, "no such preset", &target).zoom, 0.03f) << "the medium one";
  Fx::force_tweens = 0;
  EXPECT_EQ(ImpactFx::impact(host, "heavy", &target).zoom, 0);
  Fx::set_reduced(true, false);
  EXPECT_FALSE(ImpactFx::impact(host, "heavy", &target).played);
}

TEST_F(ImpactTest, ASecondBlowStartsFromRestAndLeavesNothingBehind) {
  ImpactFx::impact(host, "heavy", &target);
  stage.run_for(0.1);
  EXPECT_GT(target.scale().x, 1.03f);
  EXPECT_NE(target.display().pixels, Vec2());
  ImpactFx::impact(host, "light", &target);
  EXPECT_EQ(target.scale(), Vec2(1, 1));
  EXPECT_EQ(target.display().pixels, Vec2());
  stage.run_for(1);
  EXPECT_EQ(target.scale(), Vec2(1, 1));
  EXPECT_EQ(target.pivot(), Vec2());
  EXPECT_EQ(target.display().pixels, Vec2());
  EXPECT_EQ(host.children().size(), 1u) << "flashes free themselves";
}

TEST_F(ImpactTest, ANumberPopsRestsRisesAndGoes) {
  auto& big = DamageNumber::spawn(host, target, "-7", "damage", 7, {0, 10}, 1, 1);
  EXPECT_EQ(big.theme_font_size(), 72);
  EXPECT_EQ(big.rect().center(), target.rect().center() + Vec2(0, 10));
  const Ref<DamageNumber> number = big;
  const Vec2 start = big.position();
  stage.run_for(0.6);
  ASSERT_TRUE(number);
  EXPECT_EQ(number->position(), start);
  stage.run_for(0.6);
  ASSERT_TRUE(number);
  EXPECT_LT(number->position().y, start.y - 30);
  EXPECT_GT(number->position().x, start.x) << "it drifts to the side it leans to";
  stage.run_for(0.3);
  EXPECT_FALSE(number);

  const Ref<DamageNumber> fast = DamageNumber::spawn(host, target, "-2", "damage", 2, {}, 0.5, -1);
  stage.run_for(0.75);
  EXPECT_FALSE(fast) << "at double speed";

  force_touch_device(true);
  auto& touched = DamageNumber::spawn(host, target, "-2", "damage", 2);
  TouchHub::scale_fonts(touched);
  EXPECT_EQ(touched.theme_font_size(), 42) << "it has been placed by this size";
}

TEST_F(ImpactTest, TextsStayInTheWindowAndLongOnesAreWrapped) {
  target.set_position({0, 300});
  auto& text = DamageNumber::spawn(host, target, "+2 attack · On attack: Deal 2 damage to the enemy base", "buff", 1);
  EXPECT_GT(text.line_count(), 1);
  for (int i = 0; i < 12; ++i) {
    stage.frame(0.05);
    EXPECT_LE(text.display().scale.x, 1.12f);
    EXPECT_GE(text.rect().left(), 0);
  }
  target.set_position({300, 0});  // the rival's panel, in a tall window
  auto& loss = DamageNumber::spawn(host, target, "-3", "damage", 3, {0, -34});
  for (int i = 0; i < 20; ++i) {
    EXPECT_GE(loss.rect().top(), 0);
    stage.frame(0.05);
  }
}

TEST_F(ImpactTest, BurstsKeepToTheirParticles) {
  EXPECT_EQ(ImpactArt::burst({}, {1, 1, 1}, 100)->look.amount, 40);
  EXPECT_EQ(ImpactArt::burst({}, {1, 1, 1}, 1)->look.amount, 2);
  Fx::set_reduced(true, false);
  EXPECT_EQ(ImpactArt::burst({}, {1, 1, 1}, 100)->look.amount, 14);
}

TEST_F(ImpactTest, AFaintGlowIsNotShown) {
  auto& glow = host.add<PentagonGlow>();
  glow.snap_to({1, 0, 0}, 0.01f);
  EXPECT_FALSE(glow.visible());
  glow.snap_to({1, 0, 0}, 1);
  EXPECT_TRUE(glow.visible());
}

}  // namespace
}  // namespace qm
