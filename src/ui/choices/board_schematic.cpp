/*
 * Draws a board as two rows of small squares. Positions are worked out in a fixed space WIDTH
 * units wide, and draw alone applies the zoom, so cells() gives the same rectangles at any zoom.
 */
#include "ui/choices/board_schematic.h"

#include <algorithm>

#include "ui/toolkit/ui_theme.h"

namespace qm {

BoardSchematic::BoardSchematic(LayoutRef layout, float zoom, bool tight) : _zoom(zoom), _tight(tight) {
  pointer = Pointer::ignore;
  show_layout(layout);
}

void BoardSchematic::show_layout(LayoutRef layout) {
  _layout = layout;
  const float width = _tight ? std::min(WIDTH, content_width(*layout)) : WIDTH;
  set_minimum(Vec2{width, 2 * CELL + ROW_GAP} * _zoom);
  redraw();
}

float BoardSchematic::content_width(const Layout& layout) {
  float width = static_cast<float>(layout.locations - 1) * LOCATION_GAP;
  // A location with 4 slots takes 4 * 15 - 3 = 57, as no gap follows its last slot. Three of them
  // with two location gaps make 191.
  for (const int slots : layout.slots) width += static_cast<float>(slots) * (CELL + GAP) - GAP;
  return width;
}

std::vector<BoardSchematic::Cell> BoardSchematic::cells() const {
  std::vector<Cell> cells;
  // Negative for a board wider than WIDTH: 191 starts at -20.5 and is still centered, so shrinking
  // about the middle brings it inside.
  float x = (WIDTH - content_width(*_layout)) / 2;
  for (int location = 0; location < _layout->locations; ++location) {
    for (const int slot : _layout->lane_slots(location)) {
      cells.push_back({location, slot, false, {x, 0, CELL, CELL}});
      cells.push_back({location, slot, true, {x, CELL + ROW_GAP, CELL, CELL}});
      x += CELL + GAP;
    }
    // The last slot already added GAP, so 7 more make the 10 between locations.
    x += LOCATION_GAP - GAP;
  }
  return cells;
}

void BoardSchematic::draw(Canvas& canvas) {
  // The widest custom boards do not fit and are drawn smaller.
  const float zoom = _zoom * std::min(1.0f, WIDTH / content_width(*_layout));
  const Vec2 middle{WIDTH / 2, CELL + ROW_GAP / 2};
  canvas.transform(Transform2D::moved(size() / 2) * Transform2D::scaled({zoom, zoom}) * Transform2D::moved(-middle));
  for (const Cell& cell : cells()) {
    const Color side = cell.own ? UITheme::PLAYER : UITheme::ENEMY;
    canvas.rect(cell.rect, side.with_alpha(0.35f));
    canvas.rect_outline(cell.rect, side, 1.5f);
  }
}

}  // namespace qm
