// Slowly rising, fading motes behind a screen's content.
#pragma once

#include "scene/particles.h"

namespace qm {

class Ambient : public Particles {
 public:
  static constexpr int MOTES = 70;
  static constexpr Color COLOR{1, 0.77f, 0.38f, 0.28f};        // dust in the light of a lamp
  static Ambient& add_to(Control& host, Color color = COLOR);  // follows the host's size
  explicit Ambient(Color color);
  void fit(const Control& host);
};

}  // namespace qm
