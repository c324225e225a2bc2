/*
 * Gives a stage the pixels and density of phones and other windows, then checks how many units it
 * measures and what SizeCheck reports about the controls on it. One test reads just the stage's
 * size after each change of device. The other spoils one property of a control at a time, lets the
 * layout settle and compares the single fault that is named.
 */
#include "ui/toolkit/play.h"
#include "ui/toolkit/size_check.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {
namespace {

class PhoneTest : public Fixture {
 protected:
  PhoneTest() {
    force_touch_device(true);
    stage.device.scale = 2.5f;
    install_agents(stage);
    stage.set_pixels({1080, 1920});
    auto screen = std::make_unique<Control>();
    screen->cover();
    ScreenNav::show(std::move(screen));
  }
  Control& screen() { return *ScreenNav::current(); }
  Stage stage{{.display = false}};
};

TEST_F(PhoneTest, AMillimetreIsTheSameHoweverAPhoneIsHeld) {
  struct Case {
    Vec2 pixels;
    float density;
    bool touch;
    Vec2 units;
  };
  // At density 2.5 a touch screen has 1080 / 640 = 1.6875 pixels to a unit upright and sideways
  // alike, so a control keeps its physical size when the phone is turned.
  for (const Case& c :
       {Case{{1080, 1920}, 2.5f, true, {640, 1137.78f}}, Case{{2400, 1080}, 2.5f, true, {1422.22f, 640}},
        Case{{1920, 1080}, 2.5f, true, {1137.78f, 640}}, Case{{1440, 1080}, 2.5f, true, {1137.78f, 853.33f}},
        Case{{1920, 1080}, 1, true, {1920, 1080}}, Case{{1200, 540}, 1.25f, false, {2400, 1080}},
        Case{{1080, 1920}, 1, false, {1920, 3413.33f}}, Case{{400, 800}, 1, false, {640, 1280}}}) {
    force_touch_device(c.touch);
    stage.device.scale = c.density;
    stage.set_pixels(c.pixels);
    EXPECT_NEAR(stage.size().x, c.units.x, 0.1f) << c.pixels.x << " at " << c.density;
    EXPECT_NEAR(stage.size().y, c.units.y, 0.1f);
  }
}

TEST_F(PhoneTest, WhatAFingerMissesOrAnEyeCannotReadIsNamed) {
  auto& button = screen().add<Button>("Fight");
  button.name = "Fight";
  button.override_font_size("font_size", 16);  // larger in a moment, as all texts on touch devices
  button.set_rect({20, 20, 200, 66});
  auto& label = screen().add<Label>("Three lives");
  label.set_rect({20, 120, 300, 40});
  // The mark keeps the touch scaling away from this label, so the sizes set below are the ones
  // measured.
  label.set_mark("touch_font_scaled", true);
  label.override_font_size("font_size", 18);
  stage.settle();
  EXPECT_EQ(SizeCheck::faults(), std::vector<std::string>());

  // Returns the text only of a sole fault, otherwise their number, so a second, unexpected fault
  // fails the comparison too.
  const auto fault = [&] {
    stage.settle();
    const std::vector<std::string> faults = SizeCheck::faults();
    return faults.size() == 1 ? faults[0] : std::to_string(faults.size()) + " faults";
  };
  label.override_font_size("font_size", 16);
  // 16 units * 1.6875 = 27 px; the 18 units set before and after make 30 px, which is enough.
  EXPECT_EQ(fault(), "root \"Three lives\": text 27 px high");
  label.override_font_size("font_size", 18);
  // 600 + 300 = 900 goes past the 640 units of the screen's width; the button at 500 + 200 does so
  // below.
  label.set_position({600, 120});
  EXPECT_EQ(fault(), "root \"Three lives\": text cut off");
  label.set_rect({20, 120, 60, 40});
  label.set_clip_text(true);
  EXPECT_EQ(fault(), "root \"Three lives\": text shortened");
  label.hide();
  button.set_position({500, 20});
  EXPECT_EQ(fault(), "root/Fight \"Fight\": to be pressed, but cut off");
  button.set_position({20, 20});
  auto& lid = screen().add<Control>();
  lid.name = "Lid";
  lid.cover();
  EXPECT_EQ(fault(), "root/Fight \"Fight\": to be pressed, but covered by root/Lid");
  lid.add<ColorBox>(Color{0, 0, 0, 0.8f}).cover();  // a visible cover shows that nothing below can be pressed
  EXPECT_EQ(SizeCheck::faults(), std::vector<std::string>());
  lid.hide();
  button.set_minimum({200, 50});
  button.set_size({200, 50});
  // 200 * 1.6875 = 337.5 and 50 * 1.6875 = 84.4, rounded. The earlier height of 66 units, 111 px,
  // was enough.
  EXPECT_EQ(fault(), "root/Fight \"Fight\": to be pressed, but 338 x 84 px");
}

}  // namespace
}  // namespace qm
