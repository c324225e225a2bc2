// Whole screens, played from outside: how they change, and what happens to keys, pad and pointer meanwhile.
#include "ui/toolkit/modal.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

// A screen with four buttons in a grid and a modal. Button 3 leads to the next screen and button 2
// opens the modal; cancels counts the escapes that get as far as the screen itself.
class Room : public Screen {
 public:
  explicit Room(std::string title, std::string next) {
    name = std::move(title);
    for (int i = 0; i < 4; ++i) {
      auto& made = adopt(UITheme::button("Button " + std::to_string(i)));
      made.name = std::to_string(i);
      // Two columns and two rows: button 3 stands at {400, 200}, to the right of 2 and below 1.
      made.set_rect({100.0f + 300 * static_cast<float>(i % 2), 100.0f + 100 * static_cast<float>(i / 2), 200, 60});
    }
    button("3").on_pressed.connect([this, next] { go(next); });
    // The modal is assigned only on the next line; that is fine because the lambda reads the
    // member when the button is pressed.
    button("2").on_pressed.connect([this] { modal->open_view(); });
    modal = &add<Modal>(ModalOptions{.least = {400, 300}});
    auto& close = modal->content->adopt(UITheme::button("Close"));
    close.name = "close";
    close.on_pressed.connect([this] { modal->close_view(); });
  }
  Button& button(const char* name) { return *find_as<Button>(name); }
  bool cancelled() override {
    ++cancels;
    return true;
  }
  Modal* modal;
  int cancels = 0;
};

class ScreensTest : public PlayTest {
 protected:
  explicit ScreensTest(bool motion = false) : PlayTest(motion) {
    for (const auto& [name, next] : {std::pair("hall", "yard"), std::pair("yard", "hall"), std::pair("attic", "hall")})
      ScreenNav::add_screen(name, [name = name, next = next] { return std::make_unique<Room>(name, next); });
    views.clear();
    ScreenNav::on_view = [](std::string_view scene) { views.append(scene) += " "; };
    // show() reports no view, so the expected lists begin with the first go().
    ScreenNav::show(std::make_unique<Room>("hall", "yard"));
    stage.run_for(0.1);
  }
  // The cast to a reference throws if the current screen is not a Room, so a wrong screen cannot
  // pass unnoticed.
  Room& room() { return dynamic_cast<Room&>(*ScreenNav::current()); }
  // Static because the on_view lambda captures nothing. It outlives a test, so the constructor
  // clears it.
  static inline std::string views;
};
class MovingScreensTest : public ScreensTest {
 protected:
  MovingScreensTest() : ScreensTest(true) {}
};

TEST_F(ScreensTest, KeysAndPadReachEverythingAndAModalHoldsThem) {
  EXPECT_EQ(focused(), "0") << "somebody has the focus from the start";
  std::string way;
  // Takes a key or a pad button, picks the sender at compile time and notes who has the focus a
  // frame later.
  const auto step = [&](auto input) {
    if constexpr (std::is_same_v<decltype(input), Key>)
      press(input);
    else
      push(input);
    stage.frame();
    way += focused() + " ";
  };
  // From 0: right to 1, down to 3, left to 2, and enter opens the modal, which takes the focus.
  // The pad's left and up find nothing else in there; its a closes the modal and the focus returns
  // to 2.
  for (const Key key : {Key::right, Key::down, Key::left, Key::enter}) step(key);
  for (const PadButton pad : {PadButton::left, PadButton::up, PadButton::a}) step(pad);
  EXPECT_EQ(way, "1 3 2 close close close 2 ");
  EXPECT_FALSE(room().modal->visible());

  int closed = 0;
  room().modal->closed.connect([&closed] { ++closed; });
  room().modal->open_view();
  press(Key::escape);
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(room().cancels, 0) << "it was the modal's";
  room().modal->open_view();
  // A panel of 400 x 300 centred in 1920 x 1080 begins at (760, 390), so this is just inside its
  // corner.
  stage.click(Vec2(765, 395));  // on the panel's frame
  EXPECT_TRUE(room().modal->visible());
  stage.click(Vec2(50, 50));
  EXPECT_FALSE(room().modal->visible()) << "a press beside its panel";
  press(Key::escape);
  EXPECT_EQ(room().cancels, 1);
  room().button("2").grab_focus();
  push(PadButton::right);
  push(PadButton::a);
  stage.settle();
  EXPECT_EQ(ScreenNav::current()->name, "yard");
  EXPECT_FALSE(ScreenNav::is_busy()) << "without motion the screen changes at once";
  stage.frame();
  EXPECT_EQ(focused(), "0");
  EXPECT_EQ(views, "yard ");
}

TEST_F(ScreensTest, AnUnknownScreenAndAHookChangeNothing) {
  ScreenNav::go("cellar");
  std::string asked;
  // With a hook, go() hands over the name and leaves the current screen in place.
  ScreenNav::go("attic", [&](std::string_view scene) { asked = scene; });
  stage.run_for(0.1);
  EXPECT_EQ(ScreenNav::current()->name, "hall");
  EXPECT_EQ(asked, "attic");
}

