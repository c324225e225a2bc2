// Backgrounds of a lane on the 2D board: CellStyle behind each side's cells, StripStyle behind the lane's name between
// them. Slim ones, for phones, have a thin steel line in place of the painted frame.
#pragma once

#include "scene/style.h"

namespace qm {

// Fades from dark at the strip to the side's color at the outer edge
class CellStyle : public Style {
 public:
  CellStyle(Color strip, Color edge, bool own) : _strip(strip), _edge(edge), _own(own) {}
  StyleRef frame;  // null: a plain border
  Color border;
  float border_width = 1, radius = 10;
  bool slim = false;

  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<CellStyle>(*this); }

 private:
  Color _strip, _edge;
  bool _own;
};

// A plate with a light in the lane's color in its middle
class StripStyle : public Style {
 public:
  explicit StripStyle(bool slim_) : slim(slim_) { content = slim ? Sides(6, 3, 6, 4) : Sides(10, 2, 10, 6); }
  const bool slim;
  Color light{0, 0, 0, 0};

  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<StripStyle>(*this); }
};

}  // namespace qm
