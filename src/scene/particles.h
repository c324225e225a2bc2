// A burst or stream of small quads, starting around the control's origin. A particle's place is computed from its age,
// so a run-ahead costs nothing.
#pragma once

#include <vector>

#include "base/random.h"
#include "scene/control.h"

namespace qm {

struct ParticleLook {
  int amount = 20;
  double lifetime = 1;
  bool one_shot = true;
  float released_at_once = 0;  // 0: spread over the lifetime, 1: all in the first moment
  double run_ahead = 0;
  Vec2 box;                                            // half extent of the rectangle they start in; 0: a point
  float direction = -1.5707963f, spread = 3.1415927f;  // half angle
  float speed_min = 50, speed_max = 100;
  float damping = 0;  // speed lost a second
  float size_min = 4, size_max = 8;
  float spin_min = 0, spin_max = 0;
  Vec2 gravity;
  Color color{1, 1, 1};
  std::vector<GradientStop> color_over_life;
  TextureRef texture;  // null: a square
  Blend blend = Blend::normal;
  uint64_t seed = 0;  // 0: a new one each time
};

class Particles : public Control {
 public:
  explicit Particles(ParticleLook look);
  void restart();
  void set_emitting(bool on);  // off: the particles in the air live out their time
  bool emitting() const { return _emitting; }
  ParticleLook look;
  Signal<> on_finished;  // the last particle is gone, after a burst or after emitting was turned off
  bool free_when_done = false;
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  void _add(int index, std::vector<Vertex>& corners) const;
  double _time = 0, _stopped_at = -1;
  uint64_t _seed = 1;
  bool _emitting = true;
};

}  // namespace qm
