// One stroke of a quill, thickest in the middle, that can appear as if written: under the word of a victory, or across
// a beaten character.
#pragma once

#include <array>

#include "scene/control.h"

namespace qm {

class PenStroke : public Control {
 public:
  using Path = std::array<Vec2, 4>;  // the control points of a cubic Bezier curve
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
