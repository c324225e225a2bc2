/*
 * Builds styled labels, boxes and buttons, adds each to a given node and returns a reference for
 * further settings. The node owns the part, so a reference is good only as long as the part stays
 * there. Both kinds of titled box differ in their background and share titled_column(), which
 * returns the column that takes the content.
 */
#include "ui/detail/info_parts.h"

#include "ui/scenery/card_ground.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float TITLE = 18;

Sides inside() {
  const float x = TouchKit::scaled(24), y = TouchKit::scaled(16);
  return {x, y, x, y};
}

// The title goes in first, so whatever a caller adds to the returned column follows below it.
Column& titled_column(Panel& box, std::string title, Color color) {
  Column& column = box.add<Column>(8);
  column.adopt(UITheme::text_label(std::move(title), TITLE, color, 700));
  return column;
}

}  // namespace

Label& InfoParts::line(Node& in, std::string text, float size, Color color) {
  Label& label = in.adopt(UITheme::text_label(std::move(text), size, color));
  label.set_align(Align::begin, Align::center);
  return label;
}

// Wrapped text takes its width from its container, hence the horizontal expansion; its height
// follows from the lines.
Label& InfoParts::wrapped(Node& in, std::string text, float size, Color color) {
  Label& label = in.adopt(UITheme::text_label(std::move(text), size, color));
  label.set_wrap(Wrap::words);
  label.expand(true, false);
  return label;
}

RichText& InfoParts::rich(Node& in, std::string markup, float size) {
  RichText& text = in.add<RichText>(std::move(markup));
  text.pointer = Pointer::ignore;
  // Normal and bold text have separate sizes. Setting just one would leave the bold words of a
  // line at another size.
  for (const char* font : {"normal_font_size", "bold_font_size"}) text.override_font_size(font, size);
  text.expand(true, false);
  return text;
}

Column& InfoParts::section(Node& in, std::string title, Color color) {
  Panel& box = in.add<Panel>(PanelArt::style("panel", "steel", "normal", inside()));
  box.pointer = Pointer::pass;
  box.expand(true, false);
  return titled_column(box, std::move(title), color);
}

// The margins are set while the style is still at hand, since the panel takes over the pointer.
Column& InfoParts::ground(Node& in, std::string title, std::string_view faction) {
  auto style = std::make_shared<CardGround>(faction);
  style->content = inside();
  Panel& box = in.add<Panel>(std::move(style));
  box.pointer = Pointer::pass;
  box.expand(true, false);
  return titled_column(box, std::move(title), UITheme::faction_color(faction));
}

// One color gives all three tones: darkened for the fill, as it is for the border, lightened for
// the text. The tag keeps to the start of its row instead of filling it.
Panel& InfoParts::tag(Node& in, std::string text, Color color) {
  auto style = UITheme::flat_box(color.darkened(0.6f), color, 1, 6);
  style->content = {10, 3, 10, 3};
  Panel& box = in.add<Panel>(std::move(style));
  box.pointer = Pointer::ignore;
  box.fit(Fit::begin, Fit::center);
  box.adopt(UITheme::text_label(std::move(text), 16, color.lightened(0.45f), 700));
  return box;
}

Button& InfoParts::button(Node& in, std::string text, std::function<void()> pressed, Vec2 least,
                          std::string_view variant) {
  Button& made = in.adopt(UITheme::button(std::move(text), variant, std::move(pressed)));
  made.set_minimum(least);
  made.override_font_size("font_size", 18);
  return made;
}

}  // namespace qm
