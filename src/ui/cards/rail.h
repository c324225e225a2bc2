// The metal rail under cards and prizes. Its height is that of its lines.
#pragma once

#include "cardkit/livery.h"
#include "scene/canvas.h"

namespace qm {

struct RailLook {
  float fade = 0;  // length over which each end fades out
  float shadow = 0.35f;
  Color edge = Livery::CUT;
};
void draw_rail(Canvas& canvas, Vec2 from, float width, const RailLook& look = {});

// A fainter rail, for screens with many. `closed`: with a dark line below, which dark ground doesn't need.
void draw_quiet_rail(Canvas& canvas, Vec2 from, float width, bool closed = true);

}  // namespace qm
