// A band of light that runs over a large card from time to time, cut to the card's outline.
#pragma once

#include "scene/control.h"

namespace qm {

class CardGleam : public Control {
 public:
  CardGleam();
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  double _time = 0;  // since the last gleam began
  float _way = 1;    // of the band: 0 before the card, 1 beyond it
};

}  // namespace qm
