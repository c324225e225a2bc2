/*
 * Stores in each control the relative paths to its neighbours. Lists, rows and grids first drop
 * what can't take the focus, then link the rest by position. The paths are worked out once and
 * hold node indices, so the layout has to be set again after controls are added, removed,
 * reordered, enabled or disabled.
 */
#include "ui/toolkit/focus_grid.h"

#include "scene/stage.h"

namespace qm {

namespace {

constexpr Edge ALL_SIDES[] = {Edge::left, Edge::top, Edge::right, Edge::bottom};

FocusGrid::Items usable(const FocusGrid::Items& items) {
  FocusGrid::Items found;
  for (Control* item : items) {
    // Casting a null item gives null, so this may come before the check of item.
    const auto* button = dynamic_cast<const Button*>(item);
    if (item && !item->leaving() && item->focus_mode != FocusMode::none && !(button && button->disabled()))
      found.push_back(item);
  }
  return found;
}

// By the nodes' indices, since most controls have no name. Empty when they aren't in the same tree.
std::string path_to(const Node& from, const Node& to) {
  if (&from == &to) return ".";
  std::string up;
  // Climbs from `from` to the nearest node that is or contains `to`, adding ".." for each level,
  // then spells the way down. A sibling with index 2 becomes "../@2", a direct child with that
  // index "@2".
  for (const Node* common = &from; common; common = common->parent(), up += up.empty() ? ".." : "/..") {
    if (common != &to && !to.is_below(*common)) continue;
    std::string down;
    for (const Node* node = &to; node != common; node = node->parent())
      down = "/@" + std::to_string(node->number()) + down;
    return up.empty() ? down.substr(1) : up + down;
  }
  return "";
}

void line(const FocusGrid::Items& all, bool wrap, Edge back, Edge forward) {
  const FocusGrid::Items items = usable(all);
  const size_t count = items.size();
  for (size_t i = 0; i < count; ++i) {
    // Adding count before subtracting 1 keeps the unsigned index from going below zero at i = 0.
    Control &item = *items[i], &before = *items[(i + count - 1) % count], &after = *items[(i + 1) % count];
    // Sides that aren't overwritten below lead back to the control itself, so the focus stays put
    // across the line and at the ends of one that doesn't wrap.
    for (const Edge side : ALL_SIDES) FocusGrid::link(item, side, item);
    if (wrap || i > 0) FocusGrid::link(item, back, before);
    if (wrap || i + 1 < count) FocusGrid::link(item, forward, after);
    // The previous and next controls go round even when `wrap` is false.
    item.previous_focus = path_to(item, before);
    item.next_focus = path_to(item, after);
  }
}

}  // namespace

void FocusGrid::column(const Items& items, bool wrap) { line(items, wrap, Edge::top, Edge::bottom); }
void FocusGrid::row(const Items& items, bool wrap) { line(items, wrap, Edge::left, Edge::right); }

void FocusGrid::grid(const std::vector<Items>& all_rows) {
  // Without empty rows, above and below have at least one control, which size() - 1, back() and
  // front() rely on.
  std::vector<Items> rows;
  for (const Items& row : all_rows)
    if (Items items = usable(row); !items.empty()) rows.push_back(std::move(items));
  for (size_t y = 0; y < rows.size(); ++y) {
    const Items &row = rows[y], &above = rows[(y + rows.size() - 1) % rows.size()],
                &below = rows[(y + 1) % rows.size()];
    for (size_t x = 0; x < row.size(); ++x) {
      Control& item = *row[x];
      link(item, Edge::left, *row[(x + row.size() - 1) % row.size()]);
      link(item, Edge::right, *row[(x + 1) % row.size()]);
      // Rows may differ in length: from index 4, a row of three is entered at its last control,
      // index 2.
      link(item, Edge::top, *above[std::min(x, above.size() - 1)]);
      link(item, Edge::bottom, *below[std::min(x, below.size() - 1)]);
      // Previous and next follow reading order, from the end of one row to the start of the next
      // and from the last control to the first.
      item.previous_focus = path_to(item, x > 0 ? *row[x - 1] : *above.back());
      item.next_focus = path_to(item, x + 1 < row.size() ? *row[x + 1] : *below.front());
    }
  }
}

void FocusGrid::link(Control& from, Edge side, const Control& to) { from.set_neighbour(side, path_to(from, to)); }

Control* FocusGrid::target(const Control& from, Edge side) {
  const std::string path = from.neighbour(side);
  // Also null when the path no longer leads to a control.
  return path.empty() ? nullptr : dynamic_cast<Control*>(from.at_path(path));
}

void FocusGrid::leave_line_edit(TextField& field) {
  field.on_input.connect([&field](InputEvent& event) {
    for (const auto& [action, side] : {std::pair{"ui_up", Edge::top}, std::pair{"ui_down", Edge::bottom}}) {
      if (!Actions::pressed(event, action, true)) continue;
      Control* next = Stage::get().focus_neighbour(field, side);
      // The event isn't taken here, so it stays available to others when there is nowhere to go.
      if (!next || next == &field) return;
      event.take();
      return next->grab_focus();
    }
  });
}

}  // namespace qm
