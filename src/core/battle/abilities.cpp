// Which abilities of a unit answer a trigger, and which unit is in a slot or lane.

#include "core/battle/battle_state.h"

namespace qm {

// Collects the abilities that answer the trigger. Calls `used` for each module that has some, with those abilities.
template <class Used>
Abilities BattleState::_answers(const BattleUnit& unit, Trigger trigger, Used&& used) const {
  Abilities found;
  if (unit.silence > 0) return found;
  const auto add = [&](const auto& abilities) {
    for (AbilityRef ability : abilities)
      if (ability->trigger == trigger && _met(unit, ability)) found.push_back(ability);
  };
  if (unit.def->has_trigger(trigger)) add(unit.def->abilities);
  for (Holder kind : {Holder::equipment, Holder::module}) {
    const CardRef module = unit.module_of(kind);
    if (!module || !module->has_trigger(trigger) || !unit.module_active(kind)) continue;
    const uint32_t before = found.size();
    add(module->abilities);
    if (found.size() > before) used(kind, found.begin() + before, found.end());
  }
  if (!unit.upgrades.empty()) add(unit.upgrades);
  if (unit.evolution) add(unit.evolution_abilities());
  return found;
}

Abilities BattleState::_abilities(BattleUnit& unit, Trigger trigger, bool fire) {
  return _answers(unit, trigger, [&](Holder kind, const AbilityRef* first, const AbilityRef* last) {
    if (fire) _use_module(unit, kind, Abilities(first, last));
  });
}

Abilities BattleState::_abilities(const BattleUnit& unit, Trigger trigger) const {
  return _answers(unit, trigger, [](Holder, const AbilityRef*, const AbilityRef*) {});
}

bool BattleState::_met(const BattleUnit& unit, AbilityRef ability) const {
  return ability->condition.empty() || BattleUnit::condition_met_for(unit, ability->condition, _surroundings(unit));
}

Surroundings BattleState::_surroundings(const BattleUnit& unit) const {
  const PlayerState& owner = players[unit.owner];
  return {&owner.field, &lane_effects, is_night(), owner.mana};
}

void BattleState::_credit(const Unit& victim, bool was_dead, const Unit& killer) {
  if (killer && !(killer == victim) && victim->dead && !was_dead) victim->killed_by = killer;
}

// Units by place

Unit BattleState::living_at(int player, int slot) const {
  Unit unit = unit_at(player, slot);
  return unit && !unit->dead ? unit : Unit();
}

Units BattleState::lane_units_of(const PlayerState& player, int lane) const {
  Units units;
  for (int slot : lane_slots(lane))
    if (const Unit& unit = player.field[slot]; unit && !unit->dead) units.push_back(unit);
  return units;
}

Units BattleState::lane_allies(const BattleUnit& unit) const {
  Units allies;
  for (int slot : lane_slots(unit.lane()))
    if (const Unit& ally = players[unit.owner].field[slot]; ally && !(ally == &unit) && !ally->dead)
      allies.push_back(ally);
  return allies;
}

Unit BattleState::first_ally_in_lane(const BattleUnit& unit) const {
  for (int slot : lane_slots(unit.lane()))
    if (const Unit& ally = players[unit.owner].field[slot]; ally && !(ally == &unit) && !ally->dead) return ally;
  return nullptr;
}

}  // namespace qm
