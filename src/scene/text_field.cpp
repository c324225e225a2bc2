#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "scene/clipboard.h"
#include "scene/widgets.h"

namespace qm {

namespace {
constexpr const char* MASK = "•";
constexpr const char* CROSS = "×";
}  // namespace

TextField::TextField(std::string text, std::string placeholder)
    : _text(std::move(text)), _placeholder(std::move(placeholder)) {
  kind = "TextField";
  focus_mode = FocusMode::all;
  cursor = Cursor::text;
  _caret = _anchor = _length();
  on_focus_gained.connect([this] { _blink = 0, updates(true); });
  on_focus_lost.connect([this] { _anchor = _caret, updates(false); });
}

// Settings

void TextField::set_text(std::string text) {
  if (text == _text) return;
  const bool at_end = _caret == _length();
  _text = std::move(text);
  if (at_end) _caret = _anchor = _length();
  _caret = std::min(_caret, _length());
  _anchor = std::min(_anchor, _length());
  redraw();
}
void TextField::set_masked(bool on) { _masked = on, redraw(); }
void TextField::set_read_only(bool on) { _read_only = on, redraw(); }
void TextField::set_max_length(int characters) { _max_length = characters; }
void TextField::set_clear_button(bool on) { _clear_button = on, redraw(); }

void TextField::select_all() {
  _anchor = 0, _caret = _length();
  redraw();
}
std::string TextField::selected_text() const {
  return cut(_text, std::min(_caret, _anchor), std::abs(_caret - _anchor));
}

int TextField::_length() const { return static_cast<int>(length(_text)); }

// Typing

void TextField::input(InputEvent& event) {
  using Type = InputEvent::Type;
  if (event.type == Type::key && event.pressed) return _key(event);
  if (event.type == Type::text) {
    event.take();
    return _insert(event.text);
  }
  if (event.type != Type::mouse_button && event.type != Type::motion) return;
  const auto character_here = [&] {
    const Shown shown = _shown();
    return shown.first + static_cast<int>(shown.layout.character_at(event.position.x - shown.x));
  };
  if (event.left_press()) {
    if (_clear_button && !_read_only && !_text.empty() && _clear_button_place().contains(event.position)) {
      select_all();
      return _replace_selection("");
    }
    if (event.double_press) return select_all();
    _move_caret(character_here(), event.shift);
    _selecting = true;
  } else if (event.left_release()) {
    _selecting = false;
  } else if (event.type == Type::motion && _selecting) {
    _move_caret(character_here(), true);
  }
}

void TextField::_key(InputEvent& event) {
  if (event.key == Key::insert && event.control) event.key = Key('c');
  if (event.key == Key::insert && event.shift) event.key = Key('v'), event.control = true;
  if (event.key == Key::del && event.shift) event.key = Key('x'), event.control = true;
  const int low = std::min(_caret, _anchor), high = std::max(_caret, _anchor);
  const bool some = low != high, words = event.control || event.alt;
  event.take();
  switch (event.key) {
    case Key::left:
    case Key::right: {
      const int step = (event.key == Key::right) != _runs_left() ? 1 : -1;
      int to = words ? _word_edge(_caret, step) : _beside(_caret, step);
      if (some && !event.shift) to = step > 0 ? high : low;
      return _move_caret(to, event.shift);
    }
    case Key::home: return _move_caret(0, event.shift);
    case Key::end: return _move_caret(_length(), event.shift);
    case Key::backspace:
      if (!some) _anchor = words ? _word_edge(_caret, -1) : std::max(0, _caret - 1);
      return _replace_selection("");
    case Key::del:
      if (!some) _anchor = words ? _word_edge(_caret, 1) : _beside(_caret, 1);
      return _replace_selection("");
    case Key::enter:
    case Key::keypad_enter: return on_submitted.emit(std::string(_text));
    default: break;
  }
  if (event.control && event.key == Key('a')) return select_all();
  if (event.control && event.key == Key('v')) return _insert(clipboard_text());
  if (event.control && (event.key == Key('c') || event.key == Key('x'))) {
    if (!some || _masked) return;  // a password never leaves its field
    copy_to_clipboard(selected_text());
    if (event.key == Key('x')) _replace_selection("");
    return;
  }
  // Letters arrive as typed text; other keys are left to other controls.
  const int code = static_cast<int>(event.key);
  event.taken = code >= static_cast<int>(Key::space) && code < 127 && !event.control && !event.alt;
}

void TextField::_insert(std::string_view typed) {
  std::string clean;
  for (const char32_t point : code_points(typed))
    if (point >= ' ' && point != 127) append_utf8(clean, point);
  if (_max_length > 0) clean = cut(clean, 0, std::max(0, _max_length - _length() + std::abs(_caret - _anchor)));
  if (!clean.empty()) _replace_selection(clean);
}

void TextField::_replace_selection(std::string_view by) {
  if (_read_only) {
    _anchor = _caret;
    return;
  }
  const int low = std::min(_caret, _anchor), high = std::max(_caret, _anchor);
  if (low == high && by.empty()) return;
  _text = cut(_text, 0, low) + std::string(by) + cut(_text, high);
  _caret = _anchor = low + static_cast<int>(length(by));
  _blink = 0;
  redraw();
  on_changed.emit(std::string(_text));  // a copy: the listener may set another text
}

void TextField::_move_caret(int to, bool selecting) {
  _caret = std::clamp(to, 0, _length());
  if (!selecting) _anchor = _caret;
  _blink = 0;
  redraw();
}

// Whether the text runs right to left, as in Arabic and Hebrew. The left arrow then moves forward.
bool TextField::_runs_left() const {
  const TextLayout whole(_visible_text(), theme_text(), {});
  return whole.caret_x(0) > whole.caret_x(static_cast<size_t>(_length()));
}

// The next place for the caret: not between a letter and its marks.
int TextField::_beside(int from, int step) const {
  const std::vector<char32_t> signs = code_points(_text);
  const int count = static_cast<int>(signs.size());
  do from += step;
  while (from > 0 && from < count && is_mark(signs[from]));
  return std::clamp(from, 0, count);
}

int TextField::_word_edge(int from, int step) const {
  const std::vector<char32_t> signs = code_points(_text);
  const int count = static_cast<int>(signs.size());
  const auto space_beside = [&](int at) { return signs[step > 0 ? at : at - 1] == ' '; };
  const auto inside = [&](int at) { return step > 0 ? at < count : at > 0; };
  while (inside(from) && space_beside(from)) from += step;
  while (inside(from) && !space_beside(from)) from += step;
  return from;
}

void TextField::update(double dt) {
  const double before = _blink;
  _blink += dt;
  if (std::floor(before * 2) != std::floor(_blink * 2)) redraw();
}

// Drawing

std::string TextField::_visible_text() const {
  if (!_masked) return _text;
  std::string dots;
  for (int i = _length(); i > 0; --i) dots += MASK;
  return dots;
}

Rect TextField::_clear_button_place() const { return {size().x - size().y, 0, size().y, size().y}; }

// A text longer than the field shows the part around the caret, in whole characters.
TextField::Shown TextField::_shown() const {
  const Sides inside = theme_style("normal")->content;
  const TextStyle style = theme_text();
  const std::string all = _visible_text();
  Shown shown;
  shown.x = inside.left;
  shown.room = size().x - inside.left - (_clear_button && !_text.empty() ? _clear_button_place().size.x : inside.right);
  const TextLayout whole(all, style, {});
  std::vector<float> widths{0};  // up to each character as it is read, whichever way it runs
  for (const TextLayout::Cell& cell : whole.cells()) widths.push_back(widths.back() + std::abs(cell.end - cell.begin));
  widths.resize(static_cast<size_t>(_length()) + 1, widths.back());
  _first = std::min(_first, _caret);
  while (_first < _caret && widths[_caret] - widths[_first] > shown.room) ++_first;
  while (_first > 0 && widths.back() - widths[_first - 1] <= shown.room) --_first;
  int last = _length();
  while (last > _first && widths[last] - widths[_first] > shown.room) --last;
  shown.first = _first;
  shown.text = cut(all, _first, last - _first);
  shown.layout = TextLayout(shown.text, style, {});
  return shown;
}

float TextField::content_width() const { return theme_style("normal")->content.total().x; }
float TextField::content_height(float) const {
  const TextStyle style = theme_text();
  return theme_style("normal")->content.total().y + (style.font ? style.font->line_height(style.size) : style.size);
}

void TextField::draw(Canvas& canvas) {
  canvas.style(*theme_style(_read_only ? "read_only" : "normal"), {{}, size()});
  const bool focus = has_focus();
  if (focus) canvas.style(*theme_style("focus"), {{}, size()});
  const Shown shown = _shown();
  TextStyle style = theme_text(_read_only ? "read_only_color" : "font_color");
  const float high = style.font ? style.font->line_height(style.size) : style.size, top = (size().y - high) / 2;
  const auto x_of = [&](int character) {
    return shown.x + shown.layout.caret_x(static_cast<size_t>(std::max(0, character - shown.first)));
  };
  const int from = std::min(_caret, _anchor) - shown.first, to = std::max(_caret, _anchor) - shown.first;
  for (const auto& [left, right] : shown.layout.stretches(std::max(from, 0), focus ? std::max(to, 0) : 0))
    canvas.rect({shown.x + left, top, right - left, high}, theme_color("selection_color", {1, 1, 1, 0.25f}));
  if (_text.empty()) {
    style.color = theme_color("placeholder_color", style.color.with_alpha(0.5f));
    TextLayout::Options options;
    options.width = std::max(1.0f, shown.room), options.ellipsis = true;
    canvas.text(TextLayout(_placeholder, style, options), {shown.x, top}, style);
  } else {
    canvas.text(TextLayout(shown.text, style, {}), {shown.x, top}, style);
  }
  if (focus && !_read_only && std::fmod(_blink, 1.0) < 0.5)
    canvas.rect({x_of(_caret) - 0.5f, top, 1.5f, high}, theme_color("caret_color", style.color));
  if (!_clear_button || _read_only || _text.empty()) return;
  style.color = theme_color("clear_button_color", style.color);
  const TextLayout cross(CROSS, style, {});
  canvas.text(cross, _clear_button_place().center() - cross.size() * 0.5f, style);
}

}  // namespace qm
