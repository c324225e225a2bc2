/*
 * Checks how the keyboard and gamepad focus moves: the neighbours that FocusGrid sets, the choice
 * of the first control, modals that hold the focus and return it, and the timing of NavRepeat. The
 * fixture shows an empty screen with four buttons, a to d, one below the other, and the tests wire
 * or cover these. Whether the focus appears at all depends on the last source of input, so some
 * tests set that first.
 */
#include "ui/toolkit/focus_kit.h"

#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/nav_repeat.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class FocusKitTest : public PlayTest {
 protected:
  FocusKitTest() {
    ScreenNav::show(std::make_unique<Control>());
    screen = ScreenNav::current();
    screen->cover();
    for (const char* name : {"a", "b", "c", "d"}) {
      items.push_back(&button(*screen, {50, 50 + 100.0f * static_cast<float>(items.size()), 100, 50}, name));
      items.back()->name = "";  // most controls have no name
    }
  }
  std::string label(const Control* control) {
    const auto* found = dynamic_cast<const Button*>(control);
    return found ? found->text() : "";
  }
  // Spells out where the focus goes from a control: left, up, right, down, previous, next. An edge
  // without a target adds nothing and an empty path adds "-", so a control left out of the wiring
  // gives "--".
  std::string around(const Control& from) {
    std::string all;
    for (const Edge side : {Edge::left, Edge::top, Edge::right, Edge::bottom})
      all += label(FocusGrid::target(from, side));
    for (const std::string& path : {from.previous_focus, from.next_focus})
      all += path.empty() ? "-" : label(dynamic_cast<Control*>(from.at_path(path)));
    return all;
  }
  Control* screen;
  std::vector<Control*> items;
};

TEST_F(FocusKitTest, ListsAndGridsLeadTheFocus) {
  static_cast<Button*>(items[1])->set_disabled(true);
  FocusGrid::column(items, false);
  // With b disabled, a leads down to c. Without wrapping, up stays on a, yet previous still goes
  // round to d.
  EXPECT_EQ(around(*items[0]), "aaacdc");
  EXPECT_EQ(around(*items[3]), "dcddca");
  FocusGrid::column(items);
  // Wrapping is on by default, so now up from a reaches d as well.
  EXPECT_EQ(around(*items[0]), "adacdc");
  EXPECT_EQ(around(*items[1]), "--") << "a disabled one is passed over";
  FocusGrid::row(items);
  EXPECT_EQ(around(*items[0]), "dacadc");

  static_cast<Button*>(items[1])->set_disabled(false);
  // The row without controls is skipped, and d stands alone in the last row. Down from c therefore
  // lands on d, while up from d goes to a, in d's own column.
  FocusGrid::grid({{items[0], items[1], items[2]}, {nullptr}, {items[3]}});
  EXPECT_EQ(around(*items[2]), "bdadbd");
  EXPECT_EQ(around(*items[3]), "dadaca");
  items[2]->grab_focus();
  press(Key::down);
  EXPECT_EQ(label(stage.focused()), "d");
}

TEST_F(FocusKitTest, WhatCanHaveTheFocusAndWhoIsFirst) {
  auto& field = screen->add<TextField>();
  field.set_read_only(true);
  EXPECT_FALSE(FocusKit::can_focus(field));
  EXPECT_EQ(FocusKit::first_focusable(), items[0]);
  EXPECT_EQ(FocusKit::first_focusable(100), nullptr);
  Control& over = screen->add<Control>();
  over.set_layer(60);
  Button& high = button(over, {}, "high");
  // Layers add up along the parents: 60 + 40 = 100, just enough for a search from 100. Without a
  // limit the higher layer still wins over a.
  high.set_layer(40);
  EXPECT_EQ(FocusKit::first_focusable(100), &high);
  EXPECT_EQ(FocusKit::first_focusable(), &high);
  over.hide();
  EXPECT_EQ(FocusKit::first_focusable(), items[0]);
}

TEST_F(FocusKitTest, ModalsKeepTheFocusAndGiveItBack) {
  // The focus is shown to those who use keys, so the source is set before anything is grabbed.
  InputHub::force_source(InputHub::Source::keyboard);
  items[2]->grab_focus();
  Control& outer = screen->add<Control>();
  Button &one = button(outer, {}, "one"), &two = button(outer, {}, "two");
  outer.hide();
  // The callback names the control to start with; otherwise "one" would come first.
  FocusKit::attach_modal(outer, [&] { return &two; });
  Control& inner = screen->add<Control>();
  button(inner, {}, "three");
  inner.hide();
  FocusKit::attach_modal(inner);

  outer.show();
  stage.settle();
  EXPECT_EQ(focused(), "two");
  EXPECT_FALSE(FocusKit::can_focus(*items[0]));
  inner.show();
  stage.settle();
  EXPECT_EQ(focused(), "three");
  EXPECT_FALSE(FocusKit::can_focus(one));
  // The modals are stacked: closing the inner one returns the focus to the outer one, which still
  // keeps the screen behind it out of reach.
  inner.hide();
  stage.settle();
  EXPECT_EQ(focused(), "two");
  EXPECT_FALSE(FocusKit::can_focus(*items[0]));
  outer.free_later();
  stage.settle();
  EXPECT_EQ(stage.focused(), items[2]) << "also when it is freed while it is shown";
  EXPECT_TRUE(FocusKit::can_focus(*items[0]));
}

TEST_F(FocusKitTest, WhoPlaysWithThePointerSeesNoFocusAppear) {
  Control& modal = screen->add<Control>();
  button(modal, {700, 50, 100, 50}, "inside");
  FocusKit::attach_modal(modal);  // built visible
  // A click on an empty spot makes the pointer the current source. After that a grab shows
  // nothing, and the first key press brings the focus into the modal.
  stage.click(Vec2(1000, 1000));
  FocusKit::grab(items[0]);
  stage.frame();
  EXPECT_EQ(stage.focused(), nullptr);
  press(Key::down);
  EXPECT_EQ(focused(), "inside");
}

TEST_F(FocusKitTest, AnyControlCanBePressedWithKeys) {
  int pressed = 0;
  Control& card = screen->add<Control>();
  FocusKit::make_pressable(card, [&] { ++pressed; });
  card.grab_focus();
  press(Key::enter);
  push(PadButton::a);
  EXPECT_EQ(pressed, 2);
}

TEST(NavRepeat, StepsAtOnceThenAfterAMomentThenQuickly) {
  constexpr Vec2 RIGHT{1, 0}, UP{0, -1};
  struct Case {
    Vec2 direction;
    double dt;
    size_t steps;
  };
  NavRepeat repeat;
  // One repeater goes through all rows, so their order matters. A new direction steps at once, and
  // the next step comes about 0.35 seconds later. Letting go resets it, so UP steps at once again.
  // A full second gives 4 steps, fewer than the pace would allow, so one long frame cannot send
  // the focus far away. After that, 0.11 gives none and 0.02 more gives one.
  for (const auto& [direction, dt, steps] : {Case{RIGHT, 0.1, 1},
                                             {RIGHT, 0.34, 0},
                                             {RIGHT, 0.02, 1},
                                             {RIGHT, 0.1, 0},
                                             {UP, 0.01, 1},
                                             {{}, 0.01, 0},
                                             {UP, 0.01, 1},
                                             {UP, 1, 4},
                                             {UP, 0.11, 0},
                                             {UP, 0.02, 1}})
    EXPECT_EQ(repeat.update(direction, dt).size(), steps) << direction.x << " " << dt;
}

}  // namespace
}  // namespace qm
