/*
 * Checks how the focus moves between buttons by arrow keys, pad, tab and clicks, and when it is
 * lost. The fixture lays out a small grid with a hole in it, and each button writes its name into
 * a shared string when pressed, so a walk or a press can be compared as text. Keys and pad events
 * go through the stage, which picks the next control by place, by set neighbours or by tree order.
 * The last tests add scrolling lists, where a frame has to pass before the list has followed the
 * focus.
 */
#include <gtest/gtest.h>

#include "scene/stage.h"
#include "scene/widgets.h"
#include "support/fixture.h"

namespace qm {
namespace {

class FocusTest : public Fixture {
 protected:
  FocusTest() {
    // 0 1 2
    // 3 . 5   and a wide one below
    for (int i = 0; i < 6; ++i)
      if (i != 4) add({static_cast<float>(i % 3) * 120, static_cast<float>(i / 3) * 80, 100, 60}, std::to_string(i));
    add({0, 160, 340, 60}, "wide");
    stage.settle();
  }
  Button& add(const Rect& rect, std::string name) {
    auto& button = screen.add<Button>(name, [this, name] { pressed += name + " "; });
    // The name is also what button() and the neighbour paths look up, so it must be unique on the
    // screen.
    button.name = name;
    button.focus_mode = FocusMode::all;
    button.set_rect(rect);
    return button;
  }
  Button& button(const char* name) { return *screen.child_as<Button>(name); }
  std::string focused() { return stage.focused() ? stage.focused()->name : ""; }
  void push(PadButton button) {
    InputEvent event;
    event.type = InputEvent::Type::pad_button;
    event.pad_button = button;
    event.pressed = true;
    stage.input(event);
    // The release has to follow, or the button would count as held for the next push.
    event.pressed = false;
    stage.input(event);
  }
  void tilt(PadAxis axis, float strength) {
    // The stick passes a third of the way, goes all the way and springs back. Only leaving the
    // dead zone counts, so the three events make one step.
    for (const float at : {strength / 3, strength, 0.0f}) {
      InputEvent event;
      event.type = InputEvent::Type::pad_axis;
      event.axis = axis;
      event.strength = at;
      stage.input(event);
    }
  }

