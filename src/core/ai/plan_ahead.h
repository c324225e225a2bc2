// A turn that the "master" thinks out while the player still plans, a few milliseconds at a time. It knows what its
// seat may see when it begins; should that change, the turn has to be planned anew. Only thinking uses up the time
// budget.
#pragma once

#include <optional>

#include "base/json.h"
#include "core/ai/ai_master.h"

namespace qm {

class PlanAhead {
 public:
  PlanAhead(const BattleState& match, int seat, const AIProfile& profile);
  void think(double milliseconds);
  std::optional<Plan> finish();  // thinks to the end

  bool is_for_turn(const BattleState& match, int seat) const { return match.turn == _turn && seat == _seat; }
  bool still_holds(const BattleState& match, int seat) const;  // the seat sees what it saw at the beginning

 private:
  static Json _seen_by(const BattleState& match, int seat);
  void _pause_clock();

  const int _turn, _seat;
  const Json _seen;
  AIProfile _profile;  // its time budget is what is left of it
  std::optional<AIMaster> _search;
};

}  // namespace qm
