// The coach's drawings: himself, the frame around the target, and the pen that points at it.
#pragma once

#include "scene/widgets.h"

namespace qm {

class CardFigure;
class GlowOverlay;

class CoachTarget : public Control {  // a frame of light with four strong corners
 public:
  CoachTarget();
  void light(bool on);
  float level() const;  // of its glow
  void draw(Canvas& canvas) override;

 private:
  GlowOverlay* _glow;
};

class CoachPen : public Control {  // a nib that flies from one subject to the next, and bobs there
 public:
  static constexpr Vec2 SIZE{22, 56};
  static constexpr float BOB = 6;
  CoachPen();
  void point_at(Vec2 place, float angle);  // `place` of its tip; angle 0: from above, turned clockwise
  void fly();                              // from here to the next place it points at
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  Vec2 _from, _tip;
  double _time = 0;
  bool _placed = false;
};

class BubbleTip : public Control {  // on the edge of the bubble that faces the target
 public:
  static constexpr Vec2 SIZE{30, 16};
  BubbleTip();
  void lean(float slope);  // toward the target; `slope`: the way there, sideways by forward
  void draw(Canvas& canvas) override;

 private:
  float _lean = 0;
};

class ScribeCoin : public Control {  // the tip of his hood reaches over the rim
 public:
  static constexpr float SIDE = 122, OVERLAP = 6;
  ScribeCoin();
  void draw(Canvas& canvas) override;

 private:
  CardFigure* _figure;
};

void draw_lamplight(Canvas& canvas, Vec2 box);  // on the bubble's ground, from its upper left corner

}  // namespace qm
