#include "ui/toolkit/frame_style.h"

#include <algorithm>

#include "scene/stage.h"

namespace qm {

namespace {

constexpr float LEAST_STRENGTH = 0.42f;

// Screens that were made for wide windows are shown larger in tall ones.
bool enlarged() {
  if (!Stage::exists()) return false;
  const Vec2 size = Stage::get().size();
  return Stage::get().pixels_a_unit() > 1.01f || size.y > size.x;
}

Sides times(const Sides& sides, float by) {
  return {sides.left * by, sides.top * by, sides.right * by, sides.bottom * by};
}

}  // namespace

void FrameStyle::draw(Canvas& canvas, const Rect& rect) const {
  PictureStyle now = *this;
  if (finer && enlarged()) now.texture = finer, now.picture_scale *= finer_scale;
  if (rect.size.y < low_below) {
    const float strength = std::max(LEAST_STRENGTH, rect.size.y / low_below);
    now.border = times(border, strength), now.reach = times(reach, strength);
    now.picture_scale /= strength;
  }
  now.PictureStyle::draw(canvas, rect);
}

}  // namespace qm
