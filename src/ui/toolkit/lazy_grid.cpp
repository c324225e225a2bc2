#include "ui/toolkit/lazy_grid.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "scene/stage.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

static constexpr float ROUNDING = 0.01f;

// The place of one cell. An empty cell takes the focus itself and builds its content at that moment, so that keys reach
// every cell, however fast the focus moves.
class LazyGrid::Cell : public Margin {
 public:
  explicit Cell(std::string id_) : id(std::move(id_)) {}

  void fill(std::unique_ptr<Control> made) {
    const std::vector<Control*> before = takers();
    const auto focused = std::find_if(before.begin(), before.end(), [](Control* one) { return one->has_focus(); });
    if (content) content->free_later();
    content = &adopt(std::move(made));
    built_key = key, built_for = TouchKit::form();
    focus_mode = FocusMode::none;
    if (focused != before.end()) pass_focus(focused - before.begin());
  }
  void empty() {
    content->free_later();
    content = nullptr;
  }
  bool stale() const { return !content || built_key != key || outdated(); }
  bool outdated() const { return content && built_for != TouchKit::form(); }

  // What can have the focus in here
  std::vector<Control*> takers() const {
    std::vector<Control*> found = all<Control>();
    std::erase_if(found, [](const Control* control) { return control->focus_mode != FocusMode::all; });
    return found;
  }
  bool holds_focus() const {
    const Control* focused = Stage::exists() ? Stage::get().focused() : nullptr;
    return focused && (focused == this || focused->is_below(*this));
  }
  void take_focus() { content ? pass_focus(0) : grab_focus(); }
  void pass_focus(ptrdiff_t index) const {  // to the one at the same place as before, or else to the first that can
    std::vector<Control*> heirs = takers();
    if (index < static_cast<ptrdiff_t>(heirs.size())) heirs.insert(heirs.begin(), heirs[index]);
    const auto heir = std::find_if(heirs.begin(), heirs.end(), [](Control* one) { return FocusKit::can_focus(*one); });
    if (heir != heirs.end()) (*heir)->grab_focus();
  }

  const std::string id;
  std::string key, built_key;
  TouchKit::Form built_for{};  // its size depends on the window
  Builder build;
  Control* content = nullptr;
  bool listed = true;
};

LazyGrid::LazyGrid(float gap_x, float gap_y, int least_columns) : _gap(gap_x, gap_y), _least_columns(least_columns) {
  updates(true);
}

// The list

LazyGrid::Cell& LazyGrid::_add(const std::string& id) {
  Cell& cell = add<Cell>(id);
  if (_keys_enter) cell.focus_mode = FocusMode::all;
  cell.on_focus_gained.connect([this, &cell] {
    if (cell.stale()) _build(cell);
    cell.pass_focus(0);
  });
  return *(_cells[id] = &cell);
}

void LazyGrid::show_cells(std::vector<Entry> entries) {
  const std::vector<Cell*> before = std::exchange(_shown, {});
  const auto focused = std::find_if(before.begin(), before.end(), [](Cell* cell) { return cell->holds_focus(); });
  for (Cell* cell : before) cell->listed = false;
  for (Entry& entry : entries) {
    const auto known = _cells.find(entry.id);
    Cell& cell = known == _cells.end() ? _add(entry.id) : *known->second;
    cell.key = std::move(entry.key);
    cell.build = std::move(entry.build);
    cell.listed = true;
    _shown.push_back(&cell);
  }
  _put_in_order();
  for (Cell* cell : before)
    if (!cell->listed) cell->hide(), cell->freeze(true);
  for (Cell* cell : _shown) {
    cell->show(), cell->freeze(false);
    if (eager && cell->stale()) _build(*cell);
  }
  if (!_shown.empty() && !_shown.front()->content) _build(*_shown.front());  // it sets the size of all cells
  if (focused != before.end() && !(*focused)->listed)
    if (Cell* heir = _nearest_listed(**focused)) heir->take_focus();
  needs_changed();
  _keep_place();
}

