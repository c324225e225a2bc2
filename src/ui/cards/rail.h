// The rail of metal that cards and prizes stand on, as high as its lines.
#pragma once

#include "cardkit/livery.h"
#include "scene/canvas.h"

namespace qm {

struct RailLook {
  float fade = 0;  // in which both its ends are lost
  float shadow = 0.35f;
  Color edge = Livery::CUT;
};
void draw_rail(Canvas& canvas, Vec2 from, float width, const RailLook& look = {});

// Where there are many: fainter, and open below when the ground there is dark.
void draw_quiet_rail(Canvas& canvas, Vec2 from, float width, bool closed = true);

}  // namespace qm
