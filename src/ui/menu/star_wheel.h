// A wheel of light behind the cards of a reading: rings, a moon in each of its eight shapes, a chain of stars. It turns
// once in four minutes.
#pragma once

#include "scene/control.h"

namespace qm {

class StarWheel : public Control {
 public:
  static constexpr float RADIUS = 400;
  StarWheel();
  void ready() override;
  void draw(Canvas& canvas) override;
};

}  // namespace qm
