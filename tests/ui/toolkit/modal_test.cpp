/*
 * Opens dialogs over a screen and checks who gets the keys, clicks, drops and focus while they are
 * open. An escape travels through the dialog, the widgets in it and the screen behind, in an order
 * the dialog's options decide. Contents are added before open_view is called, and the stage
 * settles before a test sends input. The later tests resize the screen or the window and check the
 * place of the panel and that typing goes on.
 */
#include "ui/toolkit/modal.h"

#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

// Counts the cancels that reach it. The count is raised before it is compared, so the answer is
// true each time and the screen takes the event.
class Hall : public Screen {
 public:
  using Screen::Screen;
  bool cancelled() override { return ++cancels > 0; }
  int cancels = 0;
};

class ModalsTest : public PlayTest {
 protected:
  using Cancel = Modal::Cancel;
  ModalsTest() {
    // The screen must be shown first: hall() asks for the current one and throws if it is not a
    // Hall.
    ScreenNav::show(std::make_unique<Hall>());
    InputHub::force_source(InputHub::Source::keyboard);
  }
  Hall& hall() { return dynamic_cast<Hall&>(*ScreenNav::current()); }
  Modal& open(const ModalOptions& options) {
    auto& modal = hall().add<Modal>(options);
    modal.add_head("A question");
    // The button goes in before the dialog opens, so that it can be given the focus then.
    modal.content->adopt(UITheme::button("Yes")).name = "yes";
    modal.open_view();
    stage.settle();
    return modal;
  }
};

TEST_F(ModalsTest, CancelIsHeardBeforeTheWidgetsAfterThemOrByTheScreen) {
  // With `first` the modal closes before the field hears anything, and the other two escapes reach
  // the screen. With `last` the field empties itself, then the modal closes, then the screen
  // hears. With `never` the dialog stays open and the screen gets the second and third.
  struct {
    Cancel cancel;
    const char* order;  // who hears three escapes: the field, which wants the first one, the modal and the screen
  } const cases[] = {{Cancel::first, "modal screen screen "},
                     {Cancel::last, "field modal screen "},
                     {Cancel::never, "field screen screen "}};
  for (const auto& c : cases) {
    Modal& modal = hall().add<Modal>(ModalOptions{.cancel = c.cancel});
    auto& field = modal.content->add<TextField>("Marsh");
    std::string order;
    field.on_input.connect([&](InputEvent& event) {
      if (field.text().empty() || !GameInput::is_cancel(event)) return;
      // The field takes the event while it has a text. Once empty it lets escape pass, which is
      // what gives the others their turn.
      field.set_text(""), event.take();
      order += "field ";
    });
    modal.closed.connect([&] { order += "modal "; });
    modal.open_view();
    stage.settle();
    ASSERT_TRUE(field.has_focus());
    for (int i = 0; i < 3; ++i) {
      const int before = hall().cancels;
      press(Key::escape);
      if (hall().cancels > before) order += "screen ";
    }
    EXPECT_EQ(order, c.order);
    // The next case needs a hall without this dialog, which for `never` is still open.
    modal.free_later();
    stage.settle();
  }
}

TEST_F(ModalsTest, ADoubleClickThatOpensOrClosesItPressesNothingElseButKeysMayHurry) {
  Modal& modal = open({});
  auto& yes = *modal.find_as<Button>("yes");
  // It fills the stage, so a click where "yes" was hits it whenever the dialog is closed.
  Button& below = button(hall(), {{}, stage.size()}, "below");
  std::string pressed;
  yes.on_pressed.connect([&] { pressed += "yes ", modal.close_view(); });
  below.on_pressed.connect([&] { pressed += "below ", modal.open_view(); });
  modal.close_view();
  const auto press_four_times = [&](const std::function<void()>& press) {
    pressed.clear();
    for (int i = 0; i < 4; ++i) press(), stage.run_for(0.2);
    // The presses come 0.2 seconds apart, which is too soon after an opening or closing. This
    // longer wait lets the next series begin afresh.
    stage.run_for(0.5);
    return pressed;
  };
  // The place is worked out here and kept, so all clicks go to the same spot whatever the dialog
  // does.
  const auto click = [&, at = yes.global_rect().center()] { stage.click(at); };
  EXPECT_EQ(press_four_times(click), "below ");
  EXPECT_EQ(press_four_times(click), "yes ");
  below.grab_focus();
  EXPECT_EQ(press_four_times([&] { press(Key::enter); }), "below yes ");
}

TEST_F(ModalsTest, OfTwoOpenDialogsOnlyTheUpperOneHearsCancel) {
  for (const Cancel upper : {Cancel::first, Cancel::last, Cancel::never}) {
    // The lower dialog wants cancel before any widget, and still must not hear it while another
    // lies above.
    Modal& below = open({.cancel = Cancel::first});
    Modal& above = open({.layer = 10, .cancel = upper});
    press(Key::escape);
    EXPECT_TRUE(below.is_open());
    EXPECT_EQ(above.is_open(), upper == Cancel::never);
    // For `never` the upper one is still open and has to be closed before the next escape can
    // reach the lower.
    above.close_view();
    press(Key::escape);
    EXPECT_FALSE(below.is_open());
  }
  EXPECT_EQ(hall().cancels, 1) << "only what neither of them wanted";
}

