// A glow in the shape of a card.
#pragma once

#include "ui/cards/card_frame.h"
#include "ui/toolkit/glow_overlay.h"

namespace qm {

class PentagonGlow : public GlowOverlay {
 public:
  PentagonGlow();
  int side = 0;  // 0 own, 1 rival: whose card outline it follows
  void resized() override;
  void draw(Canvas& canvas) override;

 protected:
  void set_level(float level) override;
  void set_glow_color(Color color) override;

 private:
  std::vector<GlowRing> _rings;  // slow to compute: kept until the size changes
};

}  // namespace qm
