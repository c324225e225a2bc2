/*
 * Tests the ring of finishes on its own, then the picker around it with keys, pad, pointer and a
 * clock set by hand. The ring is plain arithmetic: an offset in radians decides which index is in
 * front. The picker tests share one fixture whose `said` gathers the reports, a finish when one is
 * chosen and "-" when the picker is cancelled, so a single comparison shows both what was reported
 * and how often.
 */
#include <cmath>
#include <set>

#include "core/player/pack_finishes.h"
#include "ui/packs/pack_carousel.h"
#include "ui/packs/pack_finish_picker.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

TEST(PackRing, HoldsEveryFinishAndTurnsTheShortWay) {
  PackRing few, many, again;
  few.build({"a", "b", "c", "d", "e"}, 7), again.build({"a", "b", "c", "d", "e"}, 7);
  EXPECT_EQ(few.ids().size(), 12u);
  EXPECT_EQ(std::set<std::string>(few.ids().begin(), few.ids().end()).size(), 5u);
  EXPECT_EQ(few.ids(), again.ids()) << "one seed, one ring";
  std::vector<std::string> names;
  for (int i = 0; i < 15; ++i) names.push_back(std::to_string(i));
  many.build(names, -1);
  EXPECT_EQ(std::set<std::string>(many.ids().begin(), many.ids().end()).size(), 15u);
  EXPECT_EQ(many.ids().size(), 15u);

  few.start_at("c");
  EXPECT_EQ(few.front_id(), "c");
  few.start_at("nobody's");
  EXPECT_EQ(few.front(), 0);
  // A growing offset lowers the index in front: 50 steps are four rounds of 12 and 2 more, and 2
  // back from 0 is 10. The extra 0.1 is less than half a step of about 0.52, so it remains as the
  // angle of pack 10.
  few.offset = 50 * few.step() + 0.1f;  // turned for a long time
  EXPECT_EQ(few.front(), 10);
  EXPECT_NEAR(few.angle(10), 0.1f, 1e-4f);
  // Indexes outside 0 to 11 wrap round, so -3 means 9 and 14 means 2, and the way to them may not
  // exceed half a turn.
  for (int index = -3; index < 15; ++index) {
    const float way = few.offset_of(index) - few.offset;
    EXPECT_LE(std::abs(way), 3.1416f + 1e-3f);
    PackRing turned = few;
    turned.offset += way;
    EXPECT_EQ(turned.front(), (index + 12) % 12);
  }
  // From 0.1 past step 50, another 2.72 radians make 2.82, about 5.4 steps, which snaps to 5 and
  // so to 55.
  EXPECT_NEAR(few.offset_after(16), 55 * few.step(), 1e-3f) << "2.72 radians ahead";
}

class PackFinishTest : public PlayTest {
 protected:
  PackFinishPicker& open(bool hold = false) {
    auto screen = std::make_unique<Control>();
    screen->cover();
    screen->set_theme(UITheme::make());
    ScreenNav::show(std::move(screen));
    auto& picker = ScreenNav::current()->add<PackFinishPicker>();
    picker.hold_until_closed = hold;
    said.clear();
    picker.chosen.connect([this](const std::string& finish) { said.push_back(finish); });
    picker.cancelled.connect([this] { said.push_back("-"); });
    EXPECT_TRUE(picker.open("standard", "crimson", 3));
    stage.settle();
    return picker;
  }
  bool is_open() { return ScreenNav::current()->find("PackFinishPicker") != nullptr; }
  std::vector<std::string> said;
};

TEST_F(PackFinishTest, KeysTurnTheRingAndTakeWhatIsInFront) {
  PackFinishPicker& picker = open();
  EXPECT_EQ(picker.selected_id(), "crimson");
  const std::vector<std::string>& ids = picker.carousel().ring().ids();
  const int first = picker.carousel().ring().front(), count = static_cast<int>(ids.size());
  press(Key::right);
  EXPECT_EQ(picker.selected_id(), ids[(first + 1) % count]);
  push(PadButton::left), push(PadButton::left);
  // Copied, because the ids belong to a picker that is closed before `said` is compared. Adding
  // `count` keeps the index from going negative when `first` is 0.
  const std::string left = ids[(first + count - 1) % count];
  EXPECT_EQ(picker.selected_id(), left);
  EXPECT_EQ(picker.find_as<Label>("PackFinishName")->text(), PackFinishes::display_name(left));
  press(Key::enter), press(Key::enter), press(Key::escape);
  EXPECT_EQ(said, std::vector{left}) << "once, and never cancelled afterwards";
  EXPECT_FALSE(is_open());
  open();
  press(Key::escape);
  EXPECT_EQ(said, std::vector<std::string>{"-"});
  EXPECT_FALSE(is_open());
}

TEST_F(PackFinishTest, HeldOpenItWaitsForItsOwner) {
  PackFinishPicker& picker = open(true);
  stage.click(*picker.find_as<Button>("PackFinishOpen"));
  picker.set_loading(true);
  // Keys must have no effect while it loads, nor afterwards, since the choice has already been
  // made.
  press(Key::right), press(Key::escape);
  picker.set_loading(false);
  press(Key::escape), press(Key::enter);
  EXPECT_EQ(said, std::vector<std::string>{"crimson"});
  EXPECT_TRUE(is_open());
  picker.close_quietly();
  EXPECT_FALSE(is_open());
  EXPECT_EQ(said.size(), 1u);
}

// Flat, a drag changes the choice and a tap does nothing.
TEST_F(PackFinishTest, ADragOfAFifteenthOfTheWidthTurnsByOne) {
  PackFinishPicker& picker = open();
  PackCarousel& ring = picker.carousel();
  const int first = ring.ring().front(), count = static_cast<int>(ring.ring().ids().size());
  int reported = 0;
  ring.selection_changed.connect([&](const std::string&) { ++reported; });
  const Vec2 from{900, 500};
  stage.click(from);
  EXPECT_EQ(reported, 0);
  stage.move_pointer(from), stage.press_pointer();
  for (int i = 1; i <= 8; ++i) {
    // Eight moves of 16 pixels, 100 ms apart, make a slow drag of 128 pixels at the same speed on
    // any machine.
    set_steady_ms(i * 100);
    stage.move_pointer(from + Vec2(1920.0f / 15 * static_cast<float>(i) / 8, 0));
  }
  stage.release_pointer();
  EXPECT_EQ(ring.ring().front(), (first + count - 1) % count) << "the one on the left came forward";
  EXPECT_EQ(reported, 1);
  EXPECT_TRUE(said.empty());
}

}  // namespace
}  // namespace qm