Control& LazyGrid::add_cell(Builder build) {
  Cell& cell = _add("#" + std::to_string(_cells.size()));
  cell.build = std::move(build);
  _shown.push_back(&cell);
  if (eager || count() == 1) _build(cell);
  return cell;
}

void LazyGrid::clear() {
  Container::clear();
  _cells.clear();
  _shown.clear();
  _first_seen = nullptr;
}

// Hidden cells keep their place among the others.
void LazyGrid::_put_in_order() {
  int next = 0;
  for (Cell* cell : _shown) {
    if (cell->index() < next)
      cell->move_to(next - 1);
    else
      next = cell->index() + 1;
  }
}

// `cell`, or the next one that is still in the list, or else the last one.
LazyGrid::Cell* LazyGrid::_nearest_listed(const Cell& cell) const {
  for (size_t i = static_cast<size_t>(cell.index()); i < children().size(); ++i)
    if (auto& next = static_cast<Cell&>(*children()[i]); next.listed) return &next;
  return _shown.empty() ? nullptr : _shown.back();
}

void LazyGrid::_build(Cell& cell) {
  cell.fill(cell.build());
  if (_keys_enter || cell.takers().empty()) return;
  _keys_enter = true;
  for (const auto& [id, other] : _cells)
    if (!other->content) other->focus_mode = FocusMode::all;
}

Control* LazyGrid::content(std::string_view id) const {
  const auto found = _cells.find(std::string(id));
  return found == _cells.end() ? nullptr : found->second->content;
}

int LazyGrid::built_count() const {
  return static_cast<int>(std::count_if(_shown.begin(), _shown.end(), [](const Cell* cell) { return cell->content; }));
}

bool LazyGrid::is_built(int index) const { return index >= 0 && index < count() && _shown[index]->content; }

// Places

Vec2 LazyGrid::_cell_size() const {
  Vec2 largest;
  for (const Cell* cell : _shown) {
    if (!cell->content || cell->outdated()) continue;
    const float width = cell->minimum_width();
    largest = {std::max(largest.x, width), std::max(largest.y, cell->minimum_height(width))};
  }
  return largest;
}

int LazyGrid::_columns_in(float width) const {
  if (_least_columns == ONE_ROW) return std::max(1, count());
  const float cell = _cell_size().x + _gap.x;
  return std::max(_least_columns, cell > 0 ? static_cast<int>((width + _gap.x + ROUNDING) / cell) : 1);
}

float LazyGrid::content_width() const {
  const int columns = _least_columns == ONE_ROW ? count() : _least_columns;
  return std::max(0.0f, static_cast<float>(columns) * (_cell_size().x + _gap.x) - _gap.x);
}

float LazyGrid::content_height(float width) const {
  const int columns = _columns_in(width), rows = (count() + columns - 1) / columns;
  return std::max(0.0f, static_cast<float>(rows) * _row_height() - _gap.y);
}

// Centers the columns, however few cells there are.
void LazyGrid::arrange() {
  const Vec2 cell = _cell_size(), step = cell + _gap;
  const int across = columns();
  const float left = std::max(0.0f, (size().x + _gap.x - static_cast<float>(across) * step.x) / 2);
  for (int i = 0; i < count(); ++i) {
    const Vec2 at{static_cast<float>(i % across), static_cast<float>(i / across)};
    place(*_shown[i], {Vec2{std::floor(left), 0} + at * step, cell});
  }
  if (across == _laid_columns && cell.y == _laid_height) return;
  _laid_columns = across, _laid_height = cell.y;
  _keep_place();
}

// Building ahead

void LazyGrid::update(double) {
  const Scroll* scroll = ancestor<Scroll>();
  if (!scroll || _shown.empty() || !shown()) return;
  for (Cell* cell : _shown)
    if (cell->outdated() && (eager || cell == _shown.front())) _build(*cell);  // the first sets the size of all
  if (_cell_size().y <= 0) return;
  const Transform2D from_scrolled = _to_scrolled(*scroll).inverse();
  const float top = (from_scrolled * scroll->scroll()).y,
              bottom = (from_scrolled * (scroll->scroll() + scroll->size())).y;
  _note_place(*scroll, top);
  if (eager) return;
  const Window window = _window(top, bottom);
  if (_build_missing(window)) _free_far(window);
}

