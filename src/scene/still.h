// Sorts what a screen shows so that all that stands still can be kept as pictures: one of what lies at the bottom, one
// of what lies above things that move far behind (drifting motes, a living table), and one of what a control that is
// `one_piece` holds, since it moves as a whole. A busy frame then draws these and what moves, not everything.
#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry.h"

namespace qm {

// As they lie on each other. `ground`, `piece` and `upper` hold only what stands still.
enum class StillPart : uint8_t { ground, behind, piece, upper, front };

struct StillItem {
  Rect bounds;              // in pixels
  std::vector<Rect> spots;  // where it draws, when that is little of its bounds
  bool still;
  bool in_piece = false;  // in the control that moves as one piece
  bool reads = false;     // it shows what lies below it anywhere on the screen
};

class StillSorter {
 public:
  StillSorter(std::vector<StillItem> items, Vec2 pixels);  // from the back

  // The part of each item. Where two of them touch, their order stays. Only items from `first_upper` on go into the
  // upper pictures.
  std::vector<StillPart> sort(size_t first_upper) const;
  size_t best_first_upper() const;  // where that saves most
  void let_move(size_t item) { _items[item].still = false; }

 private:
  struct Sorting {
    std::vector<StillPart> parts;
    float saved = 0;  // pixels
  };
  Sorting _sort_from(size_t first_upper) const;

  std::vector<StillItem> _items;
  std::vector<std::vector<Rect>> _places;  // rectangles that cover each
  Vec2 _pixels;
};

}  // namespace qm