TEST_F(ModalsTest, NothingDropsBehindIt) {
  int drops = 0;
  auto& card = hall().add<Control>();
  card.set_rect({0, 0, 100, 100});
  card.drag.start = [](Vec2) -> std::any { return 7; };
  auto& board = hall().add<Control>();
  board.set_rect({0, 200, 600, 400});
  // The board takes anything anywhere, so the dialog opened in the middle of the drag is what
  // keeps the drop away.
  board.drag.accepts = [](Vec2, const std::any&) { return true; };
  board.drag.drop = [&](Vec2, const std::any&) { ++drops; };
  stage.settle();
  stage.move_pointer({50, 50});
  stage.press_pointer();
  stage.move_pointer({300, 300});
  ASSERT_TRUE(stage.dragging());
  open({});
  stage.release_pointer();
  EXPECT_EQ(drops, 0);
}

TEST_F(ModalsTest, WhatIsMadeBehindItGetsNoFocus) {
  Modal& modal = open({.layer = 0});
  EXPECT_EQ(focused(), "yes") << "before the close button";
  Button& behind = button(hall(), {1200, 500, 200, 80}, "behind");
  // Puts the button first among its siblings, where a search for the focus in tree order would
  // meet it before the dialog.
  behind.move_to(0);
  stage.frame();
  // A direct request must be refused too while the dialog is open. After it has closed, the same
  // call works.
  FocusKit::grab(&behind);
  for (const Key key : {Key::right, Key::right, Key::tab, Key::tab, Key::down}) {
    press(key);
    EXPECT_TRUE(stage.focused() && stage.focused()->is_below(modal)) << focused();
  }
  stage.clear_focus();
  stage.frame();
  EXPECT_TRUE(stage.focused() && stage.focused()->is_below(modal)) << "when nobody has it, it returns into the dialog";
  modal.close_view();
  FocusKit::grab(&behind);
  EXPECT_EQ(focused(), "behind");
}

TEST_F(ModalsTest, ItIsAsLargeAsItsScreenAndFitsIntoIt) {
  // Without this the hall would be tied to the stage and not keep the sizes given to it.
  hall().set_anchors(0, 0, 0, 0);
  hall().set_size({1080, 1920});
  Modal& modal = open({.least = {1560, 900}, .spare = {60, 40}});
  stage.frame();
  const Rect shown = modal.panel->global_rect();
  // A screen 1080 wide shows the dialog 1.08 times as large, so it has 1000 units for it. Less 60
  // to spare that leaves 940, not the 1560 wished for, and 940 * 1.08 is 1015.2. The height of 900
  // fits and becomes 972.
  EXPECT_NEAR(shown.size.x, (1000 - 60) * 1.08f, 0.5f);
  EXPECT_NEAR(shown.size.y, 900 * 1.08f, 0.5f);
  EXPECT_NEAR(shown.center().x, 540, 0.5f);
  hall().set_size({1920, 1080});
  stage.frame();
  EXPECT_EQ(modal.panel->global_rect().size, Vec2(1560, 900));
  hall().set_size({1080, 1920});
  stage.frame();
  EXPECT_NEAR(modal.panel->global_rect().size.x, (1000 - 60) * 1.08f, 0.5f) << "narrower again";
  hall().set_size({1920, 1080});
  stage.frame();
  stage.click(*modal.close_button);
  EXPECT_FALSE(modal.is_open());

  // A drawer at the right takes the full height, and 1920 - 620 puts its left edge at 1300. With
  // `beside` false a click next to it does not close it.
  Modal& drawer = open({.least = {620, 0}, .spare = {}, .beside = false, .place = Modal::Place::right});
  stage.frame();
  EXPECT_EQ(drawer.panel->global_rect(), Rect(1300, 0, 620, 1080));
  stage.click(Vec2(100, 100));
  EXPECT_TRUE(drawer.is_open());

  // The hall is given another width of its own, and the dialog must keep the scale of 1.08 all the
  // same.
  ScreenNav::show(std::make_unique<Hall>(1240.0f));
  hall().set_anchors(0, 0, 0, 0);
  hall().set_size({1080, 1920});
  const Modal& question = open({.least = {520, 0}});
  EXPECT_NEAR(question.panel->global_rect().size.x, 520 * 1.08f, 0.5f) << "its screen shows all else smaller";
}

TEST_F(ModalsTest, WhatIsTypedGoesOnInAWindowThatBecomesAsNarrowAsAPhone) {
  Modal& modal = open({.least = {520, 0}});
  auto& field = modal.content->add<TextField>();
  stage.settle();
  field.grab_focus();
  const int close = modal.close_button->index();
  // From wide to narrow and back. The field gets the focus once, before the loop, so a letter is
  // lost if a new layout takes the focus away.
  for (const Vec2 pixels : {Vec2(1920, 1080), Vec2(400, 800), Vec2(1920, 1080)}) {
    stage.set_pixels(pixels);
    stage.frame();
    stage.type("a");
  }
  EXPECT_EQ(field.text(), "aaa");
  EXPECT_EQ(modal.close_button->index(), close) << "behind the title";
}

}  // namespace
}  // namespace qm
