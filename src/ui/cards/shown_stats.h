// The live numbers of a unit, where they differ from those printed on its card. The caller fills in what it knows; an
// empty record shows the card as printed.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/color.h"
#include "core/battle/battle_unit.h"

namespace qm {

struct ShownStats {
  std::optional<int> atk, hp;
  std::string atk_text, hp_text;             // printed in place of the numbers: "5→3"
  std::optional<Color> atk_color, hp_color;  // CardFaceLab::NUMBER_BUFF and NUMBER_NERF mark a number
  int shield = 0;
  std::optional<std::vector<ChargeBar>> charge_bars;
  const Route* evolution = nullptr;  // the route that the unit took

  bool empty() const {
    return !atk && !hp && atk_text.empty() && hp_text.empty() && !atk_color && !hp_color && shield == 0 &&
           !charge_bars && !evolution;
  }
};

}  // namespace qm
