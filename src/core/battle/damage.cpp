// What changes damage: a unit's defences, the guard of a bastion, the breach that adds to a strike on a base.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

int cut_of(AbilityRef ability) {  // of a composed ability
  int cut = 0;
  for (AbilityRef part : ability->effects)
    if (part->effect == Effect::reduce_damage) cut += part->amount;
  return cut;
}

}  // namespace

int BattleState::_mitigate(BattleUnit& target, int amount, bool piercing) {
  if (amount <= 0 || _barrier_blocks(target, amount)) return 0;
  const int weakness = (target.vulnerable > 0) + target.prey;
  if (piercing) return amount + weakness;

  int damage = std::max(0, amount - target.aura_armor);
  const auto lower = [&](int by) { damage = std::max(0, damage - by); };

  // `first_hit` holds only while the conditions of the reductions are read.
  const bool mark = target.first_hit;
  target.first_hit = target.blows_turn == 0;
  const Abilities reductions = _abilities(target, Trigger::on_take_damage);
  target.first_hit = mark;
  for (AbilityRef ability : reductions) {
    if (ability->effect == Effect::reduce_damage) lower(ability->amount);
    if (!ability->is_composed() || damage <= 0) continue;
    if (const int cut = cut_of(ability); cut > 0 && _spend(target, ability)) lower(cut);
  }
  for (AbilityRef ability : _abilities(target, Trigger::on_take_damage)) {
    if (ability->effect != Effect::reactive_armor || target.armor_used || damage <= 0) continue;
    lower(ability->amount);
    target.armor_used = true;
  }
  return damage > 0 ? damage + weakness : 0;
}

bool BattleState::_barrier_blocks(BattleUnit& unit, int amount) {
  if (amount <= 0 || !unit.barrier) return false;
  unit.barrier = false;
  _ev([&] { return Event(EventKind::barrier, tr("battle.s_s_barrier_cancels_hit", unit.name_text()), unit).to(unit); });
  return true;
}

int BattleState::_excess(const BattleUnit& target, int damage, bool piercing, Projection& projection) {
  Projection::Entry* expected = nullptr;
  for (Projection::Entry& entry : projection.entries)
    if (entry.unit == &target) expected = &entry;
  if (!expected) expected = &projection.entries.emplace_back(&target, target.hp, target.shield);
  const int soaked = piercing ? 0 : std::min(expected->shield, damage);
  const int through = damage - soaked;
  const int excess = std::max(0, through - expected->hp);
  expected->hp = std::max(0, expected->hp - through);
  expected->shield -= soaked;
  return excess;
}

int BattleState::_guard_base(PlayerState& player, int amount) {
  if (amount <= 0 || bastion_used[player.index] || !_bastion_active(player.index)) return amount;
  bastion_used[player.index] = true;
  _ev([&] { return Event(EventKind::guard, tr("battle.bastion_reduces_damage_s_s", player.label()), player.index); });
  return amount - 1;
}

bool BattleState::_bastion_active(int player) const {
  for (int lane = 0; lane < location_count(); ++lane)
    if (lane_effect(lane) == LaneEffect::bastion && lane_units_of(players[player], lane).size() >= 2) return true;
  return false;
}

void BattleState::_arm_breaches() {
  for (const PlayerState& player : players)
    for (int lane = 0; lane < location_count(); ++lane) {
      const bool full = static_cast<int>(lane_units_of(player, lane).size()) == lane_slots(lane).count;
      if (full && !lane_was_full[player.index][lane] && lane_effect(lane) == LaneEffect::breach) {
        breach_armed[player.index][lane] = true;
        _ev([&] {
          return Event(EventKind::lane_arm, tr("battle.s_s_lane_n_full", player.label(), lane + 1), player.index);
        });
      }
      lane_was_full[player.index][lane] = full;
    }
}

int BattleState::_breach_bonus(const BattleUnit& attacker) {
  const int lane = attacker.lane();
  if (lane < 0 || !breach_armed[attacker.owner][lane]) return 0;
  breach_armed[attacker.owner][lane] = false;
  _ev([&] { return Event(EventKind::breach, tr("battle.breach_adds_n_damage_base", BREACH_BONUS), attacker); });
  return BREACH_BONUS;
}

}  // namespace qm
