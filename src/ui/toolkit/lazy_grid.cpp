#include "ui/toolkit/lazy_grid.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"

namespace qm {

LazyGrid::LazyGrid(int columns, float gap_x, float gap_y) : Grid(columns, gap_x, gap_y) { updates(true); }

// Cells

Control& LazyGrid::add_cell(Builder builder) {
  auto& place = add<Control>();
  place.pointer = Pointer::pass;
  place.set_minimum(_cell_size);
  _cells.push_back({&place, std::move(builder)});
  if (eager || _cells.size() == 1) _build(_cells.back());
  return place;
}

void LazyGrid::clear() {
  Grid::clear();
  _cells.clear();
  _built = 0;
  _cell_size = {};
}

bool LazyGrid::is_built(int index) const {
  return index >= 0 && index < static_cast<int>(_cells.size()) && _cells[index].built;
}

void LazyGrid::_build(Cell& cell) {
  Control& content = cell.place->adopt(cell.builder());
  content.cover();
  cell.built = true, ++_built;
  if (_cell_size != Vec2{}) return;
  _cell_size = content.minimum_size();
  cell.place->set_minimum(_cell_size);
}

// Building ahead

void LazyGrid::update(double) {
  if (eager || _cells.empty() || !shown()) return;
  const Scroll* scroll = ancestor<Scroll>();
  if (!scroll || _cells.front().place->size().y <= 0) return;
  const Window window = _window(*scroll);
  if (_build_missing(window)) _free_far(window);
}

LazyGrid::Window LazyGrid::_window(const Scroll& scroll) const {
  const float top = to_local(scroll.to_global({})).y, bottom = to_local(scroll.to_global(scroll.size())).y;
  const float row = _cells.front().place->size().y + gaps().y, ahead = NEAR * (bottom - top);
  const auto row_at = [row](float y) { return static_cast<int>(std::floor(y / row)); };
  const auto held = [&](int index) { return std::clamp(index, 0, static_cast<int>(_cells.size())); };
  const int from = held(row_at(top - ahead) * columns()), to = held((row_at(bottom + ahead) + 1) * columns());
  return {from, std::clamp(row_at(top) * columns(), from, std::max(from, to)), to};
}

// What is seen comes first, then what lies above it.
bool LazyGrid::_build_missing(const Window& window) {
  const int64_t begun = steady_ms();
  const auto build = [&](int from, int to) {
    for (int i = from; i < to; ++i) {
      if (_cells[i].built) continue;
      _build(_cells[i]);
      if (static_cast<double>(steady_ms() - begun) >= BUDGET_MS) return false;
    }
    return true;
  };
  return build(window.first_seen, window.to) && build(window.from, window.first_seen);
}

void LazyGrid::_free_far(const Window& window) {
  const int kept = std::max(KEEP, window.to - window.from);
  if (_built <= kept) return;
  std::vector<int> far;
  for (int i = 0; i < static_cast<int>(_cells.size()); ++i)
    if (_cells[i].built && (i < window.from || i >= window.to)) far.push_back(i);
  const int middle = window.from + window.to;  // twice the middle, to stay whole
  std::stable_sort(far.begin(), far.end(),
                   [middle](int a, int b) { return std::abs(2 * a - middle) > std::abs(2 * b - middle); });
  far.resize(std::min(far.size(), static_cast<size_t>(_built - kept)));
  for (int index : far) {
    _cells[index].place->clear();
    _cells[index].built = false, --_built;
  }
  released.emit();
}

}  // namespace qm
