// What a control tells effects about its shape. Card views and board slots are such targets; for all others effects use
// the control's rectangle.
#pragma once

#include "base/geometry.h"

namespace qm {

class EffectTarget {
 public:
  virtual ~EffectTarget() = default;
  virtual Polygon card_polygon() const { return {}; }  // the card's outline in the control's own space; empty: none
  virtual Rect effect_rect() const { return {}; }      // on the stage; empty: the control's own rectangle
};

}  // namespace qm
