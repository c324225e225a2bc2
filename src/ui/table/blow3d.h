// A blow, as the whole table sees it: for a moment all sinks into the dark but the place where two cards meet, light
// runs over the stone in cracks and a ring, and every shadow leans away from it.
#pragma once

#include "scene/tween.h"
#include "ui/table/table_eye.h"

namespace qm {

class Blow3D {
 public:
  // `ground` lies below the cards, `air` above them.
  Blow3D(const TableEye& eye, Control& ground, Control& air);
  // From the seat of the striker to where it hits. `lit` is told how bright the light is, 0 at the end.
  void strike(Vec3 from, Vec3 at, double pace, float strength, std::function<void(float light)> lit);
  void warm_up();  // draws a faint one for a moment: the first real blow then waits for no program and no picture

 private:
  void _draw_ground(Canvas& canvas) const;
  void _draw_air(Canvas& canvas) const;
  void _redraw() { _ground->redraw(), _air->redraw(); }

  const TableEye& _eye;
  Control *_veil, *_ground, *_air;
  Vec3 _from{0, 0, 0}, _at{0, 0, 0};
  float _time = -1, _strength = 1;  // seconds since it struck; below 0: none
  float _light = 0;                 // that the table knows of
  TweenRef _running;
};

}  // namespace qm
