// The clean-up that closes a turn: damage over time, growth, and the end of everything that lasts for the turn only.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

void tick_statuses(BattleUnit& unit) {
  for (int* turns : {&unit.stun, &unit.silence, &unit.vulnerable, &unit.immobile, &unit.terror})
    if (*turns > 0) --*turns;
  if (!unit.frost_fresh && unit.frostbite > 0) --unit.frostbite;
  unit.frost_fresh = false;
}

}  // namespace

void BattleState::_tick_damage(const Unit& unit, int& ticks, EventKind kind, const char* text_key) {
  --ticks;
  _mark_hurt(unit, unit->take(1), false);
  _ev([&] { return Event(kind, tr(text_key, unit->name_text()), *unit); });
  resolve_deaths();
}

void BattleState::_damage_over_time(int player) {
  for (const Unit& unit : players[player].alive_units()) {
    if (on_duty(*unit) && unit->poison > 0)
      _tick_damage(unit, unit->poison, EventKind::poison, "battle.s_takes_1_poison_damage");
    if (on_duty(*unit) && unit->burn > 0)
      _tick_damage(unit, unit->burn, EventKind::burn, "battle.s_takes_1_burn_damage");
  }
}

void BattleState::_regenerate(int player) {
  for (int lane = 0; lane < location_count(); ++lane) {
    if (lane_effect(lane) != LaneEffect::regen) continue;
    for (const Unit& unit : lane_units_of(players[player], lane)) {
      const int before = unit->hp;
      unit->heal(1);
      if (unit->hp > before)
        _ev([&] { return Event(EventKind::heal, tr("battle.s_regenerates_1_hp", unit->name_text()), *unit); });
    }
  }
}

void BattleState::_end_of_turn() {
  resolve_deaths();
  for (int player : _turn_players()) _damage_over_time(player);
  for (int player : _turn_players()) _regenerate(player);
  for (int player : _turn_players_by_priority())
    for (const Unit& unit : players[player].alive_units())
      if (on_duty(*unit)) _essence_trigger(unit, Trigger::on_turn_end, 1);

  // Discharges whose effects the clean-up would take away again are held back until it is done.
  _ending_turn = true;
  for (int player : _turn_players_by_priority())
    for (const Unit& unit : players[player].alive_units()) {
      _charge(unit, Trigger::on_turn_end, 1);
      if (unit->may_charge() && unit->is_edge()) _charge(unit, Trigger::on_edge, 1);
    }
  _ending_turn = false;

  AbilityQueue composed;
  const Seats taking_part = _turn_players();
  for (int player : {0, 1})
    for (const Unit& unit : players[player].alive_units()) {
      if (!taking_part.has(player)) {
        _expire_module(*unit);
        _clear_turn_bonuses(*unit);
        unit->frost_fresh = false;
        continue;
      }
      ++unit->turns_survived;
      Abilities abilities = _abilities(*unit, Trigger::on_turn_end, true);
      if (unit->is_edge())
        for (AbilityRef ability : _abilities(*unit, Trigger::on_edge))
          if (ability->is_composed()) abilities.push_back(ability);
      if (std::any_of(abilities.begin(), abilities.end(), [](AbilityRef ability) { return ability->is_composed(); }))
        composed.push_back({unit, abilities});
      for (AbilityRef ability : abilities) _turn_end_effect(*unit, *ability);
      _expire_module(*unit);
      _clear_turn_bonuses(*unit);
      tick_statuses(*unit);
    }
  _run_late_discharges();
  _run_queued(composed);
  _end_contracts();
  refresh_auras();
}

void BattleState::_turn_end_effect(BattleUnit& unit, const Ability& ability) {
  const int cap = ability.cap >= 0 ? ability.cap : ability.amount;
  if (ability.effect == Effect::ritual) {
    const int gain = std::min(ability.amount, cap - unit.ritual_gained);
    if (gain <= 0) return;
    unit.ritual_gained += gain;
    unit.attack += gain;
    _ev([&] { return Event(EventKind::buff, tr("battle.s_gains_n_atk_from", unit.name_text(), gain), unit).to(unit); });
  } else if (ability.effect == Effect::plated) {
    const int gain = std::min(ability.amount, cap - unit.plated_gained);
    if (gain <= 0) return;
    unit.plated_gained += gain;
    unit.shield += gain;
    _ev([&] {
      return Event(EventKind::shield, tr("battle.s_gains_n_shield_from_2", unit.name_text(), gain), unit)
          .to(unit)
          .with("amount", gain);
    });
  }
}

void BattleState::_clear_turn_bonuses(BattleUnit& unit) {
  unit.kills_turn = 0;
  unit.temp_attack = 0;
  if (unit.temp_health != 0) {
    unit.max_hp = std::max(1, unit.max_hp - unit.temp_health);
    unit.hp = std::clamp(unit.hp, 1, unit.max_hp);  // losing temporary health never kills
    unit.temp_health = 0;
  }
  unit.temp_keywords.clear();
  for (Keyword keyword : unit.temp_states)
    if (bool* state = unit.keyword_state(keyword)) *state = false;
  unit.temp_states.clear();
}

}  // namespace qm
