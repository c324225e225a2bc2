// The samples of containers, texts and widgets.
#include "app/stage_page.h"
#include "scene/containers.h"
#include "scene/stage.h"
#include "scene/widgets.h"

namespace qm {

namespace {

constexpr Color ROSE = Color::hex("e05563"), LEAF = Color::hex("6fcf7c"), SKY = Color::hex("4aa8e8"),
                AMBER = Color::hex("f5c75a");

// Sets a least size and no place, so that the container around it decides where the block goes and
// how far it grows.
Control& block(Node& parent, Color color, Vec2 least = {24, 18}) {
  auto& made = parent.add<ColorBox>(color);
  made.set_minimum(least);
  return made;
}

void rows_and_columns(Control& into) {
  auto& column = into.add<Column>(6);
  auto& shares = column.add<Row>(4);
  // The stretch shares out width among children that expand, hence the call to expand first. The
  // block with share 2 has its own colour to make the widths easy to compare.
  for (const float share : {1.0f, 2.0f, 3.0f})
    block(shares, share == 2 ? AMBER : SKY).expand(true, false).set_stretch(share);
  auto& fits = column.add<Row>(4);
  // The row takes the height left over in the column. Without that it would be as low as its
  // blocks, and begin, center and end would look alike.
  fits.expand(false, true);
  block(fits, ROSE).fit(Fit::fill, Fit::begin), block(fits, ROSE).fit(Fit::fill, Fit::center);
  block(fits, ROSE).fit(Fit::fill, Fit::end), block(fits, LEAF).expand(true, true);
  // A negative gap makes neighbours overlap: six blocks of 24 with five gaps of -8 take up 104 in
  // all.
  auto& overlapping = column.add<Row>(-8);
  overlapping.set_align(Align::center);
  for (int i = 0; i < 6; ++i) block(overlapping, i % 2 ? SKY : AMBER);
}

void grid_and_flow(Control& into) {
  auto& column = into.add<Column>(8);
  auto& grid = column.add<Grid>(3);
  // Widths alternate between 20 and 34, so each of the three columns holds a narrow and a wide
  // block and has to go by the wider one. Only block 1 asks to expand.
  for (int i = 0; i < 6; ++i) block(grid, i % 3 == 1 ? AMBER : SKY, {20.0f + 14 * (i % 2), 16}).expand(i == 1, false);
  column.add<Separator>();
  auto& flow = column.add<Flow>(5.0f, 5.0f);
  flow.set_align(Align::center);
  // Widths go through 18, 25, 32 and 39. With the gaps the eleven blocks need 353, more than the
  // field's 200, so the flow has to wrap.
  for (int i = 0; i < 11; ++i) block(flow, i % 2 ? LEAF : ROSE, {18.0f + 7 * (i % 4), 16});
}

void centre_and_margin(Control& into) {
  auto& column = into.add<Column>(6);
  auto& center = column.add<Panel>().add<Center>();
  // Asks for height alone. The block is 24 high, which leaves 16 free above and below it.
  center.set_minimum({0, 56});
  block(center, AMBER, {70, 24});
  // One side is much wider than the others, so sides that got mixed up would be seen at once.
  auto& margin = column.add<Panel>().add<Margin>(Sides{24, 4, 4, 4});
  block(margin, LEAF, {0, 30});
}

void scrolling(Control& into) {
  auto& scroll = into.add<Scroll>();
  scroll.set_bars(Scroll::Bar::automatic, Scroll::Bar::automatic);
  auto& column = scroll.add<Column>(2);
  // Long texts and fourteen entries overflow the field of 200 by 130 both ways, which brings out
  // both automatic bars.
  for (int i = 0; i < 14; ++i) column.add<Button>("Entry " + std::to_string(i) + " of a long list that is wide too");
  scroll.set_scroll({0, 60});
}

void labels(Control& into) {
  auto& column = into.add<Column>(3);
  column.add<Label>("Left, as it comes");
  column.add<Label>("In the middle").set_align(Align::center);
  column.add<Label>("ends at the right").set_align(Align::end);
  auto& wrapped =
      column.add<Label>("Wrapped at words: the South Gate has fallen nineteen times, and twenty is a rounder number.");
  wrapped.set_wrap(Wrap::words);
  auto& cut = column.add<Label>(
      "Shortened to two lines: whoever reads this far has found the place where the text ends, nearly, but not quite "
      "yet.");
  // The limit on lines needs wrapping to be on, as the text would otherwise be a single line.
  cut.set_wrap(Wrap::words), cut.set_max_lines(2);
  column.add<Label>("One line that is too long, far too long for its box").set_clip_text(true);
  // The accented letters show whether the change to upper case also works beyond plain ASCII.
  column.add<Label>("upper case: árbol, über").set_uppercase(true);
}

void title(Control& into) {
  auto& column = into.add<Column>(0);
  auto& title = column.add<Label>("Quillmark");
  title.set_align(Align::center);
  title.override_font_size("font_size", 44);
  title.override_color("font_color", AMBER);
  title.override_number("outline_size", 8), title.override_color("outline_color", {0.02f, 0.015f, 0.06f});
  title.override_number("shadow_offset_x", 2), title.override_number("shadow_offset_y", 4);
  title.override_color("shadow_color", {0, 0, 0, 0.7f});
  // The colour tag sits inside the bold one, which tests nested tags as well as single ones.
  auto& rich = column.add<RichText>(
      "[b]Guard 3[/b] and [color=#e05563]burn[/color], in [b][color=#6fcf7c]one[/color][/b] text that wraps where it "
      "has to.");
  rich.set_minimum({0, 44});
  // Signs from many blocks of Unicode. One that no font covers stands out here.
  auto& signs = column.add<Label>(
      "· × − — … → • › “ ” ↻ √ ∞ ⊘ ⏱ ⏻ ① ▣ ▤ ▲ "
      "▼ ◆ ◇ ◈ ◧ ◫ ★ ☠ ♥ ♨ ⚔ ⚙ ⚡ ⛨ ✋ ✖ ✚ ✦ ✶ ❄ 📜");
  signs.set_wrap(Wrap::words);
}

void buttons(Control& into) {
  auto& column = into.add<Column>(8);
  auto& first = column.add<Row>(8);
  first.add<Button>("Plain").tooltip = "A tooltip\nin two lines";
  first.add<Button>("Primary").set_variation("ButtonPrimary");
  first.add<Button>("Disabled").set_disabled(true);
  auto& second = column.add<Row>(8);
  // The shared group name ties the three together, so pressing one releases the others.
  for (const char* name : {"One", "of", "a group"}) second.add<Button>(name).set_exclusive("stage page");
  // Presses the middle button one frame later, when the page has been built. It is found by its
  // place in the row, and the cast holds because only buttons are added there. The lambda keeps a
  // reference to the row itself, which outlives this function.
  second.children()[1]->as_control()->next_frame_call(
      [&second] { static_cast<Button&>(*second.children()[1]).set_pressed(true); });
  auto& third = column.add<Row>(8);
  auto& icon = third.add<Button>("Icon");
  icon.set_icon(radial_gradient({{0, {1, 1, 1}}, {0.7f, AMBER}, {1, AMBER.with_alpha(0)}}, 32), 18);
  auto& focused = third.add<Button>("Focused");
  // Focus has to wait for the next frame: while the samples are being filled, the page is not yet
  // part of the stage.
  focused.next_frame_call([&focused] { focused.grab_focus(); });
  auto& clipped = third.add<Button>("Too long for its box");
  clipped.set_clip_text(true), clipped.expand(true, false);
}

void fields(Control& into) {
  auto& grid = into.add<Grid>(2, 8.0f, 8.0f);
  // Hands the control over to the grid and lets it fill its column's width. The caller's pointer
  // is empty afterwards, so the settings below are made before each call.
  const auto add = [&](std::unique_ptr<Control> made) {
    grid.adopt(std::move(made)).as_control()->expand(true, false);
  };
  auto cleared = std::make_unique<TextField>("Ysolde");
  cleared->set_clear_button(true);
  add(std::move(cleared));
  add(std::make_unique<TextField>("", "Placeholder"));
  auto masked = std::make_unique<TextField>("secret");
  masked->set_masked(true);
  add(std::move(masked));
  auto fixed = std::make_unique<TextField>("read only");
  fixed->set_read_only(true);
  add(std::move(fixed));
  auto drop = std::make_unique<DropDown>();
  for (const char* entry : {"Empire", "Forge", "Wild", "Veil", "Primordials", "Corsairs"}) drop->add_entry(entry);
  add(std::move(drop));
  add(std::make_unique<Separator>());
  auto bar = std::make_unique<ProgressBar>(), endless = std::make_unique<ProgressBar>();
  bar->set_value(0.62f), endless->set_endless(true);
  add(std::move(bar)), add(std::move(endless));
}

// Red chips may be dragged into the green slot; the blue one in front of it refuses and lets them through.
void dragging(Control& into) {
  auto& place = into.add<Control>();
  auto& slot = place.add<ColorBox>(LEAF.darkened(0.4f));
  slot.set_rect({110, 10, 80, 50});
  // Takes whatever carries a value and refuses an empty one. The value itself is never looked at.
  slot.drag.accepts = [](Vec2, const std::any& data) { return data.has_value(); };
  // The brighter colour marks a drop that arrived, and it stays, as nothing sets it back.
  slot.drag.drop = [&slot](Vec2, const std::any&) { slot.set_color(LEAF); };
  // Covers the slot's lower right part, from (150, 30) to (190, 60), and has no drag functions of
  // its own. A chip let go there has to reach the slot beneath.
  place.add<ColorBox>(SKY.with_alpha(0.5f)).set_rect({150, 30, 60, 40});
  auto& chip = place.add<ColorBox>(ROSE);
  chip.set_rect({10, 20, 40, 30});
  chip.cursor = Cursor::drag;
  chip.drag.start = [](Vec2) {
    auto preview = std::make_unique<ColorBox>(ROSE.with_alpha(0.7f));
    preview->set_size({40, 30});
    // The stage takes over the preview. It is as large as the chip, and (20, 15) is its middle,
    // the point that goes with the pointer.
    Stage::get().set_drag_preview(std::move(preview), {20, 15});
    // Any value would do; it is there because the slot accepts only data that is not empty.
    return std::any(1);
  };
}

}  // namespace

// The sizes are minimums, chosen so that texts wrap, bars appear and free space is left to divide.
// Another size can hide what a sample is meant to show.
std::vector<StageSample> widget_samples() {
  return {{"Row, Column: stretch, fit, gap", {210, 130}, rows_and_columns},
          {"Grid, Flow", {200, 130}, grid_and_flow},
          {"Center, Margin, Panel", {150, 130}, centre_and_margin},
          {"Scroll", {200, 130}, scrolling},
          {"Label", {290, 180}, labels},
          {"Outline, shadow, rich text, signs", {290, 160}, title},
          {"Button", {290, 110}, buttons},
          {"TextField, DropDown, ProgressBar", {300, 130}, fields},
          {"Drag and drop", {220, 76}, dragging}};
}

}  // namespace qm
