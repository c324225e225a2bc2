#include "ui/board/fan_logic.h"

#include "base/json.h"
#include "core/presentation/presentation_tokens.h"
#include "support/fixture.h"
#include "ui/toolkit/fx.h"

namespace qm {
namespace {

constexpr float TAP_SLOP = 20, PICKUP_RISE = 28;
constexpr Vec2 FAR{3000, -3000};

// ----- Where the cards lie

class FanLayoutTest : public Fixture {
 protected:
  FanLayoutTest() { PresentationTokens::use(Json::object()); }  // the built-in values
};

TEST_F(FanLayoutTest, SizesFollowTheDevice) {
  struct Case {
    bool touch;
    Vec2 own;
    float band, sink, fan_lift, hover_lift, rival_band;
  };
  for (const Case& given :
       {Case{false, {127.28f, 187.48f}, 236, 0, 37.496f, 97.4286f, 160},
        Case{true, {152.736f, 224.976f}, 116.98752f, 123.98848f, 185.85688f, 243.44598f, 95.314832f}}) {
    force_touch_device(given.touch);
    EXPECT_NEAR(FanLayout::own_card_size().x, given.own.x, 1e-3);
    EXPECT_NEAR(FanLayout::own_card_size().y, given.own.y, 1e-3);
    EXPECT_NEAR(FanLayout::own_height(), given.band, 1e-3);
    EXPECT_NEAR(FanLayout::sink(), given.sink, 1e-3);
    EXPECT_NEAR(FanLayout::fan_lift(), given.fan_lift, 1e-3);
    EXPECT_NEAR(FanLayout::hover_lift(), given.hover_lift, 1e-3);
    EXPECT_NEAR(FanLayout::rival_height(), given.rival_band, 1e-3);
  }
}

TEST_F(FanLayoutTest, CardsCloseUpToFitAndOpenWithTheirNumber) {
  EXPECT_TRUE(FanLayout::layout(-2, 500, 100).empty());
  struct Case {
    int count;
    float width, first_x, step, tilt, drop;  // of the last card
  };
  constexpr FanStyle STYLE{1, 8, 16};
  for (const Case& given : {Case{1, 500, 200, 0, 0, 0}, Case{2, 500, 150, 100, 2, 4}, Case{8, 800, 0, 100, 8, 16},
                            Case{9, 500, 0, 50, 8, 16}, Case{6, 90, -15, 4, 6, 12}}) {
    const std::vector<FanSpot> spots = FanLayout::layout(given.count, given.width, 100, STYLE);
    ASSERT_EQ(spots.size(), static_cast<size_t>(given.count));
    EXPECT_NEAR(spots.front().x, given.first_x, 1e-3) << given.count;
    EXPECT_NEAR(spots[given.count > 1].x - spots[0].x, given.step, 1e-3) << given.count;
    EXPECT_NEAR(spots.back().tilt, given.tilt, 1e-3) << given.count;
    EXPECT_NEAR(spots.back().y, given.drop, 1e-3) << given.count;
  }
}

TEST_F(FanLayoutTest, ACrowdedHandShrinksUntilNoCardCoversItsNeighbour) {
  EXPECT_EQ(FanLayout::crowding(4, 800), 1);
  for (const int count : {7, 10}) {
    const float card = FanLayout::own_card_size().x * FanLayout::crowding(count, 800);
    const std::vector<FanSpot> spots = FanLayout::layout(count, 800, card, FanLayout::OWN_STYLE);
    EXPECT_GE(spots[1].x - spots[0].x, 1.12f * card) << count;
  }
}

TEST_F(FanLayoutTest, ALiftedCardPushesThreeNeighboursAside) {
  const std::vector<FanPose> poses = FanLayout::hover_offsets(9, 4, false);
  const float pushed[] = {0, -14, -32, -76, 0, 76, 32, 14, 0};
  for (size_t i = 0; i < poses.size(); ++i) {
    EXPECT_EQ(poses[i].dx, pushed[i]);
    EXPECT_NEAR(poses[i].scale, i == 4 ? 1.89 : 1.4, 1e-5);
    EXPECT_EQ(poses[i].straighten, i == 4);
  }
  for (const FanPose& pose : FanLayout::hover_offsets(3, 7, false)) EXPECT_TRUE(pose.resting());
  const std::vector<FanPose> reduced = FanLayout::hover_offsets(3, 1, true);
  EXPECT_TRUE(reduced[0].resting());
  EXPECT_EQ(reduced[1].dy, -30);
  EXPECT_EQ(reduced[1].scale, 1);
}

TEST_F(FanLayoutTest, TheScrubbedCardHoldsOnForAMoment) {
  struct Case {
    float x;
    int current;
    std::set<int> held;
    int found;
  };
  const std::vector<float> xs = {0, 100, 200};
  for (const Case& given : {Case{155, 1, {}, 1}, Case{170, 1, {}, 2}, Case{155, -1, {}, 2}, Case{50, -1, {}, 0},
                            Case{155, 1, {1}, 2}, Case{10, 7, {0}, 1}, Case{10, 0, {0, 1, 2}, -1}})
    EXPECT_EQ(FanLogic::pick_scrub(given.x, xs, given.current, given.held), given.found) << given.x;
  EXPECT_EQ(FanLogic::pick_scrub(0, {}, -1), -1);
}

// ----- Pointer and fingers on a hand of five

class FanTest : public Fixture {
 protected:
  explicit FanTest(bool touch = false) {
    force_touch_device(touch);
    const Vec2 card = FanLayout::own_card_size();
    for (const FanSpot& spot : FanLayout::layout(5, 1000, card.x, FanLayout::OWN_STYLE))
      fan.cards.push_back({Vec2(spot.x, 16 + spot.y) + card / 2, spot.tilt});
    fan.out.drawn = [this](int card) { return fan.lifted_rect(card); };
    fan.out.tapped = [this](int card) { tapped = card; };
    fan.out.pick_up = [this](int card, Vec2) {
      if (card != draggable) return false;
      picked = card;
      return true;
    };
  }
  Vec2 at(int card, Vec2 from_center = {}) const { return fan.cards[card].center + from_center; }

