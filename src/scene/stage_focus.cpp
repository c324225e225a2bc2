// Which control has the keyboard focus, and how keys and sticks move it.
#include <algorithm>
#include <cmath>
#include <optional>

#include "scene/input_state.h"
#include "scene/stage_impl.h"
#include "scene/widgets.h"

namespace qm {

namespace {

bool can_have_focus(const Control& control) { return control.focus_mode != FocusMode::none && control.shown(); }

// Whether keys may bring the focus there.
bool within_reach(const Control& control) {
  if (control.focus_mode != FocusMode::all || !control.shown()) return false;
  const auto* button = dynamic_cast<const Button*>(&control);
  return !button || !button->disabled();
}

// Whether a list has more to show on that side.
bool scrolls_on(const Scroll& list, Edge side) {
  constexpr float ROUNDING = 0.5f;
  const bool across = side == Edge::left || side == Edge::right;
  const Vec2 before = list.scroll(), behind = list.scroll_range() - before;
  const Vec2 left = side == Edge::left || side == Edge::top ? before : behind;
  return (across ? left.x : left.y) > ROUNDING;
}

// Place of a control as seen from `from`. In a list that doesn't hold `from`, a control that is scrolled out of sight
// counts as being at the list's far end, behind all that is visible.
Rect place_for(const Control& from, const Control& control, Edge side) {
  Rect place = control.global_rect();
  for (auto* list = control.ancestor<Scroll>(); list && !from.is_below(*list); list = list->ancestor<Scroll>()) {
    const Rect view = list->global_transform().bounds(list->clip_box()), seen = place.clipped(view);
    if (!seen.empty())
      place = seen;
    else if (side == Edge::left || side == Edge::right)
      place = {side == Edge::left ? view.left() : view.right(), view.top(), 0, view.size.y};
    else
      place = {view.left(), side == Edge::top ? view.top() : view.bottom(), view.size.x, 0};
  }
  return place;
}

// The way from one box to another in a direction.
struct Way {
  float near_edge, far_edge;  // distances to the other box, along the direction
  float aside;                // distance of the middles across the direction
  bool in_line;               // they share a row or a column

