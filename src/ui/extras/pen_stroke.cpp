/*
 * Samples a cubic Bezier curve into a closed polygon of changing width, up to the written share,
 * and fills it three times: dark and wider as a border, then in its color, then lighter along the
 * upper third.
 */
#include "ui/extras/pen_stroke.h"

#include <cmath>

#include "cardkit/livery.h"

namespace qm {

PenStroke::PenStroke(const Path& path, float half_width, Color color)
    : _path(path), _half_width(half_width), _color(color) {
  name = "PenStroke";
  pointer = Pointer::ignore;
}

// Between two lines along the stroke: -1 is its upper edge, 1 the lower one. `grown` widens it on both sides.
Polygon PenStroke::_outline(float from, float to, float grown) const {
  constexpr int STEPS = 60;
  Polygon upper, lower;
  const int last = static_cast<int>(STEPS * _written);
  for (int i = 0; i <= last; ++i) {
    const float t = static_cast<float>(i) / STEPS, s = 1 - t;
    const Vec2 at =
        _path[0] * (s * s * s) + _path[1] * (3 * s * s * t) + _path[2] * (3 * s * t * t) + _path[3] * (t * t * t);
    // The derivative without its factor 3, since only the direction counts.
    const Vec2 along =
        (_path[1] - _path[0]) * (s * s) + (_path[2] - _path[1]) * (2 * s * t) + (_path[3] - _path[2]) * (t * t);
    const Vec2 down = Vec2(-along.y, along.x) / std::max(along.length(), 0.01f);
    // The stroke is widest near t = 0.38, where t^0.72 is 0.5. Without the max, a sine rounded
    // below zero at t = 1 would make pow return NaN.
    const float wide = _half_width * std::pow(std::max(std::sin(PI * std::pow(t, 0.72f)), 0.0f), 1.2f);
    upper.push_back(at + down * (from * wide - grown));
    lower.push_back(at + down * (to * wide + grown));
  }
  upper.insert(upper.end(), lower.rbegin(), lower.rend());
  return upper;
}

void PenStroke::draw(Canvas& canvas) {
  constexpr float EDGE = 4.5f;
  if (_written <= 0.02f) return;
  canvas.polygon(_outline(-1, 1, EDGE), Livery::CUT);
  canvas.polygon(_outline(-1, 1, 0), _color);
  canvas.polygon(_outline(-1, -0.33f, 0), _color.lightened(0.45f));
}

}  // namespace qm
