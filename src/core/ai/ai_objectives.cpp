#include "core/ai/ai_objectives.h"

#include "core/ai/ai_profile.h"

namespace qm {

namespace {

// What the plan adds to a metric, as far as that can be told before the turn resolves.
int estimated_gain(const BattleState& match, int seat, const Plan& plan, Metric metric, int current) {
  const auto count = [&](auto&& of_order) {
    int sum = 0;
    for (const PlannedOrder& order : plan) sum += of_order(order);
    return sum;
  };
  std::array<bool, MAX_SLOTS> filled{};
  const auto fill_slots = [&] {
    for (int slot = 0; slot < match.field_size(); ++slot)
      filled[slot] = static_cast<bool>(match.players[seat].field[slot]);
    for (const PlannedOrder& order : plan)
      if (order.card->is_unit() && match.layout->holds(order.slot)) filled[order.slot] = true;
  };
  switch (metric) {
    case Metric::spells_cast: return count([](const PlannedOrder& order) { return order.card->is_spell(); });
    case Metric::units_played: return count([](const PlannedOrder& order) { return order.card->is_unit(); });
    case Metric::mana_spent: return count([](const PlannedOrder& order) { return order.card->cost; });
    case Metric::board_full: {
      fill_slots();
      const auto taken = std::count(filled.begin(), filled.begin() + match.field_size(), true);
      return (taken >= match.field_size() ? 1 : 0) - current;
    }
    case Metric::zones_full: {
      fill_slots();
      int full = 0;
      for (int lane = 0; lane < match.location_count(); ++lane) {
        bool all = true;
        for (int slot : match.lane_slots(lane)) all = all && filled[slot];
        full += all;
      }
      return full - current;
    }
    default: return 0;
  }
}

}  // namespace

bool AIObjectives::valued_by(std::string_view level) {
  return level == AIProfile::VETERAN || level == AIProfile::EXPERT || level == AIProfile::MASTER;
}

double AIObjectives::bonus(const BattleState& match, int seat, const Plan& plan) {
  if (!match.objectives_enabled || plan.empty()) return 0;
  double bonus = 0;
  for (const OpenObjective& objective : match.objectives) {
    const ObjectiveDef* definition = Objectives::definition(objective.id);
    if (objective.state != ObjectiveState::open || !definition || !definition->known_metric) continue;
    const int current = Objectives::value_of(match.metrics[seat], *definition), target = definition->target;
    const int gain = estimated_gain(match, seat, plan, definition->metric, current), need = target - current;
    if (gain <= 0) continue;
    bonus += WEIGHT * std::min(gain, need) / std::max(1, target);
    if (gain >= need && Objectives::value_of(match.metrics[1 - seat], *definition) < target) bonus += WEIGHT * 0.5;
  }
  return bonus;
}

}  // namespace qm
