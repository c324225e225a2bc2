// Standing effects: passive abilities, banners, and bonuses of units on an edge slot. They are never applied for good:
// every change of the board recomputes all of them.

#include <algorithm>

#include "core/battle/battle_state.h"
#include "core/catalogue/card_db.h"

namespace qm {

namespace {

bool stands(AbilityRef ability) {
  return ability->trigger == Trigger::passive || (ability->trigger == Trigger::on_edge && ability->is_composed());
}

template <class Do>
void for_living(std::array<PlayerState, 2>& players, Do&& act) {
  for (PlayerState& player : players)
    for (Unit& unit : player.field)
      if (unit && !unit->dead) act(*unit);
}

}  // namespace

void BattleState::refresh_auras() {
  const bool were_set = _aura_set;
  if (were_set) {
    for_living(players, [](BattleUnit& unit) {
      unit.aura = unit.aura_armor = 0;
      unit.aura_keywords.clear();
    });
    _aura_set = false;
  }
  for (PlayerState& player : players) {
    for (const Unit& unit : player.field) {
      if (!unit || unit->dead || unit->silence > 0 || !_has_standing(*unit)) continue;
      const auto apply = [&](const Abilities& abilities, bool plain_too) {
        for (AbilityRef ability : abilities) {
          if (plain_too && ability->effect == Effect::banner) _raise_banner(*unit, ability->amount);
          if (!ability->is_composed()) continue;
          for (AbilityRef part : ability->effects)
            if (CardDB::is_standing(ability->trigger, *part)) _hold_bonus(unit, part);
        }
      };
      apply(_abilities(*unit, Trigger::passive), true);
      if (unit->is_edge()) apply(_abilities(*unit, Trigger::on_edge), false);
    }
  }
  if (!were_set && !_aura_set) return;  // no unit has or gets a bonus
  for_living(players, [](BattleUnit& unit) {
    const int wanted = std::exchange(unit.aura_wanted, 0);
    if (wanted != unit.aura_health) _set_aura_health(unit, wanted);
  });
  // Dead units, which may return, and units with a maximum of 1 health may keep aura health until a later refresh.
  for (const PlayerState& player : players)
    for (const Unit& unit : player.field) _aura_set |= unit && unit->aura_health != 0;
}

bool BattleState::_has_standing(const BattleUnit& unit) {
  return unit.def->has_passive || (unit.equipment && unit.equipment->has_passive) ||
         (unit.module && unit.module->has_passive) || std::any_of(unit.upgrades.begin(), unit.upgrades.end(), stands) ||
         (unit.evolution && std::any_of(unit.evolution->abilities.begin(), unit.evolution->abilities.end(), stands));
}

// Strengthens the units beside the bearer, but only in its own location.
void BattleState::_raise_banner(const BattleUnit& unit, int amount) {
  for (int slot : {unit.slot - 1, unit.slot + 1}) {
    if (layout->lane(slot) != unit.lane() || !layout->holds(slot)) continue;
    const Unit& neighbour = players[unit.owner].field[slot];
    if (!neighbour || neighbour->dead) continue;
    neighbour->aura += amount;
    _aura_set = true;
  }
}

void BattleState::_hold_bonus(const Unit& holder, AbilityRef part) {
  if (part->effect == Effect::banner) return _raise_banner(*holder, part->amount);
  PartContext context;
  context.unit = holder;
  context.owner = holder->owner;
  context.slot = holder->slot;
  context.card = holder->def;
  for (const Unit& unit : _victims(part->target, context)) {
    if (unit->dead) continue;
    _aura_set = true;
    switch (part->effect) {
      case Effect::buff_attack: unit->aura += part->amount; break;
      case Effect::debuff_attack: unit->aura -= part->amount; break;
      case Effect::buff_health: unit->aura_wanted += part->amount; break;
      case Effect::debuff_health: unit->aura_wanted -= part->amount; break;
      case Effect::reduce_damage: unit->aura_armor += part->amount; break;
      case Effect::grant_keyword: unit->aura_keywords.add(part->keyword); break;
      default: break;
    }
  }
}

// Losing an aura never kills. Health that could not be taken from a wounded unit is not given back by the next aura.
void BattleState::_set_aura_health(BattleUnit& unit, int wanted) {
  const int old_max = unit.max_hp, old_hp = unit.hp;
  unit.max_hp = std::max(1, old_max + wanted - unit.aura_health);
  const int change = unit.max_hp - old_max;
  unit.aura_health += change;
  if (change > 0) {
    const int withheld = std::min(change, unit.aura_withheld);
    unit.aura_withheld -= withheld;
    unit.hp += change - withheld;
  } else {
    unit.hp = std::clamp(unit.hp, 1, unit.max_hp);
    unit.aura_withheld += std::max(0, -change - (old_hp - unit.hp));
  }
}

}  // namespace qm
