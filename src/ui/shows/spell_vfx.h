// Visual effects on a card's targets, chosen by kind: sparks, rings, lightning, small symbols. Every piece frees
// itself; only the host has to stay. Reduced effects keep every piece, with fewer sparks.
#pragma once

#include <string_view>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class SpellVfx {
 public:
  static constexpr double ORB_TIME = 0.42;
  static constexpr double FIRST = 0.45, NEXT = 0.3;  // seconds until a card's effects show, and between them

  // `kind` is one of PresentationEvents::VFX; any other shows a plain ring. `color` is for kinds without a color of
  // their own.
  static void play(Control& host, std::string_view kind, Control& target, Color color, double pace);
  static void play_card(Control& host, CardRef card, Control& target, double pace);  // one for each effect
  static void projectile(Control& host, Vec2 from, Vec2 to, Color color, double pace);
  static void plug(Control& host, Control& target, Color color, double pace);  // a module clicks into place
};

}  // namespace qm
