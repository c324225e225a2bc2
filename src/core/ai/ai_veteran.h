// The "veteran": tries every affordable combination of its hand cards, places the cards of each on a light model of the
// board and keeps the combination that leaves the best board. The two levels above it take their candidates from here.
#pragma once

#include <optional>
#include <vector>

#include "core/ai/ai_profile.h"
#include "core/ai/planned_order.h"
#include "core/battle/battle_state.h"

namespace qm {

class AIVeteran {
 public:
  static constexpr double FILL = 0.6;     // share of an unblocked attack that counts towards the value of a slot
  static constexpr double LETHAL = 40.0;  // the weight of a threatened kill on a last life

  struct Candidate {
    Plan orders;
    double score = 0;  // minus infinity: no combination could be placed
    int index = 0;     // in the order of the enumeration
  };

  static std::optional<Plan> plan(const BattleState& match, int seat, const AIProfile& profile);
  // The best ones, best first; equal scores in the order of the enumeration.
  static std::vector<Candidate> candidates(const BattleState& match, int seat, const AIProfile& profile, int limit);
};

}  // namespace qm
