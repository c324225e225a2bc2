// Studs on the upper rim of a panel, one for each step of some progress: divisions of the ladder, hours of a day.
#pragma once

#include <vector>

#include "scene/canvas.h"

namespace qm {

struct LipStud {
  static constexpr float SMALL = 7, LARGE = 10, PRESENT = 14;  // half its width
  Color metal;
  float half = SMALL;
  bool empty = false;  // only its socket is there
};

// Spread evenly over a panel of that width; the present one shines.
void draw_lip_studs(Canvas& canvas, float width, const std::vector<LipStud>& studs);

}  // namespace qm
