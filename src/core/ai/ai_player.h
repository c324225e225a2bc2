// A computer seat of a match in which both seats plan in secret. Once a turn it plans, programs its orders and locks
// in. The level in its profile decides how well it plans. The greedy planner of the "apprentice" is here, since every
// higher level falls back on it and plays simulated turns with it.
//
//   AIPlayer opponent = AIPlayer::for_level("veteran", seed, "tempo", AIProfile::platform_budget_ms());
//   opponent.take_turn(match, 1);
#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "core/ai/ai_profile.h"
#include "core/ai/plan_ahead.h"
#include "core/ai/planned_order.h"
#include "core/battle/battle_state.h"

namespace qm {

class AIPlayer {
 public:
  AIPlayer() : AIPlayer(AIProfile::make()) {}
  explicit AIPlayer(AIProfile profile) : profile(std::move(profile)) {}
  static AIPlayer for_level(std::string_view level, int64_t seed = 0,
                            std::string_view personality = AIProfile::BALANCED,
                            int budget_ms = AIProfile::DEFAULT_BUDGET_MS);

  // Plans, programs and locks in the seat for the current planning phase.
  void take_turn(BattleState& match, int seat);
  // Plans ahead of take_turn, for about `milliseconds` a call. Only the "master" does so. False: take_turn is ready to
  // play.
  bool think(const BattleState& match, int seat, double milliseconds);

  AIProfile profile;
  int rejected = 0;                                         // orders that the rules refused, over the whole match
  std::function<void(BattleState&, int seat)> before_lock;  // a last step before locking in

  // The greedy planner: always the best-scoring order next.
  Plan _plan(const BattleState& match, int seat) const;
  static Plan _without_taken_revives(const BattleState& match, int seat, const Plan& plan);

  // Its scores, which other planners borrow
  static double _score_unit(const BattleState& match, int seat, CardRef card, int slot);
  static double _module_bonus(const BattleState& match, int seat, CardRef card, int slot);
  static double _score_spell(const BattleState& match, CardRef card, int side, int slot, bool own_side = false);
  static bool _destroys(CardRef card);
  // Whether the spell does nothing but act on every unit of a side that has none.
  static bool _finds_nobody(CardRef spell, bool own_units, bool rival_units);

 private:
  Plan _plan_for_level(const BattleState& match, int seat, PlanAhead* ahead);

  std::unique_ptr<PlanAhead> _ahead;
};

}  // namespace qm
