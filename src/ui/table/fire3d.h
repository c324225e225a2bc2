// The lights on the 3D table: Fire3D is a flame in an inkwell with rising embers, Halo3D the drop of light that an
// obelisk holds. Both face the player.
#pragma once

#include "scene/particles.h"
#include "ui/table/board_set3d.h"
#include "ui/table/table_eye.h"

namespace qm {

class Fire3D : public Control {
 public:
  Fire3D(const TableEye& eye, const BoardSet3D::Fire& fire, Color embers, bool with_embers);
  void catch_fire(double delay);  // when the board opens
  void place();                   // call after the camera moves

 private:
  class Picture;
  void _rise();  // the embers

  const TableEye& _eye;
  const BoardSet3D::Fire _fire;
  const Color _ember_color;
  const bool _with_embers;
  Control *_glow, *_flame;
  Particles* _embers = nullptr;
};

class Halo3D : public Control {
 public:
  Halo3D(const TableEye& eye, const BoardSet3D::Drop& drop);
  void place();

 private:
  const TableEye& _eye;
  const Vec3 _middle;
};

}  // namespace qm
