/*
 * Draws a lane's title and rule as one picture that lies on the table. The setters only store
 * values and mark the picture stale; the next draw composes it anew, so several changes before it
 * cost one rendering. Composing searches a font size for each text and lays both out around a
 * middle line, then draw maps the picture through the eye.
 */
#include "ui/table/lane_title3d.h"

#include "scene/stage.h"
#include "scene/viewport.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color TEXT_EDGE{0, 0.02f, 0.04f, 0.9f};

TextStyle written(int weight, float size, Color color, float outline) {
  TextStyle style;
  style.font = GlyphFonts::display_font(weight);
  style.size = size, style.color = color, style.outline = outline / 2, style.outline_color = TEXT_EDGE;
  return style;
}

TextLayout laid_out(const std::string& text, const TextStyle& style, float width) {
  return {text, style, {.width = width, .wrap = Wrap::words, .align = Align::center}};
}

}  // namespace

LaneTitle3D::LaneTitle3D(const TableEye& eye, Vec3 middle, float wide) : width(wide), _eye(eye), _middle(middle) {
  pointer = Pointer::ignore;
  cover();
}

// The largest text that fits. The band has cut corners, so taller blocks must be narrower.
LaneTitle3D::Block LaneTitle3D::_block(const std::string& text, int most, int least, int weight) const {
  constexpr float FULL_WIDTH = 0.2f, CORNERS = 1.8f;  // up to this height; width lost for each unit above it
  for (int size = most;; --size) {
    const Vec2 taken =
        laid_out(text, written(weight, static_cast<float>(size), {}, 0), width / HEADER_PIXEL).size() * HEADER_PIXEL;
    // A block 0.3 units high is 0.1 above the limit and loses 1.8 * 0.1 = 0.18 units of width.
    const float room = width - CORNERS * std::max(taken.y - FULL_WIDTH, 0.0f);
    // The least size is returned even when it does not fit, which also ends the loop, so most must
    // not be below least.
    if ((taken.y <= HEADER_HALF_HEIGHT && taken.x <= room) || size == least) return {taken, size};
  }
}

void LaneTitle3D::set_title(std::string text, Color tint) {
  title = std::move(text);
  _color = tint.lightened(0.45f).with_alpha(1), _rule_color = tint.lightened(0.8f).with_alpha(0.9f);
  _stale = true, redraw();
}
void LaneTitle3D::set_rule(std::string text) {
  rule = std::move(text);
  _stale = true, redraw();
}
void LaneTitle3D::set_lit(bool on) {
  if (std::exchange(_lit, on) != on) _stale = true, redraw();
}
void LaneTitle3D::set_focused(bool on) {
  if (std::exchange(_focused, on) != on) _stale = true, redraw();
}

void LaneTitle3D::_compose() {
  constexpr float TITLE_EDGE = 5, RULE_EDGE = 4;
  const float room = width / HEADER_PIXEL;
  // Focus outranks the pointer for the title, while the rule reacts to the pointer alone.
  const Color head = _focused ? UITheme::ACCENT
                     : _lit   ? _color.lightened(0.45f).with_alpha(1)
                              : _color,
              line = _lit ? _color.lightened(0.75f).with_alpha(1) : _rule_color;
  const TextStyle large = written(TITLE_WEIGHT, static_cast<float>(title_block().font), head, TITLE_EDGE),
                  small = written(RULE_WEIGHT, static_cast<float>(rule_block().font), line, RULE_EDGE);
  const TextLayout above = laid_out(title, large, room), below = laid_out(rule, small, room);
  // Both halves take the height of the taller text, so the seam stays in the middle. With texts 40
  // and 60 high, half is 65: the title starts at 25 and the rule at 65.
  const float half = std::max(above.size().y, below.size().y) + TITLE_EDGE;
  Control page;
  page.on_draw.connect([&](Canvas& canvas) {
    canvas.text(above, {0, half - above.size().y}, large);
    canvas.text(below, {0, half}, small);
  });
  const Vec2 pixels{room, half * 2};
  // Scale of the picture for the size at which it is seen; a distant lane still gets one pixel for
  // each pixel of text.
  const float shown = HEADER_PIXEL * _eye.pixels_a_unit(_middle) * Stage::get().pixels_a_unit();
  _picture = compose(page, pixels, pixels * std::max(shown, 1.0f));
  _size = pixels * HEADER_PIXEL;
}

void LaneTitle3D::draw(Canvas& canvas) {
  if (title.empty() && rule.empty()) return;
  if (std::exchange(_stale, false)) _compose();
  std::vector<Vertex> corners;
  _eye.add_lying(corners, placed_at(_middle), _size);
  canvas.triangles(corners, _picture);
}

}  // namespace qm
