// The basic controls of all screens. Their looks come from the theme, under the kind that is named before each class.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "scene/containers.h"
#include "scene/control.h"

namespace qm {

// "Label": font, font_size, font_color, outline_size and the others of Control::theme_text. A wrapped or clipped label
// has no width of its own: its container or `set_minimum` gives it one.
class Label : public Control {
 public:
  explicit Label(std::string text = "");
  void set_text(std::string text);
  const std::string& text() const { return _text; }
  void set_align(Align horizontal, Align vertical = Align::begin);
  void set_wrap(Wrap wrap);
  void set_clip_text(bool on, bool ellipsis = true);  // cuts off what does not fit
  void set_max_lines(int lines);
  void set_uppercase(bool on);
  void set_line_spacing(float pixels);
  int line_count() const;
  void draw(Canvas& canvas) override;
  void look_changed() override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;

 private:
  const TextLayout& _layout(float width) const;
  void _changed();
  std::string _text;
  Align _align_x = Align::begin, _align_y = Align::begin;
  Wrap _wrap = Wrap::none;
  bool _clip_text = false, _ellipsis = true, _uppercase = false;
  int _max_lines = 0;
  float _spacing = 0;
  mutable TextLayout _cached;
  mutable float _cached_width = -1;
};

// "RichText": normal_font, bold_font, normal_font_size, bold_font_size, default_color; else like a label.
class RichText : public Control {
 public:
  explicit RichText(std::string markup = "");
  void set_text(std::string markup);
  void append(std::string_view markup);
  const std::string& text() const { return _text; }
  std::string plain_text() const;
  void set_align(Align align);
  void set_wrap(bool on);  // on by default; without wrapping it is as wide as its text
  void draw(Canvas& canvas) override;
  void look_changed() override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;

 private:
  const TextLayout& _layout(float width) const;
  TextStyle _style() const;
  void _changed();
  std::string _text;
  Align _align = Align::begin;
  bool _wrap = true;
  mutable TextLayout _cached;
  mutable float _cached_width = -1;
};

class ColorBox : public Control {
 public:
  explicit ColorBox(Color color = {1, 1, 1}) : _color(color) {}
  void set_color(Color color) { _color = color, redraw(); }
  Color color() const { return _color; }
  void draw(Canvas& canvas) override { canvas.rect({{}, size()}, _color); }

 private:
  Color _color;
};

class PictureBox : public Control {
 public:
  enum class Mode { stretch, keep, keep_centered, cover };  // cover: fills the box and crops the rest
  explicit PictureBox(TextureRef texture = nullptr, Mode mode = Mode::keep_centered);
  void set_texture(TextureRef texture);
  const TextureRef& texture() const { return _texture; }
  void set_mode(Mode mode);
  void set_counts_size(bool on);  // the picture's size is the minimum size; off by default
  void set_flipped(bool on);      // mirrored left to right
  void draw(Canvas& canvas) override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;

 private:
  TextureRef _texture;
  Mode _mode;
  bool _counts_size = false, _flipped = false;
};

// "Button": styles normal, hover, pressed, hover_pressed, disabled, focus (drawn over the frame); colors font_color,
// font_hover_color, font_pressed_color, font_hover_pressed_color, font_focus_color, font_disabled_color, value_color;
// icon_gap.
class Button : public Control {
 public:
  explicit Button(std::string text = "", std::function<void()> pressed = nullptr);
  void set_text(std::string text);
  const std::string& text() const { return _text; }
  void set_icon(TextureRef icon, float size = 0);  // 0: the picture's own size
  void set_icon_above(bool on);                    // above the text instead of beside it
  void set_value(std::string text);                // the current value of a setting, as a smaller line below the text
  const std::string& value() const { return _value; }
  void set_text_align(Align align);
  void set_clip_text(bool on);
  void set_wrap(Wrap wrap);  // with wrapping, the text no longer gives the button a width
  void set_disabled(bool on);
  bool disabled() const { return _disabled; }
  void set_toggle(bool on);
  void set_pressed(bool on);  // of a toggle; fires nothing
  bool pressed() const { return _toggle ? _pressed : _down && _inside; }
  // Only one toggle of a group is pressed, wherever its members are in the tree. Another press on it fires again and
  // leaves it pressed.
  void set_exclusive(std::string group);
  void press();                  // as if the player clicked it
  void ignore_double_presses();  // their second half: for buttons that spend, add or remove something each time

