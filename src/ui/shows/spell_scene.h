// The light of an aimed spell: the board goes dark but for its target, and the figure leaves the played card, flies
// along the ribbon and strikes, or sinks down on whom it helps. With reduced effects nothing of it is seen.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class SpellScene : public Control {
 public:
  static constexpr std::string_view NAME = "SpellScene";
  static constexpr int LAYER = 41;  // above the board and its panels, below the ribbon

  SpellScene();
  void darken(bool own, bool from_right, double pace);  // a card that will be aimed takes its edge
  void aim(CardRef card, const Rect& from, Control& target, double pace);
  void clear();

 private:
  class Night;
  void _end_after(double seconds, double pace);
  Ref<Night> _night;
};

}  // namespace qm
