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
  bool in_piece = false;    // in the control that moves as one piece
  bool reads = false;       // it shows what lies below it anywhere on the screen
};

// The part of each item, items given from the back. Where two of them touch, their order stays. Only items from
// `first_upper` on go into the upper pictures.
std::vector<StillPart> sort_still(const std::vector<StillItem>& items, Vec2 pixels, size_t first_upper);
size_t best_first_upper(const std::vector<StillItem>& items, Vec2 pixels);  // where that saves most

}  // namespace qm
