// A card's damage as a share of its side's total: first that to units, then that to the base.
#pragma once

#include <algorithm>

#include "scene/control.h"

namespace qm {

class DamageBar : public Control {
 public:
  static constexpr float BAR_HEIGHT = 12;
  static constexpr Color UNITS_COLOR{0.34f, 0.71f, 0.91f}, BASE_COLOR{0.84f, 0.37f, 0};

  DamageBar();
  DamageBar& set_values(int units, int base, float share);
  std::pair<float, float> segment_fractions() const;  // of the whole length
  void set_grow(float share) { grow = share, redraw(); }
  int units = 0, base = 0;
  float share = 0, grow = 1;  // grow: how much of its length is drawn
  void draw(Canvas& canvas) override;
};

}  // namespace qm
