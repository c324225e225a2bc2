#include "ui/effects/arrow_layer.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

TEST(ArrowLayerTest, AnArrowLeavesTheRectangleTowardItsTarget) {
  const Rect rect{0, 0, 100, 200};
  struct Case {
    Vec2 toward, edge;
  };
  for (const Case& given : {Case{{250, 100}, {100, 100}}, Case{{50, 900}, {50, 200}}, Case{{60, 110}, {60, 110}},
                            Case{{50, 100}, {50, 100}}, Case{{250, 500}, {100, 200}}}) {
    const Vec2 edge = ArrowLayer::edge_point(rect, given.toward);
    EXPECT_NEAR(edge.x, given.edge.x, 1e-3);
    EXPECT_NEAR(edge.y, given.edge.y, 1e-3);
  }
}

TEST(ArrowRibbonTest, SeveralTargetsFanOutAndTheCurveRisesFirst) {
  EXPECT_EQ(ArrowRibbon::bends(1), std::vector{0.22f});
  const std::vector<float> three = ArrowRibbon::bends(3);
  EXPECT_NEAR(three[0], -0.04f, 1e-5);
  EXPECT_NEAR(three[2], 0.48f, 1e-5);
  for (const Vec2 to : {Vec2(100, 0), Vec2(-100, 0)}) {
    const Vec2 control = ArrowRibbon::control_point({}, to, 0.22f);
    EXPECT_NEAR(control.x, to.x / 2, 1e-3);
    EXPECT_NEAR(control.y, -22, 1e-3);
  }
}

class RibbonTest : public PlayTest {
 protected:
  static CardRef card(const std::vector<std::pair<const char*, int>>& effects) {
    Json record = {{"name", "Test"}, {"type", "spell"}, {"target", "unit"}, {"abilities", Json::array()}};
    for (const auto& [effect, amount] : effects)
      record["abilities"].push_back({{"trigger", "on_cast"}, {"effect", effect}, {"amount", amount}});
    return intern_card(record);
  }
};

TEST_F(RibbonTest, TheFirstEffectThatSaysSomethingGivesTheColour) {
  EXPECT_EQ(ArrowRibbon::category_of_card(card({{"swap_stats", 1}, {"burn", 1}})), "burn");
  EXPECT_EQ(ArrowRibbon::category_of_card(card({{"buff_attack", -2}})), "debuff");
  EXPECT_EQ(ArrowRibbon::category_of_card(card({})), "neutral");
  EXPECT_EQ(ArrowRibbon::colour_for("debuff"), ArrowRibbon::DEBUFF);
}

TEST_F(RibbonTest, AKeyHoldsItsRibbonsAndAreasUntilItIsCleared) {
  Control& host = stage.root().add<Control>();
  host.cover();
  auto& ribbons = host.add<ArrowRibbon>();
  const auto box = [&](const Rect& rect) -> Control& {
    auto& made = host.add<Control>();
    made.set_rect(rect);
    return made;
  };
  Control &from = box({0, 0, 100, 100}), &to = box({400, 0, 100, 100}), &other = box({400, 400, 100, 100});
  EXPECT_EQ(ribbons.cast("play", from, {&to, &other}, "heal"), 2);
  EXPECT_EQ(ribbons.cast("pend_1", from, {&to}, "damage"), 1);
  ribbons.glow_area("play", {10, 10, 50, 50}, {1, 1, 1}, 1);
  ASSERT_EQ(ribbons.ribbon_ends("pend_1").size(), 1u);
  EXPECT_EQ(ribbons.ribbon_ends("pend_1")[0].from, Vec2(100, 50));
  EXPECT_EQ(ribbons.ribbon_ends("pend_1")[0].to, Vec2(400, 50));
  to.hide();
  EXPECT_TRUE(ribbons.ribbon_ends("pend_1").empty());
  EXPECT_EQ(ribbons.cast("play", from, {}, "heal"), 0);
  EXPECT_EQ(ribbons.ribbon_count(), 1);
  EXPECT_EQ(ribbons.glow_count(), 0);
  ribbons.clear_all();
  EXPECT_EQ(ribbons.ribbon_count(), 0);
}

}  // namespace
}  // namespace qm
