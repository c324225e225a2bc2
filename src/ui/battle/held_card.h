// On a phone the cards of the hand are small: the one under the finger shows all it says here, large over the board. It
// goes when the card is carried off, or the finger touches something else.
#pragma once

#include "scene/tween.h"
#include "ui/battle/battle.h"

namespace qm {

class HeldCard : public Control {
 public:
  explicit HeldCard(Battle& battle);
  void follow_hand();  // after the hand was built
  void update(double dt) override;

 private:
  void _show(int hand_index);
  void _place();
  Battle& _battle;
  float _head = 0;            // above it, where the coach speaks
  Control* _stand = nullptr;  // the card, and across what it says beside it
  TweenRef _fading;
};

}  // namespace qm