  Stage stage{{.display = false}};
  Control& screen = stage.root().add<Control>();
  std::string pressed;
};

TEST_F(FocusTest, KeysWalkToTheNearestAndPressIt) {
  stage.press_key(Key::right);
  EXPECT_EQ(focused(), "") << "the screen decides who is first";
  button("0").grab_focus();
  std::string way;
  for (const Key key :
       {Key::right, Key::down, Key::up, Key::right, Key::right, Key::down, Key::left, Key::left, Key::down}) {
    stage.press_key(key);
    way += focused() + " ";
  }
  // Below 1 is the hole; 3 and 5 are equally far to its sides and 3 is taken. From 5 the way left
  // jumps the hole to 3, and the next left finds nothing and stays.
  EXPECT_EQ(way, "1 3 0 1 2 5 3 3 wide ");
  stage.press_key(Key::enter);
  stage.press_key(Key::space);
  EXPECT_EQ(pressed, "wide wide ");
}

TEST_F(FocusTest, APadWalksAndPresses) {
  button("0").grab_focus();
  push(PadButton::right);
  tilt(PadAxis::left_x, 1);
  EXPECT_EQ(focused(), "2") << "a tilted stick is one step";
  tilt(PadAxis::left_y, 1);
  push(PadButton::a);
  EXPECT_EQ(pressed, "5 ");
}

TEST_F(FocusTest, SetNeighboursWinAndHandOnWhatCannotHaveIt) {
  // Paths start at the button itself, so "../5" is the one beside it.
  button("0").set_neighbour(Edge::right, "../5");
  button("5").set_neighbour(Edge::right, "../3");
  button("0").grab_focus();
  stage.press_key(Key::right);
  EXPECT_EQ(focused(), "5");
  // A disabled button cannot have the focus, so the step from 0 goes on to the right neighbour of
  // 5, which is 3.
  button("5").set_disabled(true);
  button("0").grab_focus();
  stage.press_key(Key::right);
  EXPECT_EQ(focused(), "3");
  button("3").set_neighbour(Edge::right, ".");
  stage.press_key(Key::right);
  EXPECT_EQ(focused(), "3") << "its own neighbour: it stays";
}

TEST_F(FocusTest, TabGoesRoundInTreeOrder) {
  button("wide").grab_focus();
  // The wide button was added last, so tab goes round to the first one.
  stage.press_key(Key::tab);
  EXPECT_EQ(focused(), "0");
  stage.press_key(Key::tab, true);
  EXPECT_EQ(focused(), "wide");
  button("1").hide();
  button("0").grab_focus();
  stage.press_key(Key::tab);
  EXPECT_EQ(focused(), "2");
}

TEST_F(FocusTest, TabSelectsWhatAFieldHolds) {
  auto& field = screen.add<TextField>("old");
  button("0").grab_focus();
  // The field is now the last in the tree, so going back from 0 arrives there.
  stage.press_key(Key::tab, true);
  EXPECT_EQ(field.selected_text(), "old");
}

TEST_F(FocusTest, FocusLeavesWhatIsFreedOrHidden) {
  std::vector<std::string> told;
  stage.on_focus_changed.connect([&](Control* control) { told.push_back(control ? control->name : "-"); });
  auto& modal = stage.root().add<Panel>();
  auto& inside = modal.add<Button>("Ok");
  inside.name = "ok";
  inside.focus_mode = FocusMode::all;
  inside.grab_focus();
  modal.free_later();
  // The focus goes at once, before the frame in which the panel itself is removed.
  EXPECT_EQ(stage.focused(), nullptr);
  stage.frame();

  int lost = 0;
  button("0").on_focus_lost.connect([&] { ++lost; });
  button("0").grab_focus();
  screen.hide();
  EXPECT_FALSE(button("0").has_focus());
  stage.frame();
  screen.show();
  EXPECT_EQ(lost, 1);
  EXPECT_EQ(stage.focused(), nullptr) << "it does not come back by itself";
  EXPECT_EQ(told, (std::vector<std::string>{"ok", "-", "0", "-"}));
}

TEST_F(FocusTest, AClickTakesTheFocusWhereItMay) {
  button("1").focus_mode = FocusMode::click;
  stage.click(button("1"));
  EXPECT_EQ(focused(), "1");
  button("2").focus_mode = FocusMode::none;
  stage.click(button("2"));
  EXPECT_EQ(focused(), "1");
  for (const Control* control : stage.focusable()) EXPECT_EQ(control->focus_mode, FocusMode::all);
  // Left are 0, 3, 5 and the wide one: what takes only clicks is not reached by keys.
  EXPECT_EQ(stage.focusable().size(), 4u);
}

TEST_F(FocusTest, AListFollowsTheFocusAndTheClickStillCounts) {
  auto& scroll = stage.root().add<Scroll>();
  scroll.set_rect({0, 600, 200, 100});
  auto& list = scroll.add<Column>(0.0f);
  int presses = 0;
  for (int i = 0; i < 4; ++i) {
    auto& entry = list.add<Button>("Entry", [&] { ++presses; });
    entry.set_minimum({0, 70});
    entry.focus_mode = FocusMode::all;
  }
  stage.frame();
  stage.move_pointer({20, 690});  // the second one, which is half visible
  stage.press_pointer();
  // The press focuses the second entry, which reaches from 70 to 140 in a view of 100, so the list
  // moves by 40 under the resting pointer. The pointer then lies at 130 of the list, still on that
  // entry.
  stage.frame();
  stage.frame();
  stage.release_pointer();
  EXPECT_EQ(presses, 1);
  stage.move_pointer({900, 900});
  stage.press_key(Key::down);
  stage.frame();
  // The third entry ends at 210, and 210 - 100 = 110 just shows it whole.
  EXPECT_EQ(scroll.scroll().y, 110);
}

TEST_F(FocusTest, AScrolledListIsLeftAtItsEndsOnly) {
  Button &above = add({1000, 0, 200, 40}, "above"), &below = add({1000, 160, 200, 40}, "below");
  auto& scroll = screen.add<Scroll>();
  scroll.set_rect({1000, 40, 200, 120});
  auto& list = scroll.add<Column>(0.0f);
  for (const char* name : {"a", "b", "c", "d", "e"}) {
    auto& entry = list.add<Button>();
    entry.name = name;
    entry.set_minimum({0, 60});
  }
  stage.frame();
  const auto walk = [&](Key key) {
    std::string way;
    for (int i = 0; i < 6; ++i) {
      stage.press_key(key);
      // The list must have scrolled before the next key, since the search looks at what can be
      // seen.
      stage.frame();
      way += focused() + " ";
    }
    return way;
  };
  above.grab_focus();
  EXPECT_EQ(walk(Key::down), "a b c d e below ");
  EXPECT_EQ(walk(Key::up), "e d c b a above ");

  // The view of 120 now shows 90 to 210: a is out of sight, b is cut in half.
  scroll.set_scroll({0, 90});
  stage.frame();
  stage.press_key(Key::up);
  EXPECT_EQ(focused(), "above") << "what is scrolled out of sight does not lie above the list";
  stage.press_key(Key::down);
  EXPECT_EQ(focused(), "b") << "the first one to be seen";
  // In this frame the list moves up to 60 to show b whole. Then b and c fill the view, and d lies
  // just outside it.
  stage.frame();
  below.grab_focus();
  stage.press_key(Key::up);
  EXPECT_EQ(focused(), "c") << "the last one to be seen";
}

}  // namespace
}  // namespace qm
