// Plans the turn of the "master" while the player is still planning, a few milliseconds at a time. The plan rests on
// what the seat sees at the start; if that changes, the turn has to be planned anew. Only thinking uses up the time
// budget.
#pragma once

#include <optional>

#include "base/json.h"
#include "core/ai/ai_master.h"

namespace qm {

class PlanAhead {
 public:
  PlanAhead(const BattleState& match, int seat, const AIProfile& profile);
  bool think(double milliseconds);  // false: the search has ended
  std::optional<Plan> finish();     // completes the search

  bool is_for_turn(const BattleState& match, int seat) const { return match.turn == _turn && seat == _seat; }
  bool still_holds(const BattleState& match, int seat) const;  // the seat sees what it saw at the beginning

 private:
  static Json _seen_by(const BattleState& match, int seat);
  void _pause_clock();

  const int _turn, _seat;
  const Json _seen;
  AIProfile _profile;  // its time budget is the time that is left
  std::optional<AIMaster> _search;
};

}  // namespace qm
