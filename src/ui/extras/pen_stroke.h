// One stroke of a quill, thick in its middle, that can be written: under a victory, across the beaten.
#pragma once

#include <array>

#include "scene/control.h"

namespace qm {

class PenStroke : public Control {
 public:
  using Path = std::array<Vec2, 4>;  // a curve's ends and the two points that bend it
  PenStroke(const Path& path, float half_width, Color color);
  void write(float share) { _written = share, redraw(); }
  void draw(Canvas& canvas) override;

 private:
  Polygon _outline(float from, float to, float grown) const;
  const Path _path;
  const float _half_width;
  const Color _color;
  float _written = 1;
};

}  // namespace qm