  FanLogic fan;
  int tapped = -1, picked = -1, draggable = 2;
};

TEST_F(FanTest, ALiftedCardKeepsThePointerOverItsNeighbours) {
  fan.entered(2, at(2));
  EXPECT_EQ(fan.hovered, 2);
  fan.entered(3, at(3, {-40, 0}));
  EXPECT_EQ(fan.hovered, 2) << "covered by the lifted card";
  fan.entered(3, at(3));
  EXPECT_EQ(fan.hovered, 3);

  fan.left(3, at(3, {0, -200}));
  EXPECT_EQ(fan.hovered, 3) << "still inside the place that it covers";
  fan.watch(at(3, {0, -200}));
  EXPECT_EQ(fan.hovered, 3);
  fan.watch(FAR);
  EXPECT_EQ(fan.hovered, -1);
  EXPECT_FALSE(fan.is_fan_hot());
}

TEST_F(FanTest, TheFanStaysRaisedUntilThePointerLeavesIt) {
  const Vec2 between = at(0, {0, -140});
  int shown = -1;  // in large, beside the hand
  fan.out.hover = [&](int, int now, bool tell) {
    if (tell) shown = now;
  };
  for (const bool turn_begins : {false, true}) {
    fan.entered(3, at(3));
    fan.left(3, between);
    EXPECT_EQ(fan.hovered, -1);
    EXPECT_TRUE(fan.is_fan_hot());
    fan.watch(between);
    EXPECT_TRUE(fan.is_fan_hot());
    EXPECT_EQ(shown, 3);
    turn_begins ? fan.reset_hover(true) : fan.watch(FAR);
    EXPECT_FALSE(fan.is_fan_hot());
    EXPECT_EQ(shown, -1);
  }

  Fx::set_reduced(true, false);
  fan.entered(3, at(3));
  fan.left(3, between);
  EXPECT_FALSE(fan.is_fan_hot()) << "without motion the cards do not rise";
}

TEST_F(FanTest, CardsInFlightAndRunningDragsBlockHovering) {
  fan.held = {1};
  fan.set_hovered(1);
  EXPECT_EQ(fan.hovered, -1);
  EXPECT_EQ(fan.card_at(at(1)), -1);
  fan.set_hovered(4);
  fan.set_dragging(true);
  EXPECT_EQ(fan.hovered, -1);
  fan.entered(2, at(2));
  EXPECT_EQ(fan.hovered, -1);
  EXPECT_FALSE(fan.finger_down(0, at(2), false));
}

class TouchFanTest : public FanTest {
 protected:
  TouchFanTest() : FanTest(true) {}
  void raise_at(int card) {
    fan.finger_down(0, at(card), false);
    lift_finger();
  }
  bool lift_finger(int finger = 0) {
    const bool ours = fan.tracks(finger), taken = fan.finger_up(finger);
    fan.finger_gone(ours);
    return taken;
  }
  bool move(Vec2 to) { return fan.finger_moved(0, to, TAP_SLOP, PICKUP_RISE); }
};

TEST_F(TouchFanTest, TheFirstTouchRaisesTheHandAndOnlyASecondOneClicks) {
  fan.set_hovered(3);
  EXPECT_EQ(fan.hovered, -1) << "a sunk hand cannot hover";
  EXPECT_FALSE(fan.finger_down(0, at(3), true)) << "below a modal";
  EXPECT_FALSE(fan.finger_down(0, FAR, false));
  EXPECT_TRUE(fan.finger_down(0, at(3), false));
  EXPECT_TRUE(fan.focused && fan.gesture_swallowed);
  EXPECT_EQ(fan.hovered, 3);
  EXPECT_TRUE(fan.finger_down(1, fan.fan_rect().center(), false)) << "a second finger presses nothing behind it";
  EXPECT_FALSE(fan.finger_down(1, FAR, false));
  EXPECT_EQ(fan.hovered, 3);
  EXPECT_TRUE(lift_finger());
  EXPECT_FALSE(fan.gesture_swallowed);
  EXPECT_EQ(tapped, -1);

  fan.finger_down(0, fan.lifted_rect(3).center(), false);
  lift_finger();
  EXPECT_EQ(std::exchange(tapped, -1), 3);

  fan.finger_down(0, fan.lifted_rect(3).center(), false);
  move(fan.lifted_rect(3).center() + Vec2(0, TAP_SLOP + 1));
  move(fan.lifted_rect(3).center());
  lift_finger();
  EXPECT_EQ(tapped, -1) << "it went too far, though it came back";

  fan.finger_down(0, {at(1).x, fan.fan_rect().center().y}, false);
  lift_finger();
  EXPECT_EQ(fan.hovered, 1);
  EXPECT_EQ(tapped, -1) << "another card is only selected";

  fan.hides = [](Vec2) { return false; };
  EXPECT_FALSE(fan.finger_down(0, FAR, false)) << "beside it, on what is not hidden: presses that as well";
  EXPECT_FALSE(fan.focused);
  raise_at(1);
  fan.hides = [](Vec2) { return true; };
  EXPECT_TRUE(fan.finger_down(0, FAR, false)) << "beside it: only lowers it";
  EXPECT_FALSE(fan.focused);
  EXPECT_TRUE(fan.finger_down(1, at(1), false)) << "although the first finger rests there";
  EXPECT_TRUE(fan.focused);
  EXPECT_TRUE(lift_finger(1));
  EXPECT_FALSE(lift_finger());
  EXPECT_EQ(fan.hovered, 1) << "the finger that rested lowers no card";
}

TEST_F(TouchFanTest, ASwipeUpTakesTheSelectedCard) {
  struct Case {
    const char* what;
    std::vector<Vec2> way;  // from the middle of card 2
    int draggable, taken;
  };
  for (const Case& given :
       {Case{"just far enough", {{0, -PICKUP_RISE}}, 2, 2}, Case{"not far enough", {{0, 1 - PICKUP_RISE}}, 2, -1},
        Case{"from the lowest point", {{0, 20}, {0, 20 - PICKUP_RISE}}, 2, 2},
        Case{"too much to the side", {{-40, -29}}, 2, -1}, Case{"it cannot be taken", {{0, -30}}, 4, -1},
        Case{"then the way counts anew", {{0, -30}, {170, -30}, {330, -30}, {330, -45}}, 4, -1},
        Case{"along the hand, then up", {{170, 0}, {330, 0}, {330, -30}}, 4, 4},
        Case{"flatly out of the hand", {{-170, -60}, {-330, -120}, {-490, -180}, {-650, -240}}, 2, 2}}) {
    picked = -1;
    draggable = given.draggable;
    raise_at(2);
    const Vec2 start = fan.lifted_rect(2).center();
    fan.finger_down(0, start, false);
    bool kept = true;
    for (Vec2 step : given.way) kept = move(start + step);
    EXPECT_EQ(picked, given.taken) << given.what;
    EXPECT_EQ(kept, given.taken < 0) << given.what << ": a drag runs on the pointer events of its finger";
    EXPECT_EQ(lift_finger(), given.taken < 0) << given.what;
    fan.unfocus();
  }
}

}  // namespace
}  // namespace qm
