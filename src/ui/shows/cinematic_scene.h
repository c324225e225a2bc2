// A great card's art as large as the window: its ground seen through the card's own frame, which has grown beyond the
// screen, the figure before it, and the name in metal. A card without layers of art stands there as a card.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class CinematicScene : public Control {
 public:
  CinematicScene(CardRef card, Color accent, Vec2 view, double pace);
  static void add_air(Control& scene, Color accent);  // darkness from the edges, and embers
  static constexpr std::string_view AIR = "Air";

 private:
  void _add_art(CardRef card, Color accent, double pace);
  void _add_card(CardRef card, Color accent);
  void _add_name(CardRef card, Color accent, double pace);
  const Vec2 _view;
};

}  // namespace qm
