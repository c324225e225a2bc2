// The unopened pack of a ceremony: it waits, is torn along its seam and bursts. The ceremony treats its two forms
// alike: a 3D one, and a flat one where there are no models, no display or few effects.
#pragma once

#include <memory>
#include <string>

#include "scene/control.h"
#include "ui/packs/tear_swipe.h"
#include "ui/packs/tween_list.h"

namespace qm {

class SealedPack : public Control {
 public:
  static std::unique_ptr<SealedPack> make(const std::string& kind, const std::string& finish);

  virtual void lay_out(const Rect& pack, Vec2 area) { set_rect(pack); }  // `area`: size of the ceremony
  // The tear line in the pack's present pose, from left to right, in the ceremony's units
  virtual TearSwipe::Seam seam() const = 0;
  Vec2 mouth() const { return (seam()[0] + seam()[1]) * 0.5f; }

  virtual void wait() {}  // moves until somebody touches it
  virtual void stop_waiting() {}
  // `pen`: the pointer's x, in the ceremony's units.
  virtual void set_tear(float share, int direction, float pen) = 0;
  virtual void burst() = 0;        // it hides itself at the end
  virtual void end() { hide(); }   // stops at once, whatever it is doing
  Color foil{0.36f, 0.22f, 0.6f};  // color of its scraps

 protected:
  SealedPack();
};

}  // namespace qm