  float length() const { return 13 * near_edge * near_edge + aside * aside; }
};

// Nothing when `to` is not on that side.
std::optional<Way> way(const Rect& from, const Rect& to, Edge side) {
  const bool across = side == Edge::left || side == Edge::right;
  const float sign = side == Edge::left || side == Edge::top ? -1.0f : 1.0f;
  const auto along = [&](Vec2 point) { return (across ? point.x : point.y) * sign; };
  const auto aside = [&](Vec2 point) { return across ? point.y : point.x; };
  const float start = std::max(along(from.position), along(from.end()));
  const float near_edge = std::min(along(to.position), along(to.end())) - start;
  const float far_edge = std::max(along(to.position), along(to.end())) - start;
  if (far_edge <= 0 || along(to.center()) <= along(from.center())) return std::nullopt;
  const bool in_line = aside(to.position) < aside(from.end()) && aside(from.position) < aside(to.end());
  return Way{std::max(0.0f, near_edge), far_edge, std::abs(aside(to.center()) - aside(from.center())), in_line};
}

// To the left and right, controls in the same row come first. Up and down, a control beside the column wins if it ends
// before the next one in the column begins, so that no row is skipped.
bool shorter(const Way& a, const Way& b, Edge side) {
  if (a.in_line != b.in_line) {
    const Way &inside = a.in_line ? a : b, &outside = a.in_line ? b : a;
    if (side == Edge::left || side == Edge::right || inside.near_edge < outside.far_edge) return a.in_line;
  }
  return a.length() < b.length();
}

}  // namespace

// ---- Having the focus ----

Control* InputState::focused() const { return focus && can_have_focus(*focus) ? focus.get() : nullptr; }

void InputState::set_focus(Control* control) {
  if (control == focus.get()) return;
  const Ref<Control> before = std::exchange(focus, Ref<Control>(control));
  const Ref<Control> now = focus;
  if (before) {
    before->redraw();
    before->on_focus_lost.emit();
  }
  if (focus != now) return;  // a listener has moved the focus
  if (now) {
    now->redraw();
    now->on_focus_gained.emit();
  }
  if (focus != now || (!now && !somebody_told)) return;
  somebody_told = static_cast<bool>(now);
  Stage::get().on_focus_changed.emit(now.get());
}

void InputState::focus_by_click(Control* pressed) {
  for (Control* control = pressed; control; control = control->ancestor<Control>()) {
    if (control->focus_mode != FocusMode::none) return set_focus(control);
    if (control->pointer == Pointer::stop || control->screen_placed()) return;
  }
}

// ---- Moving it ----

const std::vector<Control*>& InputState::find_focusable(const Control* from) {
  const Control* home = from;
  while (home && !home->keeps_focus) home = home->ancestor<Control>();
  focusable.clear();
  for (Control* control : Stage::get().impl().lists().controls)
    if (within_reach(*control) && (!home || control->is_below(*home))) focusable.push_back(control);
  return focusable;
}

bool InputState::navigate(const InputEvent& event) {
  static constexpr std::pair<const char*, Edge> SIDES[] = {
      {"ui_left", Edge::left}, {"ui_up", Edge::top}, {"ui_right", Edge::right}, {"ui_down", Edge::bottom}};
  Control* from = focused();
  if (!from) return false;
  Control* to = nullptr;
  for (const auto& [action, side] : SIDES)
    if (Actions::pressed(event, action, true, true)) to = Stage::get().focus_neighbour(*from, side);
  const bool next = Actions::pressed(event, "ui_next", true, true);
  const bool tab = next || Actions::pressed(event, "ui_previous", true, true);
  if (tab) to = tab_neighbour(*from, next);
  if (to) {
    set_focus(to);
    if (auto* field = dynamic_cast<TextField*>(to); field && tab) field->select_all();  // typing replaces what is there
    return true;
  }
  if (!Actions::pressed(event, "ui_accept")) return false;
  auto* button = dynamic_cast<Button*>(from);
  if (!button || button->disabled()) return false;
  button->press();
  return true;
}

Control* InputState::tab_neighbour(const Control& from, bool forward) {
  const std::string& path = forward ? from.next_focus : from.previous_focus;
  if (auto* wished = path.empty() ? nullptr : dynamic_cast<Control*>(from.at_path(path));
      wished && within_reach(*wished))
    return wished;
  const std::vector<Control*>& all = find_focusable(&from);
  const auto here = std::find(all.begin(), all.end(), &from);
  if (all.empty() || here == all.end()) return all.empty() ? nullptr : all.front();
  const size_t index = static_cast<size_t>(here - all.begin());
  return all[(index + (forward ? 1 : all.size() - 1)) % all.size()];
}

// ---- Stage and Control: focus ----

Control* Stage::focused() const { return _impl->input->focused(); }

void Stage::clear_focus() { _impl->input->set_focus(nullptr); }

const std::vector<Control*>& Stage::focusable() const { return _impl->input->find_focusable(); }

Control* Stage::focus_neighbour(const Control& from, Edge side) const {
  // A neighbour that cannot take the focus now hands it on to its own neighbour on that side.
  constexpr int MOST_STEPS = 64;
  const Control* at = &from;
  for (int i = 0; i < MOST_STEPS; ++i) {
    const std::string path = at->neighbour(side);
    auto* next = path.empty() ? nullptr : dynamic_cast<Control*>(at->at_path(path));
    if (!next) break;
    if (within_reach(*next)) return next;
    at = next;
  }
  const std::vector<Control*>& all = _impl->input->find_focusable(&from);
  const auto nearest_in = [&](const Scroll* list) {
    Control* nearest = nullptr;
    std::optional<Way> shortest;
    const Rect here = at->global_rect();
    for (Control* control : all) {
      if (control == &from || control == at || (list && !control->is_below(*list))) continue;
      const auto there = way(here, place_for(*at, *control, side), side);
      if (there && (!shortest || shorter(*there, *shortest, side))) shortest = there, nearest = control;
    }
    return nearest;
  };
  for (auto* list = at->ancestor<Scroll>(); list; list = list->ancestor<Scroll>())
    if (Control* inside = scrolls_on(*list, side) ? nearest_in(list) : nullptr) return inside;
  return nearest_in(nullptr);
}

void Control::grab_focus() {
  if (!Stage::exists() || !can_have_focus(*this)) return;
  Stage::get().impl().input->set_focus(this);
}

void Control::release_focus() {
  if (has_focus()) Stage::get().clear_focus();
}

bool Control::has_focus() const { return Stage::exists() && Stage::get().focused() == this; }

void Control::set_neighbour(Edge side, std::string path) { _neighbours[static_cast<int>(side)] = std::move(path); }

}  // namespace qm
