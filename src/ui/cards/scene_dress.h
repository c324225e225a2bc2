// The surroundings of a card's art that fills the window: the card's frame, enlarged beyond the window, darkness at the
// bottom for the name, and the name in the metal of its faction.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class MetalText;

class SceneDress {
 public:
  static Color accent_of(CardRef card);                                 // its faction's color, or the theme's highlight
  static std::unique_ptr<Control> grown_frame(Vec2 view, Color metal);  // scales around its middle
  static std::unique_ptr<Control> night();
  // The name over a line with the stone of the card's rarity; `instead` replaces the card's own name.
  static MetalText& add_name(Control& to, CardRef card, Vec2 view, const std::string& instead = "");
};

}  // namespace qm
