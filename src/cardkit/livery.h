// What a faction's cards are made of: metal, enamel and mark, and the inks that all cards share.
#pragma once

#include <string_view>

#include "cardkit/facets.h"
#include "scene/picture.h"

namespace qm {

struct Livery {
  Color metal, enamel;
  Ramp ramp;
  TextureRef mark;  // white; null without a display

  // `element` is a faction; its color comes from the table that the game gave the kit.
  static const Livery& of(std::string_view element);
  static const Ramp& gold();

  static constexpr Color CUT = Color::hex("07040f"), HAIRLINE = Color::hex("f3d48c"), NIGHT = Color::hex("0a0716");
  static constexpr Color GOLD = Color::hex("d9ab4e");
  static void reset();  // call it when the table of colors has changed
};

}  // namespace qm
