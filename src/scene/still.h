// Sorts a screen's items so that the ones that stand still can be kept as pictures: one of the bottom, one of what is
// above things that move in the background (drifting motes, a living table), and one of the `one_piece` control, since
// it moves as a whole. A busy frame then draws only these pictures and what moves.
#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry.h"

namespace qm {

// From bottom to top. `ground`, `piece` and `upper` hold only what stands still.
enum class StillPart : uint8_t { ground, behind, piece, upper, front };

struct StillItem {
  Rect bounds;              // in pixels
  std::vector<Rect> spots;  // the parts it draws on, if they are a small share of its bounds
  bool still;
  bool in_piece = false;  // part of the `one_piece` control
  bool reads = false;     // its shader reads what is drawn below, anywhere on the screen
};

class StillSorter {
 public:
  StillSorter(std::vector<StillItem> items, Vec2 pixels);  // `items` from back to front

  // The part of each item. Items that overlap keep their order. Only items from index `first_upper` on go into the
  // upper pictures.
  std::vector<StillPart> sort(size_t first_upper) const;
  size_t best_first_upper() const;  // the `first_upper` that saves most drawing
  void let_move(size_t item) { _items[item].still = false; }

 private:
  struct Sorting {
    std::vector<StillPart> parts;
    float saved = 0;  // pixels
  };
  Sorting _sort_from(size_t first_upper) const;

  std::vector<StillItem> _items;
  std::vector<std::vector<Rect>> _places;  // for each item, rectangles that cover it
  Vec2 _pixels;
};

}  // namespace qm
