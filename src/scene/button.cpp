/*
 * Measures, draws and operates a button made of a text, an optional value below it and an optional
 * icon. Setters ask for a redraw and, where the size may change, for a new measurement. Pointer
 * events and press() both go through _go_down() and _fire(), so their signals come in the same
 * order: any_down, on_down, on_up, on_toggled, on_pressed. Buttons of one exclusive group find
 * each other through Stage and release the others when one is pressed.
 */
#include <algorithm>

#include "scene/stage.h"
#include "scene/widgets.h"

namespace qm {

Signal<Button&> Button::any_down;

Button::Button(std::string text, std::function<void()> pressed) : _text(std::move(text)) {
  kind = "Button";
  focus_mode = FocusMode::all;
  if (pressed) on_pressed.connect(std::move(pressed));
  // The look depends on hovered(), and a recording is kept until a redraw is asked for.
  on_pointer_entered.connect([this] { redraw(); });
  on_pointer_left.connect([this] { redraw(); });
}

// Contents

void Button::set_text(std::string text) {
  if (text == _text) return;
  _text = std::move(text);
  look_changed();
  redraw();
  needs_changed();
}
// Keeps the cached layout, which holds only _text.
void Button::set_value(std::string text) {
  if (text == _value) return;
  _value = std::move(text);
  redraw();
  needs_changed();
}
void Button::set_icon(TextureRef icon, float size) {
  _icon = std::move(icon), _icon_size = size;
  redraw();
  needs_changed();
}
void Button::set_icon_above(bool on) { _icon_above = on, redraw(), needs_changed(); }
void Button::set_text_align(Align align) { _align = align, redraw(); }
void Button::set_clip_text(bool on) { _clip_text = on, look_changed(), redraw(), needs_changed(); }

void Button::set_wrap(Wrap wrap) { _wrap = wrap, redraw(), needs_changed(); }

void Button::look_changed() { _cached_valid = false; }

// The text on one line in the theme's own style, for measuring only. It is laid out again on the
// first call after look_changed().
const TextLayout& Button::_layout() const {
  if (!_cached_valid) _cached = TextLayout(_text, theme_text(), {});
  _cached_valid = true;
  return _cached;
}

// The text's layout in a button of `width`. Lines align within the widest one, so that the icon is right beside them.
TextLayout Button::_fitted(float width, const TextStyle& style) const {
  TextLayout::Options options;
  if (_clip_text || _wrap != Wrap::none) {
    const float beside =
        theme_style("normal")->content.total().x + (_icon_above ? 0 : _icon_room().x) + room_beside_text();
    // Stays at 1 or more, even when margins and icon leave no room.
    options.width = std::max(1.0f, width - beside);
    options.ellipsis = _clip_text;
    options.wrap = _wrap;
    TextLayout text(_text, style, options);
    if (text.lines() < 2) return text;
    // The first pass finds the line breaks; this one aligns the lines. If the widest of them takes
    // 120 of 200 pixels, they are aligned within 120.
    options.width = text.size().x;
  }
  options.align = _align;
  return TextLayout(_text, style, options);
}

TextStyle Button::_value_style() const {
  constexpr float SMALLER = 0.9f, LARGEST = 18;
  TextStyle style = theme_text("value_color");
  // Size 16 gives 14.4 and so 14; size 24 gives 21.6, then 22, and is held at 18.
  style.size = std::min(std::round(style.size * SMALLER), LARGEST);
  if (_disabled) style.color = theme_color("font_disabled_color", style.color);
  return style;
}

TextLayout Button::_value_layout(float width) const {
  TextLayout::Options options;
  // Width 0, as content_width() passes it, asks for the value's natural width, so nothing wraps.
  options.align = _align, options.wrap = width > 0 ? _wrap : Wrap::none;
  if (options.wrap != Wrap::none) options.width = width - theme_style("normal")->content.total().x;
  TextLayout value(_value, _value_style(), options);
  if (options.width <= 0) return value;
  options.width = value.size().x;  // as wide as its lines
  return TextLayout(_value, _value_style(), options);
}

Vec2 Button::_icon_room() const {
  if (!_icon) return {};
  const Vec2 picture = _icon->size();
  // Scales the longer side to _icon_size and keeps the proportions: 64 x 32 at size 24 becomes 24
  // x 12. The 1 prevents a division by zero for an empty picture.
  const Vec2 shown = _icon_size > 0 ? picture * (_icon_size / std::max({1.0f, picture.x, picture.y})) : picture;
  // The gap counts only beside a text. Drawing code subtracts it again to get the picture's own
  // width.
  return {shown.x + (_text.empty() ? 0 : theme_number("icon_gap", 6)), shown.y};
}

float Button::content_width() const {
  // A text that may be cut or wrapped asks for no width, so that the button can be narrower than
  // it.
  float text = _clip_text || _wrap != Wrap::none || _text.empty() ? 0 : _layout().size().x;
  if (!_value.empty() && _wrap == Wrap::none) text = std::max(text, _value_layout(0).size().x);
  return theme_style("normal")->content.total().x + _icon_room().x + text + room_beside_text();
}
float Button::content_height(float width) const {
  float text = 0;
  // With neither text nor value, the empty text's layout still counts for the height.
  if (!_text.empty() || _value.empty())
    text = (_wrap == Wrap::none ? _layout() : _fitted(width, theme_text())).size().y;
  if (!_value.empty()) text += _value_layout(width).size().y;
  return theme_style("normal")->content.total().y + std::max(_icon_room().y, text);
}

// States

Button::State Button::state() const {
  if (_disabled) return State::disabled;
  const bool down = pressed(), over = hovered();
  if (down && over && _toggle) return State::hover_pressed;
  return down ? State::pressed : over ? State::hover : State::normal;
}

void Button::set_disabled(bool on) {
  if (on == _disabled) return;
  _disabled = on;
  // input() ignores events while disabled, so the release would never arrive and the button would
  // still be down when enabled again.
  _down = false;
  redraw();
}
void Button::set_toggle(bool on) { _toggle = on, redraw(); }

// Sends neither on_toggled nor on_pressed; those come from _fire().
void Button::set_pressed(bool on) {
  if (on == _pressed) return;
  _pressed = on;
  if (on) _release_others();
  redraw();
}

void Button::set_exclusive(std::string group) {
  if (!_group.empty()) leave_group(_group);
  // The prefix keeps these groups apart from node groups that have the same name for another
  // purpose.
  _group = group.empty() ? "" : "exclusive " + group;
  if (group.empty()) return;
  _toggle = true;
  join_group(_group);
}

// The others are released without a signal. A group holds nodes of any kind, hence the cast.
void Button::_release_others() {
  if (_group.empty() || !Stage::exists()) return;
  for (Node* node : Stage::get().group(_group)) {
    auto* other = dynamic_cast<Button*>(node);
    if (other && other != this && other->_pressed) other->_pressed = false, other->redraw();
  }
}

// Pressing. A listener may free the button or a list around it; both stay valid until the end of the step.

void Button::press() {
  if (_disabled) return;
  _go_down();
  // Cleared before on_up, as in input(), so that listeners find the button released.
  _down = false;
  on_up.emit();
  _fire();
}

void Button::ignore_double_presses() {
  on_input.connect([](InputEvent& event) {
    if (event.double_press) event.take();
  });
}

void Button::_go_down() {
  _down = _inside = true;
  redraw();
  any_down.emit(*this);
  on_down.emit();
}

void Button::_fire() {
  if (_toggle) {
    const bool before = _pressed;
    // In an exclusive group a press can only switch on. Pressing the active button again therefore
    // sends on_pressed but not on_toggled.
    _pressed = !_pressed || !_group.empty();
    if (_pressed) _release_others();
    redraw();
    if (_pressed != before) on_toggled.emit(_pressed);
  }
  on_pressed.emit();
}

void Button::input(InputEvent& event) {
  if (_disabled) return;
  if (event.left_press()) {
    _go_down();
  } else if (event.type == InputEvent::Type::motion && _down) {
    // The button stays down while the pointer is dragged outside; only its look follows, and
    // coming back restores it.
    if (const bool inside = hit(event.position); inside != _inside) _inside = inside, redraw();
  } else if (event.left_release() && _down) {
    _down = false;
    redraw();
    on_up.emit();
    // A release outside sends on_up but does not count as a press.
    if (hit(event.position)) _fire();
  }
}

// Drawing

void Button::draw(Canvas& canvas) {
  struct Look {
    const char *style, *color;
  };
  // Indexed by State, so the order must match the enum's.
  static constexpr Look LOOKS[] = {{"normal", "font_color"},
                                   {"hover", "font_hover_color"},
                                   {"pressed", "font_pressed_color"},
                                   {"hover_pressed", "font_hover_pressed_color"},
                                   {"disabled", "font_disabled_color"}};
  const State now = state();
  const Look& look = LOOKS[static_cast<int>(now)];
  const StyleRef frame = theme_style(look.style);
  canvas.style(*frame, {{}, size()});
  if (has_focus()) canvas.style(*theme_style("focus"), {{}, size()});

  // The normal style's margins are used in every state: they are the ones measured with, and the
  // contents don't shift on hover.
  const Sides inside = theme_style("normal")->content;
  const Vec2 icon = _icon_above ? Vec2() : _icon_room();
  const float room = size().x - inside.total().x - icon.x - room_beside_text();
  TextStyle style = theme_text();
  style.color = theme_color(look.color, style.color);
  if (now == State::normal && has_focus()) style.color = theme_color("font_focus_color", style.color);
  const TextLayout text = _text.empty() ? TextLayout() : _fitted(size().x, style);

  if (_icon && _icon_above) return _draw_icon_above(canvas, text, style);
  // Icon and text are aligned as one block. With 150 pixels of room, a text of 100 and a left
  // margin of 10, centering starts the block at 10 + 25 = 35.
  const float spare = room - text.size().x;
  float x = inside.left + (_align == Align::center ? spare / 2 : _align == Align::end ? spare : 0);
  float middle = inside.top + (size().y - inside.total().y) / 2;
  const TextLayout value = _value.empty() ? TextLayout() : _value_layout(size().x);
  // With 60 pixels inside, a text 20 high and a value 14 high, the middle moves from 30 to 23. The
  // text then starts at 13 and the value ends at 47, so both together are centered.
  if (!_value.empty()) middle -= value.size().y / 2;  // of icon and text, above it
  if (_icon) {
    const Vec2 shown{icon.x - (_text.empty() ? 0 : theme_number("icon_gap", 6)), icon.y};
    canvas.picture(_icon, {{x, middle - shown.y / 2}, shown},
                   theme_color("icon_color").with_alpha(_disabled ? 0.4f : 1.0f));
    x += icon.x;
  }
  if (_value.empty()) {
    if (!_text.empty()) canvas.text(text, {x, middle - text.size().y / 2}, style);
    return;
  }
  const float top = middle - text.size().y / 2;
  if (!_text.empty()) canvas.text(text, {x, top}, style);
  // A centered value ignores the icon and uses the whole inner width; otherwise it starts below
  // the text, after the icon.
  const float left = _align == Align::center ? inside.left + (size().x - inside.total().x - value.size().x) / 2 : x;
  canvas.text(value, {left, top + text.size().y}, _value_style());
}

void Button::_draw_icon_above(Canvas& canvas, const TextLayout& text, const TextStyle& style) const {
  const float gap = theme_number("icon_gap", 6);
  const Vec2 shown{_icon_room().x - (_text.empty() ? 0 : gap), _icon_room().y}, middle = size() / 2;
  const float top = middle.y - (shown.y + gap + text.size().y) / 2;
  canvas.picture(_icon, {{middle.x - shown.x / 2, top}, shown}, theme_color("icon_color"));
  if (!_text.empty()) canvas.text(text, {middle.x - text.size().x / 2, top + shown.y + gap}, style);
}

}  // namespace qm
