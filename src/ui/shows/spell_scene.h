// The scene of an aimed spell: the board goes dark except for the target, and the card's figure flies from the played
// card along the ribbon and strikes the target, or sinks down on a unit it helps. Reduced effects turn the scene off.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class SpellScene : public Control {
 public:
  static constexpr std::string_view NAME = "SpellScene";
  static constexpr int LAYER = 41;  // above the board and its panels, below the ribbon

  SpellScene();
  void darken(bool own, bool from_right, double pace);  // a card that will be aimed appears at its edge
  void aim(CardRef card, const Rect& from, Control& target, double pace);
  void clear();

 private:
  class Night;
  void _end_after(double seconds, double pace);
  Ref<Night> _night;
};

}  // namespace qm
