/*
 * Runs effects on stages without a visible window and checks the numbers, colours and shapes they
 * work with. Settings decide whether effects are reduced, and that choice, together with the
 * forced switches for shaders and tweens, is shared by all calls to Fx. A test therefore sets the
 * state it needs before it asks, and sets it again after changing it. Effects that put nodes into
 * the tree are then looked up by name or type, and the stage is run forward until they have
 * removed themselves.
 */
#include "ui/toolkit/fx.h"

#include "core/settings.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "scene/widgets.h"
#include "support/fixture.h"
#include "ui/toolkit/effect_target.h"

namespace qm {
namespace {

class FxTest : public Fixture {
 protected:
  // Turns shaders on, although there is no display.
  void with_shaders() {
    Material::allow_without_display(true);
    Fx::force_shaders = 1;
  }
};

TEST_F(FxTest, TheChoiceIsReadOnceAndSavedBesideOthers) {
  // The file already holds another entry, so saving the choice can be seen to leave "board" as it
  // was.
  write_user_file("settings.cfg", "[game]\n\nboard=\"wide\"\n");
  EXPECT_FALSE(Fx::is_reduced());
  EXPECT_TRUE(Fx::motion_on());
  Fx::set_reduced(true);
  EXPECT_TRUE(Settings::flag("reduce_effects"));
  EXPECT_EQ(Settings::text("board"), "wide");
  Settings::save("reduce_effects", false);
  EXPECT_TRUE(Fx::is_reduced()) << "a later edit is not seen in this run";
  Fx::set_reduced(false, false);
  EXPECT_FALSE(Fx::is_reduced());

  EXPECT_FALSE(Fx::shaders_on() || Fx::tweens_on() || Fx::flights_on()) << "there is no display";
  Fx::force_tweens = 1;
  EXPECT_TRUE(Fx::flights_on());
  // Reduced effects win over the forced tweens: flights were on a line before and are off now,
  // though force_tweens is still 1.
  Fx::set_reduced(true, false);
  EXPECT_FALSE(Fx::flights_on());
}

TEST_F(FxTest, EffectsOfADialogLieAboveIt) {
  Stage stage{{.pixels = {480, 270}, .hidden = true}};
  auto& dialog = stage.root().add<Control>();
  dialog.set_layer(100);
  auto& card = dialog.add<ColorBox>();
  card.set_rect({100, 100, 200, 300});
  card.set_layer(60);
  stage.frame();
  // Total layers are compared, not the layers set above, so it doesn't matter whether an effect
  // gets its height from itself or from its parent.
  Fx::screen_flash(dialog, 1);
  EXPECT_GE(dialog.find_as<ColorBox>("ScreenFlash")->total_layer(), dialog.total_layer());
  EXPECT_GE(Fx::dissolve(card, dialog, "burn", 1)->total_layer(), card.total_layer());
}

TEST_F(FxTest, HitsGrowWithTheirDamage) {
  struct Case {
    int amount, tier, number;
    float shake;
    double stop;
    bool crossed;
  };
  // Shake is 3 + 1.5 * amount with a ceiling of 14: 2 gives 6, 7 gives 13.5, and 20 would give 33
  // but stays at 14. Even -1 follows the line and gives 1.5. Tiers begin at 3, at 5 and no later
  // than 7, and the stop and the crossed slash come with tier 2.
  for (const Case& hit : {Case{-1, 0, 32, 1.5f, 0, false}, Case{2, 0, 32, 6, 0, false}, Case{3, 1, 42, 7.5f, 0, false},
                          Case{4, 1, 42, 9, 0, false}, Case{5, 2, 56, 10.5f, 0.05, true},
                          Case{7, 3, 72, 13.5f, 0.08, true}, Case{20, 3, 72, 14, 0.08, true}}) {
    SCOPED_TRACE(hit.amount);
    // Needed in each round, because the round before ended with reduced effects.
    Fx::set_reduced(false, false);
    EXPECT_EQ(Fx::damage_tier(hit.amount), hit.tier);
    EXPECT_EQ(Fx::number_size(hit.amount), hit.number);
    EXPECT_FLOAT_EQ(Fx::shake_strength(hit.amount), hit.shake);
    EXPECT_DOUBLE_EQ(Fx::hit_stop_seconds(hit.amount), hit.stop);
    EXPECT_DOUBLE_EQ(Fx::hit_stop_seconds(hit.amount, 2), hit.stop * 2);
    EXPECT_EQ(Fx::slash_params(hit.amount).crossed, hit.crossed);
    Fx::set_reduced(true, false);
    EXPECT_EQ(Fx::shake_strength(hit.amount) + Fx::hit_stop_seconds(hit.amount), 0);
  }
  // Effects are still reduced from the last round. The count doesn't shrink in proportion: 100
  // becomes 14, but 10 keeps 4 and a single particle becomes 2.
  for (const auto& [count, calm] : {std::pair(100, 14), std::pair(1, 2), std::pair(10, 4)})
    EXPECT_EQ(Fx::particle_count(count), calm);
  Fx::set_reduced(false, false);
  EXPECT_EQ(Fx::particle_count(100), 40);
  // With true a damage of 1 is enough for a slash, with false it takes 3. Zero gives none even
  // with true.
  EXPECT_TRUE(Fx::wants_slash(true, 1) && Fx::wants_slash(false, 3));
  EXPECT_FALSE(Fx::wants_slash(false, 2) || Fx::wants_slash(true, 0));
}

TEST_F(FxTest, ShakesFallOffAlongTheirAxis) {
  Rng rng(7);
  // The direction has length 3 but only its heading counts, as the first point is 10 away and not
  // 30.
  const auto aimed = Fx::shake_points(10, {3, 0}, 4, rng);
  ASSERT_EQ(aimed.size(), 4u);
  // The strength falls by a quarter with each of the four points: 10, 7.5, 5, 2.5. Every second
  // one swings back at 0.6 of that, so the second is -4.5 and the fourth -1.5.
  const float along[] = {10, -0.6f * 7.5f, 5, -0.6f * 2.5f};
  for (size_t i = 0; i < 4; ++i) {
    EXPECT_FLOAT_EQ(aimed[i].x, along[i]);
    EXPECT_LE(std::abs(aimed[i].y), 2.5f);
  }
  // Without a direction there is no axis to follow, and the strength limits both coordinates.
  for (Vec2 point : Fx::shake_points(10, {}, 5, rng)) EXPECT_LE(std::max(std::abs(point.x), std::abs(point.y)), 10);
}

TEST_F(FxTest, ColoursFollowTheCategories) {
  EXPECT_EQ(Fx::lane_tint("crypt"), TextColors::color("health"));
  // A lane without a tint of its own falls back to the neutral colour.
  EXPECT_EQ(Fx::lane_tint("elsewhere"), TextColors::color("neutral"));
  EXPECT_EQ(Fx::number_category("heal_base"), "heal");
  EXPECT_EQ(Fx::number_category("burn"), "burn");
  EXPECT_EQ(Fx::number_category("strike"), "damage");
  EXPECT_EQ(Fx::kill_style("fall").burn, TextColors::color("damage"));
}

// A control that tells its own outline, a square of 100, where a plain Control leaves the
// silhouette to be worked out from its size.
class Slot : public Control, public EffectTarget {
 public:
  Polygon card_polygon() const override { return {{0, 0}, {100, 0}, {100, 100}, {0, 100}}; }
};

TEST_F(FxTest, EffectsKnowWhereAndWhatShapeACardIs) {
  Stage stage{{.display = false}};
  Slot& slot = stage.root().add<Slot>();
  slot.set_rect({10, 20, 100, 100});
  EXPECT_EQ(Fx::rect_of(slot), Rect(10, 20, 100, 100));
  Fx::set_screen_rect(slot, {5, 5, 50, 50});
  EXPECT_EQ(Fx::rect_of(slot), Rect(5, 5, 50, 50));
  // An empty rectangle takes the override back, and the control's own place counts again.
  Fx::set_screen_rect(slot, {});
  EXPECT_EQ(Fx::rect_of(slot), Rect(10, 20, 100, 100));

  const Polygon outline = Fx::card_silhouette(slot);
  ASSERT_EQ(outline.size(), 4u);
  // The silhouette is larger than the card by about 7 on each side: the corner at (0, 0) moves out
  // past -6.5 but not as far as -7.5.
  EXPECT_TRUE(shapes::contains(outline, {-6.5f, -6.5f}) && !shapes::contains(outline, {-7.5f, -7.5f}));
  Control plain;
  plain.set_size({100, 146.4f});
  EXPECT_EQ(Fx::card_silhouette(plain).size(), 6u);
  // A control without a size has no silhouette, so callers must expect an empty polygon.
  EXPECT_TRUE(Fx::card_silhouette(Control()).empty());

  Material mask;
  // Two points enclose no area, so the mask isn't switched on.
  Fx::apply_silhouette(mask, {{0, 0}, {1, 1}}, {100, 100});
  EXPECT_FALSE(mask.get("use_mask"));
  Fx::apply_silhouette(mask, outline, {100, 100});
  EXPECT_EQ(mask.number("poly_count"), 4);
  // The material gets 12 points whatever the outline has, and poly_count tells that 4 of them are
  // real.
  EXPECT_EQ(std::get<Polygon>(*mask.get("poly")).size(), 12u);
}

TEST_F(FxTest, SlashesLeanInTurnAndFreeThemselves) {
  Stage stage{{.display = false}};
  Control& host = stage.root();
  auto& target = host.add<Control>();
  target.set_rect({100, 100, 40, 40});
  Fx::slash(host, &target, 3, {1, 0, 0});
  EXPECT_FALSE(host.find("Slash")) << "shaders are off";
  with_shaders();
  Fx::slash(host, &target, 3, {1, 0, 0});
  Fx::slash(host, &target, 3, {1, 0, 0});
  // Damage of 5 crosses its slash and adds two strokes, which with the two single ones before
  // makes four.
  Fx::slash(host, &target, 5, {1, 0, 0});
  std::vector<float> angles;
  for (const ColorBox* stroke : host.all<ColorBox>()) {
    angles.push_back(stroke->material->number("angle_deg"));
    EXPECT_EQ(stroke->size(), Vec2(130, 130));
  }
  ASSERT_EQ(angles.size(), 4u);
  // Single slashes lean to one side and the other in turn, while the strokes of a crossed one lie
  // 14 degrees apart.
  EXPECT_EQ(angles[0], -angles[1]);
  EXPECT_EQ(angles[3], angles[2] + 14);
  stage.run_for(0.6);
  EXPECT_FALSE(host.find("Slash"));

  Fx::screen_flash(host, 0.5f);
  EXPECT_TRUE(host.find("ScreenFlash"));
  stage.run_for(0.5);
  EXPECT_FALSE(host.find("ScreenFlash"));
  EXPECT_EQ(Fx::snapshot(target), nullptr);
}

}  // namespace
}  // namespace qm
