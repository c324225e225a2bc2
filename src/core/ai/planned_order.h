// An order that a computer opponent has planned but not programmed yet.
#pragma once

#include <optional>

#include "base/small_vec.h"
#include "core/battle/order.h"

namespace qm {

class BattleState;

struct PlannedOrder {
  CardRef card = nullptr;  // a card of the hand
  int slot = 0;
  int target_side = -1;  // -1 for units and modules; the seat that a spell is aimed at
  bool foundry = false;  // a unit that takes the foundry's discount
  Payment payment;       // filled in by the essence planner, like the colors of free gains
  GainColors colors;
};

// In the order of play. Planners that may find no plan give std::optional<Plan>; an empty plan plays nothing.
using Plan = SmallVec<PlannedOrder, 4>;

// Programs the plan order by order and gives the number of refusals; refused orders are passed over.
int program_plan(BattleState& match, int seat, const Plan& plan);

// What a unit costs in a slot, with the foundries' discounts that programmed and planned orders have left over.
int planned_cost(const BattleState& match, int seat, CardRef card, int slot, const Plan& plan);

}  // namespace qm
