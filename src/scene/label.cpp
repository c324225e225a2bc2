/*
 * Shows plain and marked-up text, each widget with one cached layout that serves measuring as well
 * as drawing. Both go through _layout(), which builds the text anew when the width differs from
 * the cached one. Setters and theme changes write -1 there to mark the layout as stale, so a new
 * setting that affects the text has to do the same. The reference that _layout() returns is to the
 * cache, whose content changes with the next rebuild.
 */
#include <algorithm>

#include "base/text.h"
#include "scene/widgets.h"

namespace qm {

namespace {

// In a control 100 wide, a text of 60 leaves 40 spare: it starts at 20 when centred and at 40 when
// aligned to the end.
float shift_in(Align align, float spare) {
  return align == Align::center ? spare / 2 : align == Align::end ? spare : 0;
}

}  // namespace

// ---- Label ----

Label::Label(std::string text) : _text(std::move(text)) {
  kind = "Label";
  pointer = Pointer::ignore;
}

void Label::_changed() {
  _cached_width = -1;
  redraw();
  needs_changed();
}
void Label::look_changed() { _cached_width = -1; }

void Label::set_text(std::string text) {
  if (text == _text) return;
  _text = std::move(text);
  _changed();
}
void Label::set_align(Align horizontal, Align vertical) {
  if (horizontal == _align_x && vertical == _align_y) return;
  _align_x = horizontal, _align_y = vertical;
  // Alignment is one of the layout's options, so the layout is stale, but no new measuring is
  // asked for, unlike in _changed().
  _cached_width = -1;
  redraw();
}
void Label::set_wrap(Wrap wrap) { _wrap = wrap, _changed(); }
void Label::set_clip_text(bool on, bool ellipsis) { _clip_text = on, _ellipsis = ellipsis, _changed(); }
void Label::set_max_lines(int lines) { _max_lines = lines, _changed(); }
void Label::set_uppercase(bool on) { _uppercase = on, _changed(); }
void Label::set_line_spacing(float pixels) { _spacing = pixels, _changed(); }
int Label::line_count() const { return _layout(size().x).lines(); }

// A text that neither wraps nor is cut looks the same at every width: one layout serves for measuring and drawing.
const TextLayout& Label::_layout(float width) const {
  if (_wrap == Wrap::none && !_clip_text) width = 0;
  if (width == _cached_width) return _cached;
  TextLayout::Options options;
  options.width = width;
  options.wrap = _wrap;
  options.align = _align_x;
  options.max_lines = _max_lines;
  options.ellipsis = _clip_text && _ellipsis;
  options.line_spacing = _spacing;
  const TextStyle style = theme_text();
  const std::string shown = _uppercase ? upper(_text) : _text;
  _cached = TextLayout(shown, style, options);
  if (_clip_text && !_ellipsis && _cached.lines() == 1 && width > 0 && _cached.size().x > width) {
    size_t fits = _cached.character_at(width);
    // The character found may end beyond the edge. If the caret after 6 characters is at 53 and
    // the width is 50, 5 are kept.
    if (fits > 0 && _cached.caret_x(fits) > width) --fits;
    _cached = TextLayout(cut(shown, 0, fits), style, options);
  }
  _cached_width = width;
  return _cached;
}

// A label that wraps or clips asks for no width of its own, so it can be made narrower than its
// text.
float Label::content_width() const { return _wrap == Wrap::none && !_clip_text ? _layout(0).size().x : 0; }
float Label::content_height(float width) const { return _layout(width).size().y; }

void Label::draw(Canvas& canvas) {
  if (_text.empty()) return;
  const TextLayout& layout = _layout(size().x);
  // _layout() has to run first, as it sets _cached_width. At 0 the layout had no width to align
  // within, so the text is moved here; otherwise the layout has aligned it.
  const float x = _cached_width == 0 ? shift_in(_align_x, size().x - layout.size().x) : 0;
  canvas.text(layout, {x, shift_in(_align_y, size().y - layout.size().y)}, theme_text());
}

// ---- Rich text ----

RichText::RichText(std::string markup) : _text(std::move(markup)) {
  kind = "RichText";
  pointer = Pointer::ignore;
}

void RichText::_changed() {
  _cached_width = -1;
  redraw();
  needs_changed();
}
void RichText::look_changed() { _cached_width = -1; }

void RichText::set_text(std::string markup) {
  if (markup == _text) return;
  _text = std::move(markup);
  _changed();
}
void RichText::append(std::string_view markup) {
  _text += markup;
  _changed();
}
std::string RichText::plain_text() const { return strip_markup(_text); }
void RichText::set_align(Align align) { _align = align, _changed(); }
void RichText::set_wrap(bool on) { _wrap = on, _changed(); }

TextStyle RichText::_style() const {
  TextStyle style = theme_text("default_color");
  style.font = theme_font("normal_font");
  style.size = theme_font_size("normal_font_size");
  // A theme without a bold font returns its default one. Bold text then uses the label's own font with a heavier
  // weight.
  if (FontRef bold = theme_font("bold_font"); bold != theme_font("font")) style.bold = std::move(bold);
  style.bold_size = theme_font_size("bold_font_size");
  return style;
}

const TextLayout& RichText::_layout(float width) const {
  // Unwrapped text is laid out without a width, so resizing the control keeps the cached layout.
  if (!_wrap) width = 0;
  if (width == _cached_width) return _cached;
  TextLayout::Options options;
  options.width = width;
  options.wrap = _wrap ? Wrap::words_or_letters : Wrap::none;
  options.align = _align;
  options.markup = true;
  _cached = TextLayout(_text, _style(), options);
  _cached_width = width;
  return _cached;
}

float RichText::content_width() const { return _wrap ? 0 : _layout(0).size().x; }
float RichText::content_height(float width) const { return _layout(width).size().y; }

void RichText::draw(Canvas& canvas) {
  if (_text.empty()) return;
  const TextLayout& layout = _layout(size().x);
  // Wrapped text has been aligned by its layout already; shifting it here as well would move it
  // twice.
  const float x = _wrap ? 0 : shift_in(_align, size().x - layout.size().x);
  canvas.text(layout, {x, 0}, _style());
}

}  // namespace qm