  Signal<> on_pressed;  // a click is complete
  Signal<bool> on_toggled;
  Signal<> on_down, on_up;
  static Signal<Button&> any_down;  // any button of the program; used for sounds

  enum class State { normal, hover, pressed, hover_pressed, disabled };
  State state() const;
  void draw(Canvas& canvas) override;
  void input(InputEvent& event) override;
  void look_changed() override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  virtual float room_beside_text() const { return 0; }  // kept free at the right end, for drawings of derived classes

 private:
  Vec2 _icon_room() const;
  const TextLayout& _layout() const;
  TextLayout _fitted(float width, const TextStyle& style) const;
  TextStyle _value_style() const;
  TextLayout _value_layout(float width) const;  // in a button of that width; 0: unlimited
  void _draw_icon_above(Canvas& canvas, const TextLayout& text, const TextStyle& style) const;
  void _release_others();
  void _go_down();
  void _fire();

  std::string _text, _value, _group;
  TextureRef _icon;
  float _icon_size = 0;
  Align _align = Align::center;
  Wrap _wrap = Wrap::none;
  bool _disabled = false, _toggle = false, _pressed = false, _down = false, _inside = false, _clip_text = false;
  bool _icon_above = false;
  mutable TextLayout _cached;
  mutable bool _cached_valid = false;
};

// "ProgressBar": background, fill
class ProgressBar : public Control {
 public:
  ProgressBar();
  void set_value(float share);  // 0 to 1
  float value() const { return _value; }
  void set_endless(bool on);  // a piece of the fill runs along the bar, for waits of unknown length
  void draw(Canvas& canvas) override;
  void update(double dt) override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;

 private:
  float _value = 0;
  bool _endless = false;
  double _time = 0;
};

// One line to type in. "TextField": styles normal, focus (drawn over the frame), read_only; font_color,
// read_only_color, placeholder_color, caret_color, selection_color, clear_button_color.
class TextField : public Control {
 public:
  explicit TextField(std::string text = "", std::string placeholder = "");
  void set_text(std::string text);  // fires nothing; the caret stays at the end, or where it can
  const std::string& text() const { return _text; }
  void set_masked(bool on);
  bool masked() const { return _masked; }
  void set_read_only(bool on);
  bool read_only() const { return _read_only; }
  void set_max_length(int characters);  // 0: no limit
  void set_clear_button(bool on);
  void select_all();
  int caret() const { return _caret; }  // characters before it
  std::string selected_text() const;
  Signal<const std::string&> on_changed, on_submitted;  // by the player
  void draw(Canvas& canvas) override;
  void input(InputEvent& event) override;
  void update(double dt) override;
  void look_changed() override { redraw(); }

 protected:
  float content_width() const override;
  float content_height(float width) const override;

 private:
  struct Shown {
    std::string text;
    TextLayout layout;
    int first = 0;  // character at the left edge
    float x = 0, room = 0;
  };
  Shown _shown() const;
  std::string _visible_text() const;
  Rect _clear_button_place() const;
  void _key(InputEvent& event);
  void _insert(std::string_view typed);
  void _replace_selection(std::string_view by);
  void _move_caret(int to, bool selecting);
  int _length() const;
  bool _runs_left() const;
  int _beside(int from, int step) const;
  int _word_edge(int from, int step) const;

  std::string _text, _placeholder;
  int _caret = 0, _anchor = 0;  // the text between them is selected
  mutable int _first = 0;       // character at the left edge
  bool _masked = false, _read_only = false, _clear_button = false, _selecting = false;
  int _max_length = 0;
  double _blink = 0;
};

// A button that shows one of several entries and opens their list. "DropDown": like a button, icon arrow, arrow_margin.
// The list: "PopupPanel" panel; its entries are buttons of the kind "PopupEntry".
class DropDown : public Button {
 public:
  DropDown();
  void add_entry(std::string text, std::string value = "");
  void clear_entries();
  int count() const { return static_cast<int>(_entries.size()); }
  void select(int index);  // fires nothing; -1: none
  void select_value(std::string_view value);
  int selected() const { return _selected; }
  std::string value() const;
  Signal<int> on_selected;  // by the player
  void open();
  void close();
  bool is_open() const { return _list.alive(); }
  void draw(Canvas& canvas) override;

 protected:
  float content_width() const override;
  float room_beside_text() const override;

 private:
  class List;
  void _pick(int index);
  struct Entry {
    std::string text, value;
  };
  std::vector<Entry> _entries;
  int _selected = -1;
  Ref<Control> _list;
};

}  // namespace qm
