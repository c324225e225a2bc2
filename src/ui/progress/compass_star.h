// The star behind the next step of every road.
#pragma once

#include "scene/canvas.h"

namespace qm {

// `reach`: of its longest points; `turn` in radians.
void draw_compass_star(Canvas& canvas, Vec2 center, float reach, float turn = 0);

}  // namespace qm
