// How the whole 3D table reacts to a blow: for a moment everything but the point of impact goes dark, light runs over
// the stone in cracks and a ring, and every shadow leans away from it.
#pragma once

#include "scene/tween.h"
#include "ui/table/table_eye.h"

namespace qm {

class Blow3D {
 public:
  // `ground` lies below the cards, `air` above them.
  Blow3D(const TableEye& eye, Control& ground, Control& air);
  // From the striker's seat to the point of impact. `lit` receives the brightness of the light, 0 at the end.
  void strike(Vec3 from, Vec3 at, double pace, float strength, std::function<void(float light)> lit);
  void warm_up();  // draws a faint blow for a moment, so that the first real one doesn't wait for shaders and textures

 private:
  void _draw_ground(Canvas& canvas) const;
  void _draw_air(Canvas& canvas) const;
  void _redraw() { _ground->redraw(), _air->redraw(); }

  const TableEye& _eye;
  Control *_veil, *_ground, *_air;
  Vec3 _from{0, 0, 0}, _at{0, 0, 0};
  float _time = -1, _strength = 1;  // seconds since the blow struck; below 0: none
  float _light = 0;                 // last passed to `lit`
  TweenRef _running;
};

}  // namespace qm
