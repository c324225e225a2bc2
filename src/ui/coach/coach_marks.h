// What the coach shows beside his words: himself, the frame around his subject, and the pen that points there.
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
  void point_at(Vec2 place, float angle);  // the place of its tip; 0: it comes from above, turned clockwise
  void fly();                              // to wherever it is told to point next
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  Vec2 _from, _tip;
  double _time = 0;
  bool _placed = false;
};

class BubbleTip : public Control {  // on the edge of the bubble that faces its subject
 public:
  static constexpr Vec2 SIZE{30, 16};
  BubbleTip();
  void lean(float slope);  // to one side, where its subject does not lie straight ahead: right of it as the tip looks
  void draw(Canvas& canvas) override;

 private:
  float _lean = 0;
};

class ScribeCoin : public Control {  // the tip of his hood looks over the rim
 public:
  static constexpr float SIDE = 122, OVERLAP = 6;
  ScribeCoin();
  void draw(Canvas& canvas) override;

 private:
  CardFigure* _figure;
};

void draw_lamplight(Canvas& canvas, Vec2 box);  // on the bubble's ground, from its upper left corner

}  // namespace qm
