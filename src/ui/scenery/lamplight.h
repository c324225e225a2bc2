// The warm light, with floating dust, of a lamp above the left of a screen. It lies over the backdrop, below everything
// else, and is drawn once.
#pragma once

#include "scene/control.h"

namespace qm {

class Lamplight : public Control {
 public:
  explicit Lamplight(float strength = 1) : _strength(strength) {
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override;

 private:
  const float _strength;
};

// Darkens the upper part of a backdrop, so that text on it can be read.
class InkAbove : public Control {
 public:
  explicit InkAbove(float reach) : _reach(reach) {  // share of the height where it has faded out
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override;

 private:
  const float _reach;
};

}  // namespace qm
