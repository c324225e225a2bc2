/*
 * Measures and places the children of layout containers. content_width() says what is needed
 * across, content_height() what is needed at a given width, and arrange() places the children in
 * the final size with the same helpers, so that measuring and placing agree. Rows, columns, grids
 * and flows divide their room with shared_out(). Scroll shows one child that may be larger than
 * itself: wheel, bars and touch change the position through set_scroll(), and arrange() then
 * limits it, moves the child and reports the change.
 */
#include "scene/containers.h"

#include <algorithm>

#include "scene/stage.h"

namespace qm {

namespace {

// What a member of a line needs along it, and whether it takes more.
struct Wish {
  float least;
  bool expands;
  // Counts only in relation to the other expanding members; at 0 the member keeps its least
  // length.
  float stretch;
};

// Lengths for the members of a line. Expanding members share the rest of the room by their stretch, and none gets less
// than it needs.
std::vector<float> shared_out(const std::vector<Wish>& wishes, float room) {
  std::vector<float> lengths;
  std::vector<bool> grows;
  for (const Wish& wish : wishes) {
    lengths.push_back(wish.least);
    grows.push_back(wish.expands && wish.stretch > 0);
  }
  // Each round divides what the fixed members leave. A member whose share is below its least
  // length becomes fixed, and the round starts again without it, so the loop ends after at most
  // one round for each growing member and one more. With room 100, least lengths 60 and 10 and
  // equal stretch, the shares are 50 each; the first is fixed at 60 and the second gets 40.
  for (bool settled = false; !settled;) {
    float free = room, stretch = 0;
    for (size_t i = 0; i < wishes.size(); ++i)
      (grows[i] ? stretch : free) += grows[i] ? wishes[i].stretch : -wishes[i].least;
    // Nobody grows, so the lengths are the least ones. Their sum may be smaller or larger than the
    // room.
    if (stretch <= 0) break;
    settled = true;
    for (size_t i = 0; i < wishes.size(); ++i) {
      if (!grows[i]) continue;
      lengths[i] = free * wishes[i].stretch / stretch;
      if (lengths[i] >= wishes[i].least) continue;
      lengths[i] = wishes[i].least;
      grows[i] = settled = false;
      // Shares already given in this round are out of date, but those members still grow and are
      // computed again.
      break;
    }
  }
  return lengths;
}

float start_of(Align align, float room, float length) {
  // Never negative: members that are too long for the room start at its beginning and stick out at
  // the end.
  if (align == Align::center) return std::max(0.0f, (room - length) / 2);
  return align == Align::end ? std::max(0.0f, room - length) : 0;
}

// The test also keeps an unsigned count of 0 from wrapping around.
float gaps_of(size_t count, float gap) { return count > 1 ? static_cast<float>(count - 1) * gap : 0; }

float sum(const std::vector<float>& values) {
  float total = 0;
  for (const float value : values) total += value;
  return total;
}

float widest(const std::vector<Control*>& controls) {
  float width = 0;
  for (const Control* control : controls) width = std::max(width, control->minimum_width());
  return width;
}

}  // namespace

// ---- Rows and columns ----

void Box::set_vertical(bool on) {
  if (on != _vertical) _vertical = on, needs_changed();
}
void Box::set_gap(float gap) {
  if (gap != _gap) _gap = gap, needs_changed();
}
// Alignment moves the children but doesn't change what they need, so no new measurement is asked
// for.
void Box::set_align(Align align) { _align = align, ask_arrange(); }

static std::vector<float> row_widths(const std::vector<Control*>& children, float room) {
  std::vector<Wish> wishes;
  for (const Control* child : children) wishes.push_back({child->minimum_width(), child->expand_x(), child->stretch()});
  return shared_out(wishes, room);
}

float Box::content_width() const {
  const auto children = shown_children();
  if (_vertical) return widest(children);
  float width = gaps_of(children.size(), _gap);
  for (const Control* child : children) width += child->minimum_width();
  // A negative gap could outweigh the children.
  return std::max(0.0f, width);
}

float Box::content_height(float width) const {
  const auto children = shown_children();
  const float gaps = gaps_of(children.size(), _gap);
  if (_vertical) {
    float height = gaps;
    for (const Control* child : children) height += child->minimum_height(width_in(*child, width));
    return std::max(0.0f, height);
  }
  // Widths are shared out first, because a child's height may depend on the width it really gets,
  // as with wrapped text.
  const auto widths = row_widths(children, width - gaps);
  float height = 0;
  for (size_t i = 0; i < children.size(); ++i)
    height = std::max(height, children[i]->minimum_height(width_in(*children[i], widths[i])));
  return height;
}

void Box::arrange() {
  const auto children = shown_children();
  const float gaps = gaps_of(children.size(), _gap), room = (_vertical ? size().y : size().x) - gaps;
  std::vector<float> lengths;
  if (_vertical) {
    std::vector<Wish> wishes;
    for (const Control* child : children)
      wishes.push_back({child->minimum_height(width_in(*child, size().x)), child->expand_y(), child->stretch()});
    lengths = shared_out(wishes, room);
  } else {
    lengths = row_widths(children, room);
  }
  // Matters when no child expands, as growing children fill the room. With size 100, gap 10 and
  // two children of 20, the room is 90 and the lengths add up to 40. Centering starts at 25, so
  // the children cover 25 to 45 and 55 to 75.
  float at = start_of(_align, room, sum(lengths));
  for (size_t i = 0; i < children.size(); ++i) {
    place(*children[i], _vertical ? Rect{0, at, size().x, lengths[i]} : Rect{at, 0, lengths[i], size().y});
    at += lengths[i] + _gap;
  }
}

// ---- Grid ----

void Grid::set_columns(int columns) {
  if (columns != _columns) _columns = columns, needs_changed();
}

std::vector<float> Grid::_column_widths(const std::vector<Control*>& children, float room) const {
  // There are never more columns than children, so that missing ones take neither room nor gaps. A
  // column count below 1 works as 1, and without children the list is empty.
  std::vector<Wish> wishes(std::min<size_t>(std::max(1, _columns), children.size()), Wish{0, false, 0});
  for (size_t i = 0; i < children.size(); ++i) {
    Wish& wish = wishes[i % wishes.size()];
    wish.least = std::max(wish.least, children[i]->minimum_width());
    // One expanding child makes its whole column expand, with the largest stretch among such
    // children.
    if (children[i]->expand_x()) wish.expands = true, wish.stretch = std::max(wish.stretch, children[i]->stretch());
  }
  return shared_out(wishes, room - gaps_of(wishes.size(), _gap.x));
}

std::vector<float> Grid::_row_heights(const std::vector<Control*>& children, const std::vector<float>& widths,
                                      float room) const {
  // Rounds up: 7 children in 3 columns make (7 + 2) / 3 = 3 rows. Without columns there are no
  // rows, which also avoids dividing by zero.
  std::vector<Wish> wishes(widths.empty() ? 0 : (children.size() + widths.size() - 1) / widths.size(),
                           Wish{0, false, 0});
  for (size_t i = 0; i < children.size(); ++i) {
    Wish& wish = wishes[i / widths.size()];
    const Control& child = *children[i];
    wish.least = std::max(wish.least, child.minimum_height(width_in(child, widths[i % widths.size()])));
    if (child.expand_y()) wish.expands = true, wish.stretch = std::max(wish.stretch, child.stretch());
  }
  return shared_out(wishes, room - gaps_of(wishes.size(), _gap.y));
}

float Grid::content_width() const {
  // Room 0 leaves nothing to share out when the gap isn't negative, so the columns come out at
  // their least widths.
  const auto widths = _column_widths(shown_children(), 0);
  return sum(widths) + gaps_of(widths.size(), _gap.x);
}

float Grid::content_height(float width) const {
  const auto children = shown_children();
  // The columns get the real width, since row heights depend on it, while the rows get room 0 to
  // find their least heights.
  const auto heights = _row_heights(children, _column_widths(children, width), 0);
  return sum(heights) + gaps_of(heights.size(), _gap.y);
}

void Grid::arrange() {
  const auto children = shown_children();
  const auto widths = _column_widths(children, size().x), heights = _row_heights(children, widths, size().y);
  Vec2 at;
  for (size_t i = 0; i < children.size(); ++i) {
    const size_t column = i % widths.size(), row = i / widths.size();
    place(*children[i], {at, {widths[column], heights[row]}});
    at.x += widths[column] + _gap.x;
    // After the last column, back to the left edge and down by the row's height and gap.
    if (column + 1 == widths.size()) at = {0, at.y + heights[row] + _gap.y};
  }
}

// ---- Flow ----

void Flow::set_align(Align align) { _align = align, ask_arrange(); }

std::vector<Flow::Line> Flow::_lines(const std::vector<Control*>& children, float width) const {
  std::vector<Line> lines;
  for (size_t i = 0; i < children.size(); ++i) {
    const float wide = children[i]->minimum_width(), high = children[i]->minimum_height(wide);
    // A child that doesn't fit opens a new line, and one wider than the whole flow gets a line
    // anyway. The width starts at minus one gap to cancel the gap added with the first child:
    // widths 30 and 40 with gap 10 go from -10 to 30 to 80. The 0.01 absorbs rounding errors.
    if (lines.empty() || lines.back().width + _gap.x + wide > width + 0.01f) lines.push_back({i, 0, -_gap.x, 0});
    Line& line = lines.back();
    ++line.count;
    line.width += _gap.x + wide;
    line.height = std::max(line.height, high);
  }
  return lines;
}

float Flow::content_width() const { return widest(shown_children()); }

float Flow::content_height(float width) const {
  const auto lines = _lines(shown_children(), width);
  float height = gaps_of(lines.size(), _gap.y);
  for (const Line& line : lines) height += line.height;
  return height;
}

void Flow::arrange() {
  const auto children = shown_children();
  float top = 0;
  for (const Line& line : _lines(children, size().x)) {
    const std::vector<Control*> members(children.begin() + line.first, children.begin() + line.first + line.count);
    // Children are assigned to lines by their least widths; expanding ones then share what is left
    // of their own line.
    const auto widths = row_widths(members, size().x - gaps_of(line.count, _gap.x));
    float left = start_of(_align, size().x, sum(widths) + gaps_of(line.count, _gap.x));
    for (size_t i = 0; i < members.size(); ++i) {
      place(*members[i], {left, top, widths[i], line.height});
      left += widths[i] + _gap.x;
    }
    top += line.height + _gap.y;
  }
}

// ---- Children over each other ----

float Container::least_width_inside(const Sides& margin) const { return widest(shown_children()) + margin.total().x; }

float Container::least_height_inside(const Sides& margin, float width) const {
  float height = 0;
  for (const Control* child : shown_children())
    height = std::max(height, child->minimum_height(width_in(*child, width - margin.total().x)));
  return height + margin.total().y;
}

void Container::place_all_inside(const Sides& margin) {
  // Margins larger than the container give a negative room, which is raised to 0 below.
  const Vec2 room = size() - margin.total();
  for (Control* child : shown_children())
    place(*child, {{margin.left, margin.top}, {std::max(0.0f, room.x), std::max(0.0f, room.y)}});
}

void Margin::set_margin(const Sides& margin) {
  if (margin != _margin) _margin = margin, needs_changed();
}
float Margin::content_width() const { return least_width_inside(_margin); }
float Margin::content_height(float width) const { return least_height_inside(_margin, width); }
void Margin::arrange() { place_all_inside(_margin); }

float Center::content_width() const { return least_width_inside({}); }
// The offered width is ignored, because arrange() gives each child its least width.
float Center::content_height(float) const {
  float height = 0;
  for (const Control* child : shown_children())
    height = std::max(height, child->minimum_height(child->minimum_width()));
  return height;
}
void Center::arrange() {
  for (Control* child : shown_children()) {
    const float width = child->minimum_width();
    const Vec2 least{width, child->minimum_height(width)};
    // A child larger than the container sticks out equally on both sides: at size 100 and width
    // 140 it starts at -20.
    place(*child, {(size() - least) * 0.5f, least});
  }
}

void Panel::draw(Canvas& canvas) { canvas.style(*theme_style("panel"), {{}, size()}); }
// Measuring and arranging take the margins from the style that draw() uses, so the children stay
// inside the frame.
float Panel::content_width() const { return least_width_inside(theme_style("panel")->content); }
float Panel::content_height(float width) const { return least_height_inside(theme_style("panel")->content, width); }
void Panel::arrange() { place_all_inside(theme_style("panel")->content); }

// ---- Scroll ----

Scroll::Scroll() {
  kind = "Scroll";
  // The content may be larger than the view, so the part outside must be cut off.
  clip = Clip::rect;
}

void Scroll::set_bars(Bar horizontal, Bar vertical) {
  _horizontal = horizontal, _vertical = vertical;
  needs_changed();
}

// Sets only the lower limit. The upper one is applied in arrange(), when the content's new size is
// known. _scroll changes at once, but the content moves with the next arrange().
void Scroll::set_scroll(Vec2 position) {
  const Vec2 wanted{std::max(0.0f, position.x), std::max(0.0f, position.y)};
  if (wanted == _scroll) return;
  _scroll = wanted;
  ask_arrange();
}

// The first visible control among the children, except those placed on the screen. Others are not
// scrolled.
Control* Scroll::_content() const {
  for (const auto& child : children())
    if (Control* control = child->as_control(); control && control->visible() && !control->screen_placed())
      return control;
  return nullptr;
}

Vec2 Scroll::scroll_range() const {
  const Control* content = _content();
  if (!content) return {};
  // Both sizes are those of the last arrange().
  const Vec2 more = content->size() - _view;
  return {_horizontal == Bar::off ? 0 : std::max(0.0f, more.x), _vertical == Bar::off ? 0 : std::max(0.0f, more.y)};
}

float Scroll::_thickness(bool vertical) const {
  const Vec2 margins = theme_style_of(vertical ? "VScrollBar" : "HScrollBar", "scroll")->content.total();
  const float thickness = vertical ? margins.x : margins.y;
  return thickness > 0 ? thickness : 8;
}

float Scroll::content_width() const {
  const Control* content = _content();
  // An axis that can scroll asks for no room. With its bar off, it needs the content's full least
  // width, plus room for the other axis's automatic bar, whether or not that bar will show.
  if (_horizontal != Bar::off || !content) return 0;
  return content->minimum_width() + (_vertical == Bar::automatic ? _thickness(true) : 0);
}

float Scroll::content_height(float width) const {
  const Control* content = _content();
  if (_vertical != Bar::off || !content) return 0;
  return content->minimum_height(width_in(*content, width)) + (_horizontal == Bar::automatic ? _thickness(false) : 0);
}

void Scroll::arrange() {
  Control* content = _content();
  _view = size();
  if (!content) return;
  const float wide = content->minimum_width();
  const auto fit_bars = [&] {  // a bar takes room from the other axis, which may then need one too
    _view = size();
    if (_horizontal == Bar::automatic && wide > _view.x) _view.y -= _thickness(false);
    const float across = _horizontal == Bar::off ? _view.x : std::max(_view.x, wide);
    if (_vertical == Bar::automatic && content->minimum_height(across) > _view.y) {
      _view.x -= _thickness(true);
      // The vertical bar may be what makes the width too small. At 100 x 100 with bars of 8,
      // content 95 wide and 150 high fits across at first; then only 92 are left, so a horizontal
      // bar is needed too. The last test keeps its room from being taken twice.
      if (_horizontal == Bar::automatic && wide > _view.x && _view.y == size().y) _view.y -= _thickness(false);
    }
  };
  fit_bars();
  // The content fills the view at least; it gets exactly the view's width when the horizontal bar
  // is off.
  const float width = _horizontal == Bar::off ? _view.x : std::max(_view.x, wide);
  const float height = _vertical == Bar::off ? _view.y : std::max(_view.y, content->minimum_height(width));
  const Vec2 range{_horizontal == Bar::off ? 0 : std::max(0.0f, std::max(width, wide) - _view.x), height - _view.y};
  // Content that shrank, or a position set too far, is brought back into range here.
  _scroll = {std::min(_scroll.x, range.x), std::min(_scroll.y, range.y)};
  place(*content, {-_scroll, {width, height}});
  redraw();
  // Listeners hear of each new position once, after the content is placed, and also when the limit
  // above caused the change.
  if (_scroll == _told) return;
  _told = _scroll;
  on_scrolled.emit();
}

void Scroll::bring_into_view(const Control& below) {
  const Control* content = _content();
  if (!content || (&below != content && !below.is_below(*content))) return;
  // Into the content's own coordinates, where the current scroll position plays no part.
  const Transform2D to_content = content->global_layout_transform().inverse() * below.global_layout_transform();
  const Rect wanted = to_content.bounds({{}, below.size()});
  const auto moved = [](float at, float view, float from, float to) {
    // First shows the far end; the near end then wins if both don't fit. From position 0 with a
    // view of 100, a target from 130 to 150 scrolls to 50, and one from 130 to 280 scrolls to 130.
    if (to > at + view) at = to - view;
    return std::min(at, from);
  };
  set_scroll({moved(_scroll.x, _view.x, wanted.left(), wanted.right()),
              moved(_scroll.y, _view.y, wanted.top(), wanted.bottom())});
}

void Scroll::entered() {
  // The node may enter more than once, but must be connected only once.
  if (_follows) return;
  _follows = true;
  Stage::get().on_focus_changed.connect(*this, [this](Control* focused) {
    if (!follow_focus || !focused || !focused->is_below(*this)) return;
    bring_into_view(*focused);
    // A list that was just filled gets its sizes in the next layout.
    next_frame_call([this, now = Ref<Control>(focused)] {
      // By the next frame the control may be gone or the focus elsewhere.
      if (now && now->has_focus()) bring_into_view(*now);
    });
  });
}

void Scroll::input(InputEvent& event) {
  if (event.type == InputEvent::Type::wheel) {
    const Vec2 range = scroll_range(), before = _scroll;
    Vec2 steps = event.relative * -wheel_step;
    // A plain wheel scrolls sideways with shift held, or when there is nothing to scroll
    // vertically.
    if (steps.x == 0 && (event.shift || range.y == 0)) steps = {steps.y, 0};
    set_scroll({std::min(_scroll.x + steps.x, range.x), std::min(_scroll.y + steps.y, range.y)});
    if (_scroll != before) event.take();  // at the end of its range, an outer list scrolls
  } else if (!_bar_input(event) && event.from_touch) {
    // Touch drags the content only when the event didn't belong to a bar.
    _touch_input(event);
  }
}

Scroll::BarPlace Scroll::_bar(bool vertical) const {
  const Vec2 range = scroll_range();
  const float more = vertical ? range.y : range.x, view = vertical ? _view.y : _view.x;
  // No bar without something to scroll, nor where arrange() reserved no room for one.
  if (more <= 0 || (vertical ? size().x - _view.x : size().y - _view.y) <= 0) return {};
  // The grabber is to the track as the view is to the content: with a view of 100 and 300 more, it
  // is 100 * 100 / 400 = 25 long. It is kept at 24 or more, but never longer than the view. At
  // scroll position 150 it starts at 75 * 150 / 300 = 37.5.
  const float length = std::max(std::min(24.0f, view), view * view / (view + more));
  const float at = (view - length) * (vertical ? _scroll.y : _scroll.x) / more;
  if (vertical) return {{_view.x, 0, size().x - _view.x, view}, {_view.x, at, size().x - _view.x, length}};
  return {{0, _view.y, view, size().y - _view.y}, {at, _view.y, length, size().y - _view.y}};
}

bool Scroll::_bar_input(InputEvent& event) {
  if (event.left_press()) {
    for (const bool vertical : {true, false}) {
      const BarPlace bar = _bar(vertical);
      if (!bar.track.contains(event.position)) continue;
      // 1 stands for the vertical bar, 2 for the horizontal one and 0 for none.
      _grabbed = vertical ? 1 : 2;
      const float at = vertical ? event.position.y - bar.grabber.top() : event.position.x - bar.grabber.left();
      const float length = vertical ? bar.grabber.size.y : bar.grabber.size.x;
      _grip = at >= 0 && at < length ? at : length / 2;  // beside the grabber: its middle jumps to the pointer
    }
  }
  if (!_grabbed) return false;
  if (event.left_release()) {
    // Until this release, all left-button events and motions belong to the bar, even outside its
    // track.
    _grabbed = 0;
  } else if (event.type == InputEvent::Type::motion || event.left_press()) {
    const bool vertical = _grabbed == 1;
    const BarPlace bar = _bar(vertical);
    const Vec2 way = bar.track.size - bar.grabber.size, range = scroll_range();
    // The reverse of _bar(): with 75 pixels of way, a range of 300, the pointer at 47.5 and a grip
    // of 10, the position is 37.5 / 75 * 300 = 150. Without any way there is nothing to divide by,
    // so the position stays.
    if (vertical && way.y > 0) set_scroll({_scroll.x, std::min(range.y, (event.position.y - _grip) / way.y * range.y)});
    if (!vertical && way.x > 0)
      set_scroll({std::min(range.x, (event.position.x - _grip) / way.x * range.x), _scroll.y});
  }
  // The grabber's pressed look changes even when the position doesn't.
  redraw();
  event.take();
  return true;
}

void Scroll::_touch_input(InputEvent& event) {
  if (event.left_press()) {
    _touched = true, _dragging = false;
    _moved = _speed = {};
    // update() has to run to measure the finger's speed, and later to let the content glide.
    updates(true);
  } else if (event.left_release()) {
    // The release is taken only after a drag; a mere tap is left to others.
    if (_dragging) event.take();
    _touched = _dragging = false;
  } else if (_touched && event.left_held) {
    const Vec2 range = scroll_range();
    // An axis that can't scroll is left out, so moving along it never starts a drag.
    const Vec2 by{range.x > 0 ? event.relative.x : 0, range.y > 0 ? event.relative.y : 0};
    _moved += by;
    if (!_dragging && _moved.length() < dead_zone) return;
    if (!_dragging) {
      _dragging = true;
      on_scroll_started.emit();
    }
    // Subtracted, so that the content follows the finger.
    set_scroll({std::min(range.x, _scroll.x - by.x), std::min(range.y, _scroll.y - by.y)});
    // Collects the movement of several events until update() turns it into a speed.
    _pushed += by;
    event.take();
  }
}

void Scroll::update(double dt) {
  // A step of no length would divide by zero below.
  if (dt <= 0) return;
  const auto seconds = static_cast<float>(dt);
  if (_touched) {
    // Averages with the speed so far: from 0 and a measured 600 it becomes 300. A finger that
    // rests before letting go halves it every frame, so the content doesn't shoot off.
    _speed = _speed.lerp(_pushed / seconds, 0.5f);
    _pushed = {};
    return;
  }
  // After the release the speed decays independently of the frame rate, to about 37% in a quarter
  // of a second. Below 20 the glide ends and the updates stop.
  _speed = _speed * std::exp(-4 * seconds);
  if (_speed.length() < 20) {
    _speed = {};
    updates(false);
    return;
  }
  const Vec2 range = scroll_range();
  set_scroll({std::min(range.x, _scroll.x - _speed.x * seconds), std::min(range.y, _scroll.y - _speed.y * seconds)});
}

void Scroll::draw(Canvas& canvas) {
  for (const bool vertical : {true, false}) {
    const BarPlace bar = _bar(vertical);
    // _bar() gives an empty track for a bar that isn't shown.
    if (bar.track.empty()) continue;
    const char* const look = vertical ? "VScrollBar" : "HScrollBar";
    const bool pressed = _grabbed == (vertical ? 1 : 2);
    canvas.style(*theme_style_of(look, "scroll"), bar.track);
    canvas.style(*theme_style_of(look, pressed ? "grabber_pressed" : "grabber"), bar.grabber);
  }
}

// ---- Separator ----

void Separator::draw(Canvas& canvas) {
  const Vec2 middle = size() * 0.5f;
  const auto style = theme_style("separator");
  // The line is at least 1 thick and runs through the middle of the room that `separation`
  // reserves.
  const float width = std::max(1.0f, theme_number("thickness", 1));
  canvas.style(*style, _vertical ? Rect{middle.x - width / 2, 0, width, size().y}
                                 : Rect{0, middle.y - width / 2, size().x, width});
}
float Separator::content_width() const { return _vertical ? theme_number("separation", 8) : 0; }
float Separator::content_height(float) const { return _vertical ? 0 : theme_number("separation", 8); }

}  // namespace qm
