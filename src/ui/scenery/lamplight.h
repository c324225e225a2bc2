// The warm light of a lamp that hangs above the left of a screen, with the dust that floats in it. It lies over the
// backdrop, below everything else, and is drawn once.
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

// Night that lies over the upper part of a backdrop, so that words can stand on it.
class InkAbove : public Control {
 public:
  explicit InkAbove(float reach) : _reach(reach) {  // share of the height at which it is gone
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override;

 private:
  const float _reach;
};

}  // namespace qm
