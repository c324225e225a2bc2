// What happens when a unit enters the field.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

void BattleState::_shield_lane(const BattleUnit& unit, int amount) {
  const Unit ally = first_ally_in_lane(unit);
  if (!ally) return;
  ally->shield += amount;
  _ev([&] {
    return Event(EventKind::shield, tr("battle.s_shields_s_n", unit.name_text(), ally->name_text(), amount), *ally);
  });
}

void BattleState::_heal_lane(const BattleUnit& unit, int amount) {
  for (const Unit& ally : lane_allies(unit)) ally->heal(amount);
  _ev([&] { return Event(EventKind::heal, tr("battle.s_heals_lane_n", unit.name_text(), amount), unit); });
}

void BattleState::_arrive(const Unit& unit, AbilityRef ability) {
  const int amount = ability->amount;
  const Unit opposing = living_at(1 - unit->owner, unit->slot);
  switch (ability->effect) {
    case Effect::composed: _run_composed(unit, {ability}); break;
    case Effect::draw_cards: _draw_cards(unit->owner, amount); break;
    case Effect::remove_module: _strip_module(opposing, ability->scope, unit->def); break;
    case Effect::reactivate_module: _reactivate_modules(*unit, *ability, unit->def); break;
    case Effect::edge_bonus:
      if (!unit->is_edge()) break;
      unit->temp_attack += amount;
      _ev([&] { return Event(EventKind::buff, tr("battle.s_gains_n_atk_turn", unit->name_text(), amount), *unit); });
      break;
    case Effect::shield_lane: _shield_lane(*unit, amount); break;
    case Effect::heal_lane: _heal_lane(*unit, amount); break;
    case Effect::shield:
      unit->shield += amount;
      _ev([&] {
        return Event(EventKind::shield,
                     tr("battle.s_gains_n_shield_from", unit->name_text(), amount, shown_name(unit->def)), *unit);
      });
      break;
    case Effect::swap_stats_opposing:
      if (opposing) _swap_stats(*opposing);
      break;
    case Effect::return_opposing:
      if (opposing) _return_to_hand(opposing, unit->def);
      break;
    case Effect::damage_opposing:
      if (!opposing) break;
      _death_hit(unit, opposing, amount);
      resolve_deaths();
      break;
    default: break;
  }
}

void BattleState::_deploy_effects(Unit unit) {
  _wake_moon_for(unit->def, unit->owner, unit->slot);
  _essence_trigger(unit, Trigger::on_deploy);
  if (unit->may_generate() && unit->is_edge()) _essence_trigger(unit, Trigger::on_edge);
  _essence_trigger(unit, Trigger::on_install, 0, Holder::equipment);

  for (AbilityRef ability : _abilities(*unit, Trigger::on_deploy, true)) _arrive(unit, ability);
  if (unit->equipment) {
    if (!unit->dead) _run_composed(unit, _abilities(*unit, Trigger::on_install, true));
    _charge(unit, Trigger::on_install);
  }
  _charge(unit, Trigger::on_deploy);
}

// A unit hits another outside of combat, on arrival or when it dies. The caller resolves deaths.
void BattleState::_death_hit(const Unit& source, const Unit& target, int amount) {
  const int damage = _mitigate(*target, amount);
  const bool was_dead = target->dead;
  _mark_hurt(target, target->take(damage), true, source);
  _credit(target, was_dead, source);
  _ev([&] {
    return Event(EventKind::death_hit, tr("battle.s_s_death_hits_s", source->name_text(), target->name_text(), damage),
                 *target)
        .link(*source, *target, damage);
  });
}

}  // namespace qm
