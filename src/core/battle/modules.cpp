// Modules that wear out, are torn off, expire and become active again, and the two locations that reward a seat once a
// turn.

#include <algorithm>

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

// The plural ending is an argument of the text: nothing for 1, "s" for any other count, 0
// included.
std::string BattleState::turns_text(int count) { return tr("battle.n_turn_s", count, count == 1 ? "" : "s"); }

// Carries its own leading space, so a permanent effect leaves no gap in the sentence around it.
std::string BattleState::duration_text(const Ability& effect) {
  return effect.duration == Duration::permanent ? std::string() : " " + tr("battle.turn");
}

// Wear. What the module had added when it was put on stays with the unit.

void BattleState::_use_module(BattleUnit& unit, Holder kind, const Abilities& acted) {
  // Read before the slot is cleared, because the graveyard and the event still need the card.
  const CardRef module = unit.module_of(kind);
  ModuleState& state = kind == Holder::equipment ? unit.equipment_state : unit.module_state;
  const auto any = [&](UseMode mode) {
    return std::any_of(acted.begin(), acted.end(), [&](AbilityRef ability) { return effect_mode(ability) == mode; });
  };
  // Consuming outranks the other modes and returns early. Only a card from the module slot goes to
  // the graveyard; consumed equipment just leaves the unit.
  if (any(UseMode::consumed)) {
    (kind == Holder::equipment ? unit.equipment : unit.module) = nullptr;
    state = ModuleState::active;
    if (kind == Holder::module) players[unit.owner].graveyard.push_back(module);
    _ev([&] {
      int bonus = 0;
      // Bonuses add up: two consume_bonus abilities of 2 and 1 give a text with 3.
      for (AbilityRef ability : acted) bonus += ability->effect == Effect::consume_bonus ? ability->amount : 0;
      return Event(EventKind::consume,
                   bonus > 0 ? tr("battle.s_consumes_s_n_damage", unit.name_text(), shown_name(module), bonus)
                             : tr("battle.s_consumes_s", unit.name_text(), shown_name(module)),
                   unit);
    });
    return;
  }
  // When abilities of both modes acted, disabled wins over spent. An ability with neither mode
  // leaves the state alone and raises no event.
  const bool disabled = any(UseMode::activate_once_then_disabled);
  if (!disabled && !any(UseMode::once)) return;
  state = disabled ? ModuleState::disabled : ModuleState::spent;
  _ev([&] {
    const char* key = disabled ? "battle.s_s_used_now_disabled" : "battle.s_s_used_now_spent";
    return Event(EventKind::debuff, tr(key, unit.name_text(), shown_name(module)), unit).to(unit);
  });
}

// Removal

bool BattleState::_strip_module(Unit target, ModuleScope scope, CardRef source) {
  if (!target || target->dead) return false;
  CardRef removed = nullptr;
  // At most one thing is removed per call, and the module comes first. Equipment is reached only
  // when there is no module or the scope does not match it, and then only with the scopes
  // permanent and both.
  if (target->module && CardDB::scope_matches(scope, target->module)) {
    removed = target->take_module();
    players[target->owner].graveyard.push_back(removed);
  } else if (target->equipment && (scope == ModuleScope::permanent || scope == ModuleScope::both)) {
    removed = target->take_equipment();
  } else {
    return false;
  }
  _ev([&] {
    return Event(EventKind::debuff,
                 tr("battle.s_removes_s_from_s", shown_name(source), shown_name(removed), target->name_text()), *target)
        .to(*target);
  });
  refresh_auras();
  return true;
}

// Looks at the module slot only, and does nothing unless the card there is marked temporary.
void BattleState::_expire_module(BattleUnit& unit) {
  if (!unit.module || !unit.module->temporary) return;
  const CardRef module = unit.take_module();
  players[unit.owner].graveyard.push_back(module);
  _ev([&] {
    return Event(EventKind::debuff, tr("battle.s_s_expires", unit.name_text(), shown_name(module)), unit).to(unit);
  });
}

void BattleState::_reactivate_modules(BattleUnit& unit, const Ability& effect, CardRef source) {
  const auto reactivate = [&](BattleUnit& target) {
    // A unit on which nothing changed raises no event.
    if (!target.reactivate_modules()) return;
    _ev([&] {
      return Event(EventKind::buff, tr("battle.s_modules_s_active_again", shown_name(source), target.name_text()),
                   target)
          .to(target);
    });
  };
  // Any scope but all_own concerns this unit alone; all_own goes through the living units of its
  // seat.
  if (effect.scope != ModuleScope::all_own) return reactivate(unit);
  for (const Unit& ally : players[unit.owner].alive_units()) reactivate(*ally);
}

// Locations

void BattleState::_grant_lane_energy(const BattleUnit& fallen) {
  const int lane = fallen.lane();
  // The flag belongs to the lane and not to a seat: while it is set, a later loss there pays
  // nobody. The energy goes to the owner of the fallen unit.
  if (lane_effect(lane) != LaneEffect::energy || lane_energy_used[lane]) return;
  lane_energy_used[lane] = true;
  PlayerState& owner = players[fallen.owner];
  ++owner.energy;
  _ev([&] { return Event(EventKind::energy, tr("battle.s_gains_1_energy_from", owner.label()), fallen); });
}

void BattleState::_deploy_zone_shield(int player, BattleUnit& unit) {
  const int lane = unit.lane();
  // Here the flag is kept per seat and lane, so both seats can get the shield in the same lane.
  if (lane_effect(lane) != LaneEffect::deploy || lane_deploy_used[player][lane]) return;
  lane_deploy_used[player][lane] = true;
  ++unit.shield;
  _ev([&] {
    return Event(EventKind::shield, tr("battle.s_arrives_with_1_shield", unit.name_text()), player, unit.slot);
  });
}

}  // namespace qm
