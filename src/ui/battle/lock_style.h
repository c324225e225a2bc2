// The look of the lock button: a bar of polished metal that shines in its own color.
#pragma once

#include "scene/style.h"

namespace qm {

class LockStyle : public Style {
 public:
  explicit LockStyle(Color color = {1, 1, 1});
  Color color;
  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<LockStyle>(*this); }
  static TextureRef nib(Color ink);  // the sign before its words
};

}  // namespace qm
