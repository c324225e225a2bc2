/*
 * Lays out control trees on a stage without a display and compares the resulting rectangles with
 * ones reckoned by hand. The tests hang their controls under the shared screen control, change
 * sizes, needs or texts, and usually let the stage settle or run a frame before reading the
 * result. Anchored controls are read straight after the change. Later tests count layouts and
 * signals or send pointer input through the stage.
 */
#include "scene/containers.h"
#include "scene/stage.h"
#include "scene/stage_impl.h"
#include "scene/widgets.h"
#include "support/fixture.h"

namespace qm {
namespace {

class LayoutTest : public Fixture {
 protected:
  // A box that needs some room.
  static Control& box(Node& parent, Vec2 least) {
    auto& made = parent.add<ColorBox>();
    made.set_minimum(least);
    return made;
  }
  Stage stage{{.display = false}};
  Control& screen = stage.root().add<Control>();
};

TEST_F(LayoutTest, AnchoredControlsFollowAtOnce) {
  screen.set_size({400, 300});
  auto& cover = screen.add<Control>();
  auto& corner = screen.add<Control>();
  auto& inner = cover.add<Control>();
  EXPECT_EQ(cover.size(), Vec2());
  // The numbers are margins for left, top, right and bottom: 400 - 10 - 30 = 360 wide and 300 - 20
  // - 40 = 240 high.
  cover.cover({10, 20, 30, 40});
  corner.pin({1, 1}, {-60, -20, 50, 10});
  // Centred in cover, not in screen: (460 - 100) / 2 = 180 and (340 - 100) / 2 = 120, so cover's
  // new size has to reach its children at once.
  inner.center_in_parent({100, 100});
  EXPECT_EQ(cover.rect(), Rect(10, 20, 360, 240));
  screen.set_size({500, 400});
  EXPECT_EQ(cover.rect(), Rect(10, 20, 460, 340));
  EXPECT_EQ(corner.rect(), Rect(440, 380, 50, 10));
  EXPECT_EQ(inner.rect(), Rect(180, 120, 100, 100));
  // A new position changes the offset from the anchor: x 0 in a width of 500 is 500 left of the
  // right edge, which is 100 once the width is 600.
  corner.set_position({0, 0});
  screen.set_size({600, 400});
  EXPECT_EQ(corner.position(), Vec2(100, 0)) << "moved, it keeps its anchors";
}

TEST_F(LayoutTest, NeverSmallerThanItsNeeds) {
  struct Case {
    Grow grow;
    Rect expected;
  };
  // The needs exceed the set size by 60 and 30. Growing towards the beginning moves the corner by
  // that much, to 40 and 70; growing both ways moves it by half, to 70 and 85.
  for (const Case& it :
       {Case{Grow::end, {100, 100, 80, 40}}, {Grow::begin, {40, 70, 80, 40}}, {Grow::both, {70, 85, 80, 40}}}) {
    auto& control = screen.add<Control>();
    control.set_rect({100, 100, 20, 10});
    control.set_grow(it.grow, it.grow);
    control.set_minimum({80, 40});
    stage.settle();
    EXPECT_EQ(control.rect(), it.expected);
    control.set_minimum({});
    stage.settle();
    EXPECT_EQ(control.rect(), Rect(100, 100, 20, 10)) << "it shrinks again";
  }
}

TEST_F(LayoutTest, RowsShareWhatIsLeft) {
  auto& row = screen.add<Row>(10);
  row.set_size({320, 50});
  Control& fixed = box(row, {50, 20});
  Control& one = box(row, {0, 0});
  Control& two = box(row, {0, 0});
  Control& hidden = box(row, {500, 0});
  hidden.hide();
  one.expand(true, false), two.expand(true, false).set_stretch(3);
  fixed.fit(Fit::fill, Fit::center);
  EXPECT_EQ(one.size(), Vec2()) << "before the first layout";
  // The hidden box takes neither room nor a gap. Two gaps and the fixed 50 leave 320 - 20 - 50 =
  // 250, split 1 to 3 into 62.5 and 187.5.
  stage.settle();
  EXPECT_EQ(fixed.rect(), Rect(0, 15, 50, 20));
  EXPECT_EQ(one.rect(), Rect(60, 0, 62.5f, 50));
  EXPECT_EQ(two.rect(), Rect(132.5f, 0, 187.5f, 50));

  one.set_minimum({100, 0});  // more than its share
  // With one held at 100, two gets the remaining 150 and begins at 60 + 100 + 10 = 170.
  stage.settle();
  EXPECT_EQ(one.size().x, 100);
  EXPECT_EQ(two.rect(), Rect(170, 0, 150, 50));

  row.set_vertical(true);
  // A negative gap lets neighbours overlap: heights of 20, 0 and 0 with two gaps of -10 add up to
  // 0, so content aligned to the end begins at 50.
  row.set_gap(-10);
  one.expand(false, false), two.expand(false, false);
  row.set_align(Align::end);
  stage.settle();
  EXPECT_EQ(fixed.rect(), Rect(0, 50, 320, 20));
}

TEST_F(LayoutTest, HeightsFollowFromWidths) {
  const std::string text =
      "A long text that has to be broken into several lines in a narrow column, and into fewer in a wide one.";
  auto& column = screen.add<Column>(0);
  auto& panel = column.add<Panel>([] {
    auto style = std::make_shared<FlatStyle>();
    style->content = 10;
    return style;
  }());
  auto& row = panel.add<Row>(0);
  box(row, {60, 10}).fit(Fit::fill, Fit::begin);
  auto& label = row.add<Label>(text);
  label.set_wrap(Wrap::words);
  label.expand(true, false);
  Control& below = box(column, {10, 10});

  // With a height of 0 the column ends up exactly as high as its content needs at this width.
  column.set_size({300, 0});
  stage.settle();
  EXPECT_EQ(label.size().x, 300 - 20 - 60);
  const int narrow = label.line_count();
  const float line = Font::default_font()->line_height(16);
  EXPECT_GT(narrow, 2);
  EXPECT_NEAR(label.size().y, static_cast<float>(narrow) * line, 0.1f);
  EXPECT_NEAR(below.position().y, label.size().y + 20, 0.1f);
  EXPECT_NEAR(column.size().y, below.position().y + 10, 0.1f);

  column.set_size({700, 0});
  stage.settle();
  EXPECT_LT(label.line_count(), narrow);
  EXPECT_NEAR(column.size().y, label.size().y + 30, 0.1f) << "a wider column is lower, in one go";
}

TEST_F(LayoutTest, GridsAndFlows) {
  auto& grid = screen.add<Grid>(2, 10.0f, 5.0f);
  grid.set_size({300, 0});
  std::vector<Control*> cells;
  // The first column is as wide as its widest cell, 40, so the second begins at 50. Rows of 30, 10
  // and 20 begin at 0, 35 and 50 and make 70 in total.
  for (const Vec2 size : {Vec2{20, 10}, {50, 30}, {40, 10}, {10, 10}, {5, 20}}) cells.push_back(&box(grid, size));
  cells[3]->expand(true, false);
  stage.settle();
  EXPECT_EQ(cells[3]->rect(), Rect(50, 35, 250, 10)) << "one that expands widens its column";
  EXPECT_EQ(cells[4]->rect(), Rect(0, 50, 40, 20));
  EXPECT_EQ(grid.size().y, 70);

  auto& flow = screen.add<Flow>(10.0f, 5.0f);
  flow.set_align(Align::center);
  flow.set_size({100, 0});
  std::vector<Control*> chips;
  // Two chips and a gap take 90 of the 100. Centred, a full line begins at 5, and the last chip,
  // alone on the third line, at 30.
  for (int i = 0; i < 5; ++i) chips.push_back(&box(flow, {40, 20}));
  stage.settle();
  EXPECT_EQ(chips[1]->rect(), Rect(55, 0, 40, 20));
  EXPECT_EQ(chips[4]->rect(), Rect(30, 50, 40, 20));
  EXPECT_EQ(flow.size().y, 70);
}

TEST_F(LayoutTest, AStillFrameLaysNothingOut) {
  auto& column = screen.add<Column>();
  auto& row = column.add<Row>();
  auto& label = row.add<Label>("short");
  auto& other = column.add<Row>();
  box(other, {10, 10});
  other.fit(Fit::begin, Fit::begin);
  stage.frame();
  const uint64_t before = stage.impl().layouts;
  for (int i = 0; i < 3; ++i) stage.frame();
  EXPECT_EQ(stage.impl().layouts, before);

  // Both changes come before one frame and cost one pass: row and column are laid out, other is
  // left alone.
  label.set_text("a longer text");
  label.set_text("an even longer text");
  stage.frame();
  EXPECT_EQ(stage.impl().layouts, before + 2) << "each container on the way up, once";
}

TEST_F(LayoutTest, NeedsAreToldBeforeTheLayout) {
  auto& column = screen.add<Column>();
  auto& label = column.add<Label>("x");
  stage.frame();
  int told = 0;
  // Runs before the column is laid out, so the smaller font counts within the same frame. The
  // first call comes from the new text, the second from the new font size.
  column.on_needs_changed.connect([&] {
    ++told;
    if (column.minimum_width() > 200) label.override_font_size("font_size", 8);  // a screen that makes its text fit
  });
  label.set_text("A text that is too long for this screen at its usual size");
  stage.frame();
  EXPECT_EQ(told, 2);
  EXPECT_EQ(column.size().x, label.size().x);
  stage.frame();
  EXPECT_EQ(told, 2);
}

TEST_F(LayoutTest, ScrollsWhatIsTooLong) {
  auto& scroll = screen.add<Scroll>();
  scroll.set_size({200, 100});
  auto& column = scroll.add<Column>(0);
  std::vector<Button*> buttons;
  for (int i = 0; i < 10; ++i) {
    buttons.push_back(&column.add<Button>());
    buttons.back()->set_minimum({10, 30});
  }
  int pressed = 0, scrolled = 0;
  buttons[1]->on_pressed.connect([&] { ++pressed; });
  scroll.on_scrolled.connect([&] { ++scrolled; });
  // Ten buttons of 30 make 300, of which 100 are in view, so 200 are left to scroll.
  stage.settle();
  EXPECT_EQ(scroll.scroll_range(), Vec2(0, 200));
  EXPECT_EQ(column.size().x, 192) << "beside the bar";
  EXPECT_EQ(stage.control_at({50, 150}), nullptr) << "what is cut off takes no pointer";

  InputEvent wheel;
  wheel.type = InputEvent::Type::wheel;
  wheel.relative = {0, -1};
  stage.move_pointer({50, 50});
  stage.input(wheel);
  EXPECT_EQ(scroll.scroll().y, 60);

  buttons[9]->grab_focus();
  stage.frame();
  EXPECT_EQ(scroll.scroll().y, 200) << "it follows the focus";

  scroll.set_scroll({});
  stage.frame();
  const auto touch = [&](InputEvent::Type type, Vec2 at, bool down) {
    InputEvent event;
    event.type = type;
    event.position = at;
    event.pressed = down;
    stage.input(event);
  };
  // With the list at the top, y 45 lies in buttons[1], which spans 30 to 60.
  touch(InputEvent::Type::touch, {50, 45}, true);
  touch(InputEvent::Type::touch, {50, 45}, false);
  EXPECT_EQ(pressed, 1);
  touch(InputEvent::Type::touch, {50, 45}, true);
  for (int i = 1; i <= 10; ++i) touch(InputEvent::Type::touch_drag, {50, 45.0f - 4 * i}, true);
  touch(InputEvent::Type::touch, {50, 5}, false);
  stage.settle();
  EXPECT_EQ(pressed, 1) << "a dragged list presses nothing";
  EXPECT_NEAR(scroll.scroll().y, 32, 5);
  // The wheel and the focus share one frame, the reset has another, and the drag makes the third.
  EXPECT_EQ(scrolled, 3) << "once a frame";

  // The bar: a press beside its grabber jumps there.
  scroll.set_scroll({});
  stage.frame();
  stage.click(Vec2{196, 95});
  stage.settle();
  EXPECT_EQ(scroll.scroll().y, 200);
}

TEST_F(LayoutTest, TheLongerAxisGetsMoreUnits) {
  struct Case {
    Vec2 pixels, units;
  };
  // The scale is the smaller of width / 1920 and height / 1080. For 1080 by 1920 that is 0.5625,
  // and 1920 / 0.5625 gives 3413.33.
  for (const Case& it :
       {Case{{1920, 1080}, {1920, 1080}}, {{1280, 720}, {1920, 1080}}, {{1080, 1920}, {1920, 3413.33f}}}) {
    stage.set_pixels(it.pixels);
    EXPECT_NEAR(stage.size().x, it.units.x, 0.1f);
    EXPECT_NEAR(stage.size().y, it.units.y, 0.1f);
  }
  auto& deep = screen.add<Row>().add<CanvasLayer>(3).add<Control>();
  deep.cover();
  stage.set_pixels({3840, 1080});
  stage.frame();
  EXPECT_EQ(deep.size(), Vec2(3840, 1080)) << "a canvas layer covers the stage wherever it stands";
  stage.set_unit_scale(2);
  EXPECT_EQ(stage.size(), Vec2(1920, 540));
}

}  // namespace
}  // namespace qm
