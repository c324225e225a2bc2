/*
 * Feeds layout records to PresentationApplier and checks where the named widgets of a battle
 * screen end up in global coordinates. The fixture's apply() makes the given zones the current
 * layout and then applies it to the shared BattleZones. Repeated calls work on the same controls,
 * so the tests also show that a layout starts from the original places and does not add to the
 * last one.
 */
#include "ui/toolkit/presentation_applier.h"

#include "base/json.h"
#include "ui/toolkit/modal_motion.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class ApplierTest : public PlayTest {
 protected:
  ApplierTest() {
    screen.set_size({1600, 900});
    battle.screen = &screen;
    battle.own.hud = &add(screen, {100, 600, 400, 200});
    // With the panel at 0.8, 160 units of the screen are 200 in the ring's own parent space, so a
    // move applied without conversion would fall short.
    battle.own.hud->set_scale({0.8f, 0.8f});
    battle.own.life_ring = &add(*battle.own.hud, {20, 20, 100, 100});
    battle.own.hand = &add(screen, {400, 800, 800, 100});
    battle.lane_boxes_own = {&add(screen, {0, 400, 100, 100})};
    battle.settings = &add(screen, {0, 0, 1600, 900});
    panel = &add(*battle.settings, {600, 300, 400, 300});
    ModalMotion::attach(*battle.settings, *panel);
  }
  static Control& add(Node& parent, const Rect& rect) {
    auto& control = parent.add<Control>();
    control.set_rect(rect);
    return control;
  }
  void apply(const char* zones) {
    PresentationLayout::use(Json::parse(std::string(R"({"base": )") + zones + "}"));
    PresentationApplier::apply(battle);
  }
  Control& screen = stage.root().add<Control>();
  BattleZones battle;
  Control* panel;
};

TEST_F(ApplierTest, RecordsMoveScaleAndLayerWhatTheyName) {
  const Rect ring = battle.own.life_ring->global_rect();
  battle.own.hand->set_layer(7);
  apply(
      R"({"own_ring": {"x": 0.1, "scale": 1.5, "width": 2, "layer": 3}, "you_hud": {"y": -0.1}, "lane_1_own": {"x": 1}})");
  // The ring's record gives 0.1 * 1600 = 160 in x; the -0.1 * 900 = -90 in y comes from its
  // parent, the HUD. Width 2 multiplies scale 1.5 to 3 in x alone.
  const Rect moved = battle.own.life_ring->global_rect();
  EXPECT_NEAR(moved.center().x, ring.center().x + 160, 0.01f) << "a tenth of the screen, whatever its panel's scale";
  EXPECT_NEAR(moved.center().y, ring.center().y - 90, 0.01f);
  EXPECT_NEAR(moved.size.x, ring.size.x * 3, 0.01f);
  EXPECT_NEAR(moved.size.y, ring.size.y * 1.5f, 0.01f);
  EXPECT_EQ(battle.own.life_ring->layer(), 3);
  EXPECT_EQ(battle.own.hand->layer(), 7) << "no record ever moved it";
  EXPECT_EQ(battle.lane_boxes_own[0]->position(), Vec2(0, 400)) << "the board has no such lane";

  apply("{}");
  EXPECT_EQ(battle.own.life_ring->global_rect(), ring);
  EXPECT_EQ(battle.own.life_ring->layer(), 0);
}

TEST_F(ApplierTest, APlacedWidgetStaysSoWhenItsSizeChangesAndWhileItIsShaken) {
  apply(R"({"own_hand": {"x": 80, "unit": "px", "scale": 2}})");
  battle.own.hand->set_size({400, 100});
  // Scaling keeps the centre: 400 + 80 + 200 = 680, less half of 800, is 280. The new width
  // counts, not the 800 it had when the layout was applied.
  EXPECT_EQ(battle.own.hand->global_rect(), Rect(280, 750, 800, 200));
  battle.own.hand->display().pixels = {5, 0};
  battle.own.hand->display().scale = {1.5f, 1.5f};
  PresentationApplier::apply(battle);
  // The shake multiplies: 2 * 1.5 = 3 makes 1200 x 300 around the centre 685, hence 85.
  EXPECT_EQ(battle.own.hand->global_rect(), Rect(85, 700, 1200, 300));
}

TEST_F(ApplierTest, ModalsRestAtTheirScale) {
  apply(R"({"modal.settings": {"scale": 1.2}})");
  EXPECT_EQ(ModalMotion::rest_scale(*panel), Vec2(1.2f, 1.2f));
  EXPECT_EQ(panel->global_rect().size, Vec2(480, 360));
}

}  // namespace
}  // namespace qm
