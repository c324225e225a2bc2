#include "ui/board/cell_field.h"

namespace qm {

void CellField::set_gap(float gap) {
  if (std::exchange(_gap, gap) != gap) needs_changed();
}
void CellField::fold(bool on) {
  if (std::exchange(_folded, on) != on) needs_changed();
}

Vec2 CellField::span(int cells, bool folded) {
  const auto count = static_cast<float>(cells);
  return folded && cells > 1 ? Vec2{(count + 1) / 2, 1 + ROW} : Vec2{count, 1};
}

Vec2 CellField::_cell() const {
  const std::vector<Control*> cells = shown_children();
  return cells.empty() ? Vec2() : cells.front()->minimum_size();
}

float CellField::content_width() const {
  const int count = static_cast<int>(shown_children().size());
  const float across = span(count, _folded).x;
  return across * _cell().x + std::max(across - 1, 0.0f) * _gap;
}

float CellField::content_height(float) const {
  return span(static_cast<int>(shown_children().size()), _folded).y * _cell().y;
}

void CellField::arrange() {
  const std::vector<Control*> cells = shown_children();
  const Vec2 cell = _cell();
  const float step = (cell.x + _gap) * (_folded && cells.size() > 1 ? 0.5f : 1);
  Vec2 at = (size() - Vec2{content_width(), content_height(size().x)}) / 2;
  for (size_t i = 0; i < cells.size(); ++i, at.x += step) {
    const bool behind = _folded && i % 2 == 1, lower = _folded && cells.size() > 1 && behind == _own;
    place(*cells[i], {at + Vec2{0, lower ? cell.y * ROW : 0}, cell});
  }
}

}  // namespace qm
