// The scene of a great card whose art has no layers: the card before light in its faction's color, and its name. Cards
// with layered art use CardImmersive.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class CinematicScene : public Control {
 public:
  CinematicScene(CardRef card, Vec2 view);
  static void add_air(Control& scene, Color accent);  // dark edges and embers
  static constexpr std::string_view AIR = "Air";

 private:
  void _add_card(CardRef card, Color accent);
};

}  // namespace qm
