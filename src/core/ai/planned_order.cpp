/*
 * Enters a finished plan into the match order by order, and prices a card against the orders
 * planned before it.
 */
#include "core/ai/planned_order.h"

#include <algorithm>

#include "core/battle/battle_state.h"

namespace qm {

int program_plan(BattleState& match, int seat, const Plan& plan) {
  int refused = 0;
  for (const PlannedOrder& order : plan) {
    const Cards& hand = match.players[seat].hand;  // shorter after each order
    // Looked up by card each time, since positions shift as orders leave the hand.
    const auto place = std::find(hand.begin(), hand.end(), order.card);
    if (place == hand.end() || match.program_order(seat, static_cast<int>(place - hand.begin()), order.slot,
                                                   order.target_side, order.payment, order.colors))
      ++refused;
  }
  return refused;
}

int planned_cost(const BattleState& match, int seat, CardRef card, int slot, const Plan& plan) {
  if (!card->structure || !match.foundry_discounts(seat, card, slot)) return card->cost;
  // One foundry discount per lane: a second structure there pays full price.
  for (const PlannedOrder& order : plan)
    if (order.foundry && match.layout->lane(order.slot) == match.layout->lane(slot)) return card->cost;
  return std::max(0, card->cost - 1);
}

}  // namespace qm
