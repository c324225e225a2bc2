#include "core/ai/plan_ahead.h"

#include <limits>

#include "base/clock.h"
#include "core/ai/ai_essence.h"
#include "core/battle/seat_view.h"

namespace qm {

PlanAhead::PlanAhead(const BattleState& match, int seat, const AIProfile& profile)
    : _turn(match.turn), _seat(seat), _seen(_seen_by(match, seat)), _profile(profile) {
  _profile.reseed_for(match.turn, seat);
  _profile.start_clock();
  // The seat's essence gets its colors first, as in the match when the turn is taken.
  const auto own = match.duplicate_for_sim();
  own->objectives_enabled = match.objectives_enabled;
  own->objectives = match.objectives;
  own->metrics = match.metrics;
  AIEssence::assign(*own, seat);
  _search.emplace(*own, seat, _profile);
  _pause_clock();
}

bool PlanAhead::think(double milliseconds) {
  const double end = steady_seconds() + milliseconds / 1000;
  _profile.start_clock();
  bool goes_on = _search->step();
  while (goes_on && steady_seconds() < end) goes_on = _search->step();
  _pause_clock();
  return goes_on;
}

void PlanAhead::_pause_clock() {
  _profile.time_budget_ms = _profile.remaining_ms();
  _profile.stop_clock();
}

std::optional<Plan> PlanAhead::finish() {
  think(std::numeric_limits<double>::infinity());
  return _search->best();
}

bool PlanAhead::still_holds(const BattleState& match, int seat) const {
  return is_for_turn(match, seat) && _seen == _seen_by(match, seat);
}

// Leaves out whether a seat has locked in, which does not change the position.
Json PlanAhead::_seen_by(const BattleState& match, int seat) {
  Json view = SeatView::view_for(match, seat);
  for (Json& player : view["players"]) player.erase("locked");
  return view;
}

}  // namespace qm
