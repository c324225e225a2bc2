// What an effect looks like on whom it reaches: sparks, rings, lightning, small signs, chosen by its kind. Every piece
// frees itself; only the host has to stay. Reduced effects leave every piece, with fewer sparks.
#pragma once

#include <string_view>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class SpellVfx {
 public:
  static constexpr double ORB_TIME = 0.42;
  static constexpr double FIRST = 0.45, NEXT = 0.3;  // seconds until a card's effects show, and between them

  // `kind` is one of PresentationEvents::VFX; any other shows the plain ring. `color` is for those without a colour.
  static void play(Control& host, std::string_view kind, Control& target, Color color, double pace);
  static void play_card(Control& host, CardRef card, Control& target, double pace);  // one effect for each it has
  static void projectile(Control& host, Vec2 from, Vec2 to, Color color, double pace);
  static void plug(Control& host, Control& target, Color color, double pace);  // a module clicks into place
};

}  // namespace qm
