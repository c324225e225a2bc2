// The goals of a match, shown large before the first turn: they pop up, can be read, and fly to their places.
#pragma once

#include <memory>
#include <vector>

#include "base/task.h"
#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class CardView;
class Tween;
using TweenRef = std::shared_ptr<Tween>;

class ObjectiveIntro : public Control {
 public:
  static constexpr float BIG_SCALE = 1.6f, GAP = 40;                                         // of the large cards
  static constexpr double POP_TIME = 0.35, STAGGER = 0.18, HOLD_TIME = 2.6, FLY_TIME = 0.6;  // at the usual speed
  static constexpr int LAYER = 140;

  ObjectiveIntro();

  struct Goal {
    CardRef card;
    Rect place;  // of the small card on the screen
  };
  // When the task ends, `finished` has been emitted and the intro frees itself. A press cuts the reading time short.
  Task<> play(std::vector<Goal> goals, double speed);
  Signal<> finished;

  void early_input(InputEvent& event) override;

 private:
  void _build(const std::vector<Goal>& goals);
  TweenRef _pop(double pace);
  TweenRef _fly(const std::vector<Goal>& goals, double pace);

  ColorBox* _dim;
  Column* _title;
  std::vector<CardView*> _cards;
  float _scale = BIG_SCALE;  // larger in a tall window
  bool _pressed = false;
};

}  // namespace qm
