// An equipment module as a card that flies to its place on the unit.
#pragma once

#include <functional>
#include <memory>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class ModuleEquipFx {
 public:
  static constexpr float SIDE_SCALE = 0.72f;  // of the unit's card, while the module waits beside it
  static constexpr double OUT_TIME = 0.3, HOLD = 0.55, FLY_TIME = 0.38, FADE_TIME = 0.35;
  static constexpr float LAND_SCALE = 0.16f;
  static constexpr int LAYER_Z = 60;

  static Vec2 badge_point(const Rect& card);  // where a card wears its permanent module
  static std::unique_ptr<Control> card_holder(CardRef module, Vec2 size);

  struct Flight {
    Rect host;        // the unit's card, on the stage like all places here
    int side = 1;     // where the module waits: 1 right of the card, -1 left
    Vec2 target;      // usually badge_point()
    double pace = 1;  // factor on all times
    std::function<void()> on_land;
    Rect from;  // start of a flight that doesn't wait beside the card; empty: it waits
  };
  // Null when flights are off; `on_land` has run by then.
  static Control* play(Control& layer, CardRef module, Flight flight);
  static double duration(bool beside = true);  // at pace 1
  static void fade_out(Control& card, double pace = 1);
};

}  // namespace qm