LazyGrid::Window LazyGrid::_window(float top, float bottom) const {
  const float row = _row_height(), ahead = NEAR * (bottom - top);
  const int across = columns();
  const auto first_of = [&](float y) { return static_cast<int>(std::floor(y / row)) * across; };
  const int from = std::clamp(first_of(top - ahead), 0, count()),
            to = std::clamp(first_of(bottom + ahead) + across, 0, count());
  return {from, std::clamp(first_of(top), from, std::max(from, to)), to};
}

// Builds the visible cells and those below first, then those above.
bool LazyGrid::_build_missing(const Window& window) {
  const double begun = steady_seconds();
  const auto build = [&](int from, int to) {
    for (int i = from; i < to; ++i) {
      if (!_shown[i]->stale()) continue;
      _build(*_shown[i]);
      if ((steady_seconds() - begun) * 1000 >= BUDGET_MS) return false;
    }
    return true;
  };
  return build(window.first_seen, window.to) && build(window.from, window.first_seen);
}

// Outdated cells are freed first, and always: they may be larger than all others are now.
void LazyGrid::_free_far(const Window& window) {
  const auto is_old = [this](int index) { return _shown[index]->stale(); };
  std::vector<int> far;
  for (int i = 0; i < count(); ++i)
    if (_shown[i]->content && !_shown[i]->holds_focus() && (i < window.from || i >= window.to)) far.push_back(i);
  const auto others = std::stable_partition(far.begin(), far.end(), is_old);
  const int old = static_cast<int>(others - far.begin()), kept = std::max(KEEP, window.to - window.from);
  const int freed = std::clamp(built_count() - kept, old, static_cast<int>(far.size()));
  if (freed == 0) return;
  const int middle = window.from + window.to;  // twice the middle, to stay an integer
  std::stable_sort(others, far.end(),
                   [middle](int a, int b) { return std::abs(2 * a - middle) > std::abs(2 * b - middle); });
  far.resize(static_cast<size_t>(freed));
  for (int index : far) {
    _shown[index]->empty();
    if (_keys_enter) _shown[index]->focus_mode = FocusMode::all;
  }
  released.emit();
}

// The place in the list

// Converts the grid's coordinates to those of the scroll's content, which don't change while the list scrolls.
Transform2D LazyGrid::_to_scrolled(const Scroll& scroll) const {
  const Control* content = this;
  while (content->parent() != &scroll) content = content->ancestor<Control>();
  return content->global_layout_transform().inverse() * global_layout_transform();
}

void LazyGrid::_note_place(const Scroll& scroll, float top) {
  const float now = scroll.scroll().y, end = scroll.scroll_range().y;
  const bool by_player = now != _scrolled && now != _placed && std::abs(now - std::min(_placed, end)) > ROUNDING;
  _scrolled = now;
  if (!by_player) return;
  const int first = static_cast<int>(top / _row_height()) * columns();
  _first_seen = top > 0 && first < count() ? _shown[first] : nullptr;
  _begins_above = std::fmod(top, _row_height());
  _placed = NOWHERE;
}

// Only the player scrolls the list. When a search is cleared, the list is back where it was.
void LazyGrid::_keep_place() {
  auto* scroll = ancestor<Scroll>();
  const Cell* first = scroll && _first_seen ? _nearest_listed(*_first_seen) : nullptr;
  if (!first) return;
  const auto row = (std::find(_shown.begin(), _shown.end(), first) - _shown.begin()) / columns();
  const Vec2 top{0, static_cast<float>(row) * _row_height() + _begins_above};
  _placed = (_to_scrolled(*scroll) * top).y;
  scroll->set_scroll({scroll->scroll().x, _placed});
}

}  // namespace qm
