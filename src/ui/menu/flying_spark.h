// A spark that leads the eye: it flies over the screen and draws a line of light behind it.
#pragma once

#include <functional>

#include "scene/control.h"

namespace qm {

class FlyingSpark : public Control {
 public:
  // Flies between two points of the stage, then calls `arrived`; without animations it calls that at once.
  static void fly(Control& host, Vec2 from, Vec2 to, std::function<void()> arrived);
  void draw(Canvas& canvas) override;

 private:
  FlyingSpark(Vec2 from, Vec2 to);
  Vec2 _point(float way) const;
  Vec2 _from, _over, _to;
  float _way = 0;
};

}  // namespace qm
