// Containers place their children. Hidden children take no room; a child's minimum counts, its scale does not.
#pragma once

#include "scene/control.h"

namespace qm {

class Container : public Control {
 public:
  Container() { pointer = Pointer::pass; }

 protected:
  bool is_container() const override { return true; }
  // For containers that lay all their children over each other.
  float least_width_inside(const Sides& margin) const;
  float least_height_inside(const Sides& margin, float width) const;
  void place_all_inside(const Sides& margin);
};

// Children side by side or one below the other; may turn at run time. The gap may be negative.
class Box : public Container {
 public:
  explicit Box(bool vertical, float gap = 4) : _vertical(vertical), _gap(gap) {}
  void set_vertical(bool on);
  bool vertical() const { return _vertical; }
  void set_gap(float gap);
  float gap() const { return _gap; }
  void set_align(Align align);  // of the whole line, when no child expands

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  bool _vertical;
  float _gap;
  Align _align = Align::begin;
};
class Row : public Box {
 public:
  explicit Row(float gap = 4) : Box(false, gap) {}
};
class Column : public Box {
 public:
  explicit Column(float gap = 4) : Box(true, gap) {}
};

class Grid : public Container {
 public:
  explicit Grid(int columns, float gap_x = 4, float gap_y = 4) : _columns(columns), _gap(gap_x, gap_y) {}
  void set_columns(int columns);
  int columns() const { return _columns; }
  Vec2 gaps() const { return _gap; }

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  std::vector<float> _column_widths(const std::vector<Control*>& children, float room) const;
  std::vector<float> _row_heights(const std::vector<Control*>& children, const std::vector<float>& widths,
                                  float room) const;
  int _columns;
  Vec2 _gap;
};

// A row that wraps into as many lines as it needs.
class Flow : public Container {
 public:
  explicit Flow(float gap_x = 4, float gap_y = 4) : _gap(gap_x, gap_y) {}
  void set_align(Align align);  // of each line

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  struct Line {
    size_t first, count;
    float width, height;
  };
  std::vector<Line> _lines(const std::vector<Control*>& children, float width) const;
  Vec2 _gap;
  Align _align = Align::begin;
};

// All children over each other, inside a margin.
class Margin : public Container {
 public:
  explicit Margin(const Sides& margin = {}) : _margin(margin) {}
  void set_margin(const Sides& margin);
  const Sides& margin() const { return _margin; }

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  Sides _margin;
};

// All children over each other at their least size, in the middle.
class Center : public Container {
 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;
};

// A box with the theme's "panel" style; children inside the style's content margins.
class Panel : public Container {
 public:
  Panel() { kind = "Panel", pointer = Pointer::stop; }
  explicit Panel(StyleRef style) : Panel() { override_style("panel", std::move(style)); }
  void draw(Canvas& canvas) override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;
};

// Shows a part of its one content child. Wheel and touch drags scroll it even over children that stop the pointer.
// "VScrollBar", "HScrollBar": styles scroll, grabber, grabber_highlight, grabber_pressed; the content margins of
// "scroll" give the bar's thickness.
class Scroll : public Container {
 public:
  enum class Bar { off, hidden, automatic };  // no scrolling on that axis, scrolling without a bar, a bar when needed
  Scroll();
  void set_bars(Bar horizontal, Bar vertical);
  void set_scroll(Vec2 position);  // clamped to the range at the next layout
  Vec2 scroll() const { return _scroll; }
  Vec2 scroll_range() const;
  void bring_into_view(const Control& below);
  bool follow_focus = true;
  float dead_zone = 10;  // a touch moves this far before it scrolls
  float wheel_step = 60;
  Signal<> on_scrolled;
  Signal<> on_scroll_started;  // a touch began to move the content, so it won't be a click
  void entered() override;
  Rect clip_box() const override { return {{}, _view}; }  // without the bars
  void input(InputEvent& event) override;
  void draw(Canvas& canvas) override;
  void update(double dt) override;  // a flung list keeps moving for a while

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  struct BarPlace {
    Rect track, grabber;
  };
  Control* _content() const;
  float _thickness(bool vertical) const;
  BarPlace _bar(bool vertical) const;
  bool _bar_input(InputEvent& event);
  void _touch_input(InputEvent& event);

  Vec2 _scroll, _told;           // the position now, and the last one sent to listeners
  Vec2 _view;                    // its size without the bars
  Vec2 _moved, _pushed, _speed;  // of a touch: since the press, since the last frame, units a second
  Bar _horizontal = Bar::off, _vertical = Bar::automatic;
  bool _touched = false, _dragging = false, _follows = false;
  int _grabbed = 0;  // 1: the vertical bar, 2: the horizontal one
  float _grip = 0;
};

class Spacer : public Control {
 public:
  explicit Spacer(Vec2 size = {}, bool expands = false) {
    pointer = Pointer::ignore;
    set_minimum(size);
    expand(expands, expands);
  }
};
class Separator : public Control {
 public:
  explicit Separator(bool vertical = false) : _vertical(vertical) {
    kind = vertical ? "VSeparator" : "HSeparator";
    pointer = Pointer::ignore;
  }
  void draw(Canvas& canvas) override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;

 private:
  bool _vertical;
};

}  // namespace qm
