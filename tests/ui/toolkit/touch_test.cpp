/*
 * Sends fingers, insets, keyboard heights and window sizes to a stage that counts as a touch
 * device, and checks how the screen and its controls give way. Changes to the device or the tree
 * are followed by settling or by running frames, since the installed agents adapt things then. The
 * last tests call TouchKit's calculations directly and show the numbers on which the adaptation
 * rests.
 */
#include "ui/toolkit/play.h"
#include "ui/toolkit/rotate_hint.h"
#include "ui/toolkit/touch_card.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {
namespace {

class TouchTest : public Fixture {
 protected:
  TouchTest() {
    force_touch_device(true);
    stage.device.safe_area = {88, 30, 88, 0};
    install_agents(stage);
    set_no_display(false);  // it has insets and a keyboard, though nobody sees them
    ScreenNav::show(std::make_unique<Control>());
    screen().cover();
  }
  Control& screen() { return *ScreenNav::current(); }
  void touch(InputEvent::Type type, bool pressed, Vec2 at, int finger = 0) {
    InputEvent event;
    event.finger = finger;
    event.type = type;
    event.pressed = pressed;
    event.position = at;
    stage.input(event);
  }
  Stage stage{{.display = false}};
};

// Keeps what the hub last told it about dragging, so a test can read it.
struct Card : Control, TouchCard {
  void set_draggable(bool on) override { draggable = on; }
  bool draggable = true;
};

TEST_F(TouchTest, ControlsAreAdaptedOnce) {
  auto& list = screen().add<Scroll>();
  auto& column = list.add<Column>();
  auto& label = column.add<Label>("Text");
  auto& plain = column.add<Label>("Text");
  auto& marked = column.add<Button>("Marked");
  marked.set_mark(TouchHub::FONT_SCALED, true);
  auto& card = column.add<Card>();
  auto& on_card = card.add<Label>("Text");
  for (Control* control : std::initializer_list<Control*>{&label, &marked, &on_card})
    control->override_font_size("font_size", 20);
  auto& free_card = screen().add<Card>();
  stage.settle();
  // 20 * 1.3 = 26. A label without a size of its own gets none, and the marked button and the text
  // on a card keep their 20.
  EXPECT_EQ(label.theme_font_size(), 26);
  EXPECT_FALSE(plain.has_override("font_size"));
  EXPECT_EQ(marked.theme_font_size(), 20);
  EXPECT_EQ(on_card.theme_font_size(), 20);
  // In a list a drag has to scroll, so the card there gives up being dragged; the one outside
  // keeps it.
  EXPECT_FALSE(card.draggable);
  EXPECT_TRUE(free_card.draggable);
  EXPECT_EQ(list.dead_zone, 16);
  EXPECT_EQ(marked.custom_minimum(), Vec2(0, 48));

  // Back in the tree, the label is met a second time; scaled again, it would have 33.8.
  column.adopt(label.detach());
  stage.settle();
  EXPECT_EQ(label.theme_font_size(), 26);
}

TEST_F(TouchTest, TheScreenKeepsToTheSafeAreaAndItsBackdropDoesNot) {
  auto& backdrop = screen().add<ColorBox>();
  backdrop.cover();
  auto& framed = screen().add<ColorBox>();
  // With a margin of 10 it is no backdrop and stays inside the safe area: 88 + 10 = 98 and 1744 -
  // 20 = 1724.
  framed.cover(10);
  stage.settle();
  EXPECT_EQ(screen().rect(), Rect(88, 30, 1920 - 176, 1050));
  EXPECT_EQ(backdrop.global_rect(), Rect(0, 0, 1920, 1080));
  EXPECT_EQ(framed.global_rect(), Rect(98, 40, 1724, 1030));
}

TEST_F(TouchTest, AScreenThatIsTurnedKeepsToTheSafeAreaOfItsNewWindow) {
  auto& backdrop = screen().add<ColorBox>();
  backdrop.cover();
  stage.settle();
  stage.device.safe_area = {0, 90, 0, 0};  // the notch is above now
  stage.set_pixels({1080, 1920});
  stage.settle();
  const float all = stage.size().y;
  // 1080 pixels now span 1920 units, so the 90 pixels of the notch are 90 * 1920 / 1080 = 160
  // units.
  EXPECT_EQ(screen().rect(), Rect(0, 160, 1920, all - 160));
  EXPECT_EQ(backdrop.global_rect(), Rect({}, stage.size()));
}

TEST_F(TouchTest, TheScreenMakesRoomForTheKeyboardAndComesBackBelowTheNotch) {
  auto& field = screen().add<TextField>();
  field.set_rect({100, 800, 400, 60});
  stage.settle();
  field.grab_focus();
  stage.device.keyboard_height = 480;
  stage.run_for(0.5);
  // Below the inset of 30 the field would end at 890. The keyboard leaves 600, less a gap of 16,
  // so the screen moves up by 306.
  EXPECT_FLOAT_EQ(field.global_rect().bottom(), 1080 - 480 - 16);
  stage.device.keyboard_height = 0;
  stage.run_for(0.5);
  // Back to the inset of 30 and not to 0, which would put it under the notch.
  EXPECT_FLOAT_EQ(screen().position().y, 30);
}

TEST_F(TouchTest, TheKeyboardClosesAfterTheLastField) {
  auto& first = screen().add<TextField>();
  auto& last = screen().add<TextField>();
  // Submitting the first field passes the focus on, so typing continues; the last field has no
  // such handler and enter leaves nothing focused.
  first.on_submitted.connect([&](const std::string&) { last.grab_focus(); });
  stage.device.keyboard_height = 480;
  first.grab_focus();
  stage.press_key(Key::enter);
  EXPECT_TRUE(last.has_focus());
  InputHub::force_source(InputHub::Source::pointer);
  stage.press_key(Key::enter);
  EXPECT_EQ(stage.focused(), nullptr);
}

TEST_F(TouchTest, ThePointerIsParkedWhenTheLastFingerGoes) {
  Button& pressed = screen().add<Button>("Button");
  pressed.set_rect({100, 100, 200, 100});
  stage.settle();
  touch(InputEvent::Type::touch, true, {250, 180});
  EXPECT_TRUE(pressed.hovered());
  touch(InputEvent::Type::touch, false, {250, 180});
  stage.settle();
  EXPECT_FALSE(pressed.hovered());
  EXPECT_EQ(InputHub::source(), InputHub::Source::pointer);

  screen().add<Control>().set_rect({500, 100, 200, 100});
  stage.settle();
  touch(InputEvent::Type::touch, true, {600, 150});
  // Finger 0 still rests at (600, 150) while finger 1 taps the button.
  for (const bool down : {true, false}) touch(InputEvent::Type::touch, down, {250, 180}, 1);
  EXPECT_EQ(stage.focused(), nullptr) << "nor does a second finger leave a ring on the button";
}

TEST_F(TouchTest, AFingerThatRestsIsToldWhatAPointerWouldBe) {
  using Type = InputEvent::Type;
  int pressed = 0;
  auto& button = screen().add<Button>("Fight", [&] { ++pressed; });
  button.tooltip = "Begins a match";
  button.set_rect({300, 400, 200, 80});
  stage.settle();
  const Vec2 at = button.global_rect().center();
  // A short touch presses. A second at rest shows the tooltip and costs the press. A finger moved
  // by 60 is beyond the tap slop of 20, so no tooltip comes, but it is still on the button, which
  // reaches 100 to each side, and presses it.
  for (const auto& [held, moved, told] : {std::tuple{0.1, 0.0f, false}, {1.0, 0.0f, true}, {1.0, 60.0f, false}}) {
    const int before = pressed;
    touch(Type::touch, true, at);
    if (moved > 0) touch(Type::touch_drag, false, at + Vec2(moved, 0));
    stage.run_for(held);
    EXPECT_EQ(stage.tooltip() != nullptr, told) << held << " " << moved;
    touch(Type::touch, false, at + Vec2(moved, 0));
    stage.run_for(0.2);
    EXPECT_EQ(pressed - before, told ? 0 : 1);
    EXPECT_EQ(stage.tooltip(), nullptr);
  }
  touch(Type::touch, true, at);
  touch(Type::touch, false, InputEvent::NOWHERE);  // the system has taken it for a gesture
  stage.run_for(1);
  EXPECT_EQ(stage.tooltip(), nullptr);
}

TEST_F(TouchTest, ASecondFingerThatLiftsDuringAScreenChangeIsForgotten) {
  using Type = InputEvent::Type;
  const Vec2 at{300, 300};
  // This fixture is no PlayTest, so tweens are forced here and switched back at the end of the
  // test.
  Fx::force_tweens = 1;
  ScreenNav::add_screen("other", [] {
    auto other = std::make_unique<Control>();
    other->cover();
    other->tooltip = "Explained";
    return other;
  });
  for (const int finger : {0, 1}) touch(Type::touch, true, at, finger);
  ScreenNav::go("other");
  stage.frame(0.05);
  // Both fingers lift while the change swallows input. If one were still counted as down, the
  // single touch below would pass for a second finger and bring no tooltip.
  for (const int finger : {0, 1}) touch(Type::touch, false, at, finger);
  stage.run_for(3);
  ASSERT_FALSE(ScreenNav::is_busy());
  touch(Type::touch, true, at);
  stage.run_for(1);
  EXPECT_NE(stage.tooltip(), nullptr);
  Fx::force_tweens = -1;
}

TEST_F(TouchTest, ABannerAsksToTurnAnUprightWindowUntilItIsDismissed) {
  // 660 / 600 = 1.1 is the limit and does not count yet; a window without width never does.
  EXPECT_FALSE(RotateHint::needed({600, 660}));
  EXPECT_TRUE(RotateHint::needed({600, 661}));
  EXPECT_FALSE(RotateHint::needed({0, 100}));
  // Without insets the screen fills the window, so the banner can be measured against the stage's
  // size.
  stage.device.safe_area = {};
  RotateHint& banner = RotateHint::attach(screen());
  EXPECT_FALSE(banner.visible());
  const auto turn = [this](Vec2 pixels) {
    stage.set_pixels(pixels);
    stage.settle();
  };
  turn({1080, 1920});
  ASSERT_TRUE(banner.visible());
  const Rect place = banner.global_rect();
  EXPECT_NEAR(place.center().x, stage.size().x / 2, 0.1f);
  EXPECT_NEAR(place.bottom(), stage.size().y * 0.94f, 0.1f);
  EXPECT_LE(place.size.x, stage.size().x * 0.9401f);
  turn({1920, 1080});
  EXPECT_FALSE(banner.visible());
  turn({1080, 1920});
  stage.click(*banner.dismiss_button);
  // Turned away and back again: undismissed, the banner would return, as it did the first time.
  turn({1920, 1080}), turn({1080, 1920});
  EXPECT_FALSE(banner.visible());
}

TEST_F(TouchTest, TheSystemsBackIsAnEscape) {
  struct Listener : Node {
    Listener() { listen(late); }
    void late_input(InputEvent& event) override { cancels += GameInput::is_cancel(event); }
    int cancels = 0;
  };
  auto& listener = screen().add<Listener>();
  touch(InputEvent::Type::back, true, {});
  stage.settle();
  EXPECT_EQ(listener.cancels, 1);
  // Only a press was sent, so the action has to be released without an event, or it would stay
  // held.
  EXPECT_FALSE(Actions::held("ui_cancel"));
}

TEST_F(TouchTest, Measures) {
  EXPECT_EQ(TouchKit::min_target(160, 1), 48);
  EXPECT_EQ(TouchKit::min_target(480, 1), 76);
  EXPECT_EQ(TouchKit::min_target(0, 2), 44);
  // 720 / 1080 = 0.6667, the tighter side; an empty window gives 1 instead of 0.
  EXPECT_NEAR(TouchKit::stretch_scale({1920, 720}), 0.6667f, 1e-4f);
  EXPECT_EQ(TouchKit::stretch_scale({}), 1);
  // 700 + 16 - 600 = 116, with the same gap of 16 as above. A field that ends at 500 is clear
  // already, and 0 means that there is no keyboard.
  EXPECT_EQ(TouchKit::keyboard_shift(700, 600), 116);
  EXPECT_EQ(TouchKit::keyboard_shift(500, 600), 0);
  EXPECT_EQ(TouchKit::keyboard_shift(500, 0), 0);
  // 1.5 and -0.1 are held within 0 to 1.
  EXPECT_EQ(TouchKit::grab_fraction({150, -10}, {100, 100}), Vec2(1, 0));
  EXPECT_EQ(TouchKit::tap_slop(), 20);
  // The window is twice 1920 x 1080, so 176 pixels are 88 units.
  EXPECT_EQ(TouchKit::safe_insets_filled({176, 0, 176, 0}, {3840, 2160}), Sides(88, 0, 88, 0));
  // The window is 80 wider than 1920, which leaves 40 free on each side: 88 - 40 = 48 and 40 - 40
  // = 0.
  EXPECT_EQ(TouchKit::safe_insets({88, 0, 40, 0}, {2000, 1080}), Sides(48, 0, 0, 0));
  Button icon("ok"), word("word");
  icon.set_minimum({0, 30});
  // Returns whether it changed anything. The two-letter text is widened as well, while the longer
  // word below only gets the height.
  EXPECT_TRUE(TouchKit::ensure_target(icon, 48));
  EXPECT_EQ(icon.custom_minimum(), Vec2(48, 48));
  EXPECT_FALSE(TouchKit::ensure_target(icon, 48));
  TouchKit::ensure_target(word, 48);
  EXPECT_EQ(word.custom_minimum(), Vec2(0, 48));
}

TEST_F(TouchTest, ADraggedThingHangsAboveTheFinger) {
  const auto place = [](Vec2 grab) {
    const auto preview = TouchKit::preview(std::make_unique<Control>(), {100, 200}, grab);
    // A preview without children is the thing itself; (1, 1) marks that, as no placed child gets
    // this position.
    return preview->children().empty() ? Vec2(1, 1) : preview->children()[0]->as_control()->position();
  };
  // The grabbed point, 0.5 * 100 and 0.25 * 200, lies at (50, 50); on touch the thing is lifted by
  // 28 more.
  EXPECT_EQ(place({0.5f, 0.25f}), Vec2(-50, -78));
  // -1 means that no grab point is known: centred, with its lower edge 56 above the finger, as
  // -256 + 200 = -56.
  EXPECT_EQ(place({-1, -1}), Vec2(-50, -256));
  force_touch_device(false);
  EXPECT_EQ(place({0.5f, 0.25f}), Vec2(-50, -50));
  EXPECT_EQ(place({-1, -1}), Vec2(1, 1)) << "the thing itself";
}

}  // namespace
}  // namespace qm
