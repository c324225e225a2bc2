// A burst or stream of particles in 3D space: bright dots that face the camera, or little boxes that tumble. An emitter
// takes one draw call, and the graphics card computes each place from the particle's age, so a run-ahead costs nothing.
#pragma once

#include "scene/signal.h"
#include "scene/space/item3d.h"

namespace qm {

struct ParticleLook3D {
  int amount = 20;
  double lifetime = 1;
  bool one_shot = true;
  float released_at_once = 0;  // 0: spread over the lifetime, 1: all in the first moment
  double run_ahead = 0;
  // Starting places: in a ball, or with `ring` in a horizontal ring of that inner radius
  float radius = 0, ring = -1, ring_height = 0;
  Vec3 direction{0, 1, 0};
  float spread = 3.1415927f;  // half angle
  float speed_min = 0.5f, speed_max = 1;
  Vec3 gravity{0, 0, 0};
  float size_min = 0.03f, size_max = 0.06f;
  float spin_min = 0, spin_max = 0;  // of boxes, radians a second
  Color color{1, 1, 1};
  Vec3 box{0, 0, 0};     // sides of a box, times the size; 0: soft dots
  Surface3DRef surface;  // of boxes
  uint64_t seed = 0;     // 0: a new one each time
};

class Particles3D : public Item3D {
 public:
  explicit Particles3D(ParticleLook3D look);
  void restart();
  void set_emitting(bool on);  // off: the particles in the air live out their time
  bool emitting() const { return _emitting; }
  Signal<> on_finished;  // the last particle is gone, after a burst or after emitting was turned off
  void update(double dt) override;

 private:
  void _show();
  ParticleLook3D _look;
  double _time = 0, _stopped_at = -1;
  bool _emitting = true;
};

}  // namespace qm
