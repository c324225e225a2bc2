// What a plan is worth for the side objectives of the match.
#pragma once

#include <string_view>

#include "core/ai/planned_order.h"
#include "core/battle/battle_state.h"

namespace qm {

class AIObjectives {
 public:
  static constexpr double WEIGHT = 3.0;

  static bool valued_by(std::string_view level);  // from "veteran" on
  static double bonus(const BattleState& match, int seat, const Plan& plan);
};

}  // namespace qm
