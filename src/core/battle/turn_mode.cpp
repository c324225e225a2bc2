// Attacks and the end of a turn in the alternating mode.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

Refusal BattleState::validate_attack(int player, int slot, int target_slot) const {
  if (const Refusal refusal = _turn_error(player)) return refusal;
  if (!layout->holds(slot) || (target_slot != -1 && !layout->holds(target_slot))) return {"battle.invalid_target"};

  const Unit attacker = living_at(player, slot);
  if (!attacker) return {"battle.no_unit_to_attack_with"};
  if (attacker->is_structure()) return {"battle.structures_do_not_attack"};
  if (attacker->attacks_left <= 0) return {"battle.unit_cannot_attack_now"};
  if (attacker->stun > 0) return {"battle.s_stunned_cannot_attack", 0, attacker->def};
  if (attacker->atk() == 0) return {"battle.zero_attack_cannot_attack"};

  const int rival = 1 - player;
  const Unit target = living_at(rival, target_slot);
  if (target_slot >= 0) {
    if (!target) return {"battle.there_no_unit_target_there"};
    if (target->stealth) return {"battle.stealth_cannot_be_attacked"};
    if (attacker->terror > 0 && target->atk() > attacker->atk()) return {"battle.terror_cannot_attack_stronger"};
  }
  if (taunted(rival) && !(target && target->has_keyword(Keyword::taunt))) return {"battle.taunt_attack_must_target"};
  return ACCEPTED;
}

Refusal BattleState::attack(int player, int slot, int target_slot) {
  if (const Refusal refusal = validate_attack(player, slot, target_slot)) return refusal;
  const Unit attacker = players[player].field[slot];
  const Unit target = living_at(1 - player, target_slot);
  --attacker->attacks_left;
  if (attacker->stealth && target) {
    attacker->stealth = false;
    _ev([&] {
      return Event(EventKind::stealth_end, tr("battle.s_attacks_unit_leaves_stealth", attacker->name_text()),
                   *attacker);
    });
  }

  Clash clash;
  Attack strike;
  strike.attacker = attacker;
  strike.target = target;
  strike.target_player = 1 - player;
  strike.slot = slot;
  strike.target_slot = target_slot;
  strike.life = attacker->charge_life;
  if (target) strike.target_life = target->charge_life;
  clash.add(strike);
  if (target && !target->is_structure()) {
    Attack answer;
    answer.attacker = target;
    answer.target = attacker;
    answer.target_player = player;
    answer.slot = target_slot;
    answer.target_slot = slot;
    answer.life = target->charge_life;
    answer.target_life = attacker->charge_life;
    answer.counter = true;
    clash.add(answer);
  }

  const ObjectiveMark mark = _obj_begin();
  _resolve_clash(clash);
  resolve_deaths();
  _obj_end(mark, -1);
  _run_reprisals();
  _check_winner();
  refresh_auras();  // conditions ask for health and kills, which have changed
  return ACCEPTED;
}

Refusal BattleState::end_turn(int player) {
  if (const Refusal refusal = _turn_error(player)) return refusal;
  const ObjectiveMark mark = _obj_begin();
  _end_of_turn();
  _obj_end(mark, -1);
  _run_reprisals();
  _check_winner();
  if (!is_over()) start_turn();
  return ACCEPTED;
}

}  // namespace qm
