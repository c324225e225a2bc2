#include "core/ai/planned_order.h"

#include <algorithm>

#include "core/battle/battle_state.h"

namespace qm {

int planned_cost(const BattleState& match, int seat, CardRef card, int slot, const Plan& plan) {
  if (!card->structure || !match._foundry_discounts(seat, card, slot)) return card->cost;
  for (const PlannedOrder& order : plan)
    if (order.foundry && match.layout->lane(order.slot) == match.layout->lane(slot)) return card->cost;
  return std::max(0, card->cost - 1);
}

}  // namespace qm
