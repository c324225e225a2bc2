// The essence side of planning: gives free points their colors, knows which colors a seat needs, and sorts planned
// orders so that every price can be paid.
#pragma once

#include <optional>
#include <vector>

#include "core/ai/planned_order.h"
#include "core/battle/battle_state.h"

namespace qm {

// How much a point of each color is worth to a seat now.
struct EssenceContext {
  bool wanted = false;  // false: no card asks for essence
  std::array<double, 4> weights{};
};

class AIEssence {
 public:
  static constexpr double SCORE_PER_ESSENCE = 0.5, PRICE_WEIGHT = 0.25;
  static constexpr double URGENT = 1.5, COVERED = 0.25;  // weights of a color that is short, and of one that is not
  static constexpr int STOCK_CAP = 6;
  static constexpr int SEARCH_LIMIT = 2000;  // steps of one search

  static void assign(BattleState& match, int seat);  // all free points of the seat

  // Cards
  static std::vector<AbilityRef> gains_of(CardRef card);
  static std::vector<const Price*> prices_of(CardRef card);  // of its abilities
  static bool uses_essence(CardRef card);

  // What essence is worth
  static EssenceContext context(const BattleState& match, int seat, bool count_evolutions = false);
  static double card_score(const EssenceContext& context, CardRef card);
  static bool has_consumers(const PlayerState& player);
  static double stock_value(const PlayerState& player);

  // The plan, sorted so that every price can be paid, with payments and colors filled in; nothing when that is
  // impossible.
  static std::optional<Plan> arrange(const BattleState& match, int seat, const Plan& plan);
  // The same for the largest part of the plan that can be paid, found greedily.
  static Plan arrange_payable(const BattleState& match, int seat, const Plan& plan);
};

}  // namespace qm