TEST_F(ScreensTest, ADoubleTapGoesOneScreenFar) {
  stage.run_for(0.5);
  const Vec2 door = room().button("3").global_rect().center();
  // The yard's button 3 lies at the same place and leads back to the hall, so a second tap that
  // got through would add "hall " to the views.
  for (int i = 0; i < 2; ++i) tap(door), stage.run_for(0.15);
  EXPECT_EQ(views, "yard ");
}

TEST_F(MovingScreensTest, TheWayFromOneScreenToTheNext) {
  // The Ref does not keep the screen alive: it turns false once the screen is freed, which is
  // checked below.
  const Ref<Control> hall = ScreenNav::current();
  ScreenNav::go("yard");
  EXPECT_TRUE(ScreenNav::is_busy());
  stage.run_for(0.175, 0.005);
  EXPECT_EQ(ScreenNav::current(), hall.get());
  EXPECT_GT(ScreenNav::shade_alpha(), 0.9f);
  // The old screen slides 3 % of the width, about 58 units, to the left; the new one comes in from
  // as far on the right.
  EXPECT_NEAR(hall->display().pixels.x, -0.03f * 1920, 4);

  while (ScreenNav::current() == hall.get()) stage.frame(0.005);
  // The screens are exchanged under a full shade, and the old one is gone by then.
  EXPECT_EQ(ScreenNav::shade_alpha(), 1);
  EXPECT_FALSE(hall);
  while (ScreenNav::shade_alpha() == 1) stage.frame(0.005);
  EXPECT_NEAR(ScreenNav::current()->display().pixels.x, 0.03f * 1920, 4);
  stage.run_for(0.25, 0.005);
  EXPECT_FALSE(ScreenNav::is_busy());
  EXPECT_EQ(ScreenNav::shade_alpha(), 0);
  EXPECT_EQ(ScreenNav::current()->display().pixels, Vec2());
}

TEST_F(MovingScreensTest, TheLatestRequestWinsBeforeAndAfterTheChange) {
  stage.set_paused(true);  // a change that began in a paused match ends all the same
  ScreenNav::go("yard");
  // Asked before the change, so the yard is replaced as the target and never becomes current.
  ScreenNav::go("attic");
  while (ScreenNav::current()->name == "hall") stage.frame();
  EXPECT_EQ(ScreenNav::current()->name, "attic");
  // Asked while the attic is still being uncovered: both are accepted, but a single change
  // follows, to the later one.
  ScreenNav::go("yard");
  ScreenNav::go("hall");
  std::string shown;
  stage.on_screen_changed.connect([&](Node* screen) { shown += screen->name + " "; });
  // Bounded, so a transition that never ends fails the test instead of hanging it.
  for (int i = 0; i < 200 && ScreenNav::is_busy(); ++i) stage.frame();
  EXPECT_FALSE(ScreenNav::is_busy());
  EXPECT_EQ(shown, "hall ");
  // Views are reported for each request, even one that is overtaken, while on_screen_changed fires
  // only for screens that come.
  EXPECT_EQ(views, "yard attic yard hall ");
}

struct Eager : Node {  // hears of everything before the controls
  explicit Eager(int& heard) : heard(heard) { listen(early); }
  void early_input(InputEvent& event) override { heard += event.pressed; }
  int& heard;
};

TEST_F(MovingScreensTest, PressesGoNowhereMeanwhile) {
  int pressed = 0;
  room().button("0").on_down.connect([&] { ++pressed; });
  auto& field = room().add<TextField>();
  // One press each by mouse, enter, pad and finger; (200, 130) is the centre of button 0.
  const auto press_all = [&] {
    stage.click(Vec2(200, 130));
    press(Key::enter);
    push(PadButton::a);
    tap({200, 130});
  };
  // First without a transition: unless these presses arrive here, the zeros below would prove
  // nothing.
  press_all();
  EXPECT_GE(pressed, 3);
  pressed = 0;
  // The field needs the focus, or the typed letter would miss it anyway.
  field.grab_focus();
  ScreenNav::go("yard");
  press_all();
  stage.type("x");
  EXPECT_EQ(pressed, 0);
  EXPECT_EQ(field.text(), "");
  EXPECT_EQ(stage.pointer(), Vec2(200, 130)) << "the pointer still moves";
  while (ScreenNav::current()->name == "hall") stage.frame();
  // Added to the new screen while the shade is still there; it counts into the same variable as
  // the buttons.
  room().add<Eager>(pressed);
  press_all();
  EXPECT_EQ(pressed, 0) << "the new screen hears of them no sooner";
}

TEST_F(MovingScreensTest, AnInterruptedTransitionDoesNotBlockForGood) {
  ScreenNav::go("yard");
  stage.frame();
  stage.at_path("/root/TransitionLayer")->free_later();
  // Asked before another frame runs, so it may not depend on the transition coming to its end.
  EXPECT_FALSE(ScreenNav::is_busy());
  ScreenNav::go("attic");
  stage.run_for(1);
  EXPECT_EQ(ScreenNav::current()->name, "attic");
}

}  // namespace
}  // namespace qm
