// Flat boxes that stand in the lamp's light: bars catch it along their upper edge, discs at their upper left.
#pragma once

#include "scene/style.h"

namespace qm {

class LitStyle : public FlatStyle {
 public:
  enum class Shape { bar, disc, groove };  // groove: what a bar lies in
  explicit LitStyle(Shape form = Shape::bar) : shape(form) {}
  Shape shape;
  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<LitStyle>(*this); }
};

}  // namespace qm
