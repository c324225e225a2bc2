// A small drawing of a board: both sides' slots, location by location, the rival's above the player's own.
#pragma once

#include <vector>

#include "core/battle/board_layout.h"
#include "scene/control.h"

namespace qm {

class BoardSchematic : public Control {
 public:
  static constexpr float CELL = 12, GAP = 3, LOCATION_GAP = 10, ROW_GAP = 6, WIDTH = 150;

  // `zoom` scales the drawing and its minimum size; `tight`: no wider than its board.
  explicit BoardSchematic(LayoutRef layout, float zoom = 1, bool tight = false);
  void show_layout(LayoutRef layout);
  LayoutRef layout() const { return _layout; }

  struct Cell {
    int location, slot;
    bool own;
    Rect rect;
  };
  std::vector<Cell> cells() const;  // centered in WIDTH, before the zoom
  static float content_width(const Layout& layout);

  void draw(Canvas& canvas) override;

 private:
  LayoutRef _layout;
  const float _zoom;
  const bool _tight;
};

}  // namespace qm
