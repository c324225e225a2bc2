// The flame of a candle: on shelves, on tables, in the halls of the menu.
#pragma once

#include "scene/canvas.h"

namespace qm {

void draw_flame(Canvas& canvas, Vec2 foot, float height);

}  // namespace qm
