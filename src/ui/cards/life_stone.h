// The stone of a life with its number: how much damage it takes.
#pragma once

#include "scene/control.h"

namespace qm {

class LifeStone : public Control {
 public:
  LifeStone(int health, float width);
  void draw(Canvas& canvas) override;

 private:
  const int _health;
};

}  // namespace qm
