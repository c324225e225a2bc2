// The scene of a great card whose art has no layers: the card itself before light in its faction's colour, and its
// name. All others are seen through CardImmersive.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class CinematicScene : public Control {
 public:
  CinematicScene(CardRef card, Vec2 view);
  static void add_air(Control& scene, Color accent);  // darkness from the edges, and embers
  static constexpr std::string_view AIR = "Air";

 private:
  void _add_card(CardRef card, Color accent);
};

}  // namespace qm
