// Deaths: who rises again, what the dead still do, and the tokens they leave.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

Unit first_dead(const BattleState& match) {
  for (int slot = 0; slot < match.field_size(); ++slot)
    for (const PlayerState& player : match.players)
      if (const Unit& unit = player.field[slot]; unit && unit->dead) return unit;
  return nullptr;
}

}  // namespace

void BattleState::_bury(const Unit& unit) {
  PlayerState& owner = players[unit->owner];
  owner.field[unit->slot] = nullptr;
  if (!unit->is_token) owner.graveyard.push_back(unit->def);
  const KillerOf* killer = nullptr;
  for (const KillerOf& entry : _killers)
    if (entry.victim == unit) killer = &entry;
  _ev([&] {
    Event event(EventKind::death, tr("battle.unit_defeated", unit->name_text()), *unit);
    event.fields["name"] = unit->name_text();
    if (killer) event.fields["killer_player"] = killer->player, event.fields["killer_card"] = killer->card->name;
    return event;
  });
  if (killer) _killers.remove_at(killer - _killers.begin());
  _grant_lane_energy(*unit);
  refresh_auras();
}

void BattleState::resolve_deaths() {
  if (_resolving) return;
  if (!_any_dead()) return _flush_hurt();
  SummonList summons;
  _resolving = true;
  ++_cascade;
  while (true) {
    _credit_kills();
    const Unit fallen = first_dead(*this);
    if (!fallen) break;

    const bool risen = _risen.has(fallen);
    const bool reborn = fallen->reborn && fallen->silence == 0 && !risen;
    if (reborn || (!risen && _crypt_returns(*fallen))) {
      _risen.push_back(fallen);
      if (!reborn) crypt_used[fallen->owner] = true;
      _death_effects(fallen, summons);
      _rebirth(*fallen);
    } else {
      _bury(fallen);
      _death_effects(fallen, summons);
    }
    refresh_auras();
  }
  for (const Summon& summon : summons) _summon(summon);
  if (!summons.empty()) refresh_auras();
  _resolving = false;
  _flush_hurt();
  _end_cascade();
}

bool BattleState::_any_dead() const {
  for (const PlayerState& player : players)
    for (const Unit& unit : player.field)
      if (unit && unit->dead) return true;
  return false;
}

Units BattleState::_units_in_order() const {
  Units units;
  for (int slot = 0; slot < field_size(); ++slot)
    for (const PlayerState& player : players)
      if (const Unit& unit = player.field[slot]) units.push_back(unit);
  return units;
}

void BattleState::_credit_kills() {
  for (int slot = 0; slot < field_size(); ++slot)
    for (PlayerState& player : players) {
      const Unit& victim = player.field[slot];
      if (!victim || !victim->dead || !victim->killed_by) continue;
      const Unit killer = std::exchange(victim->killed_by, nullptr);
      ++killer->kills;
      ++killer->kills_turn;
      const auto known =
          std::find_if(_killers.begin(), _killers.end(), [&](const KillerOf& entry) { return entry.victim == victim; });
      KillerOf& entry = known != _killers.end() ? *known : _killers.emplace_back(victim);
      entry.player = killer->owner;
      entry.card = killer->def;
    }
}

bool BattleState::_crypt_returns(const BattleUnit& unit) const {
  return !crypt_used[unit.owner] && lane_effect(unit.lane()) == LaneEffect::crypt;
}

void BattleState::_rebirth(BattleUnit& unit) {
  unit.drop_evolution();
  unit.drop_charges();
  _hurt.remove(Unit(&unit));
  unit.dead = false;
  unit.hp = 1;
  unit.reborn = unit.prey = unit.frost_fresh = false;
  unit.aura_withheld = unit.shield = unit.temp_attack = 0;
  unit.aura = unit.aura_armor = 0;  // a refresh passes over the dead
  unit.aura_keywords.clear();
  unit.poison = unit.burn = unit.stun = unit.silence = unit.vulnerable = unit.immobile = unit.frostbite = unit.terror =
      0;
  _ev([&] { return Event(EventKind::reborn, tr("battle.s_reborn_with_1_hp", unit.name_text()), unit); });
}

void BattleState::_death_effects(Unit unit, SummonList& summons) {
  _essence_trigger(unit, Trigger::on_death);
  PlayerState& owner = players[unit->owner];
  const int rival = 1 - unit->owner;
  for (AbilityRef ability : _abilities(*unit, Trigger::on_death, true)) {
    const int amount = ability->amount;
    const Unit opposing = living_at(rival, unit->slot);
    switch (ability->effect) {
      case Effect::composed: {
        PartContext context;
        context.summons = &summons;
        _run_composed(unit, {ability}, context);
        break;
      }
      case Effect::damage_opposing:
        if (opposing) _death_hit(unit, opposing, amount);
        break;
      case Effect::damage_opposing_lane:
        for (const Unit& target : lane_units_of(players[rival], unit->lane())) _death_hit(unit, target, amount);
        break;
      case Effect::heal_base:
        owner.heal_base(amount);
        _ev([&] {
          return Event(EventKind::heal_base, tr("battle.s_heals_s_s_base", unit->name_text(), owner.label(), amount),
                       owner.index);
        });
        break;
      case Effect::remove_module: _strip_module(opposing, ability->scope, unit->def); break;
      case Effect::summon: summons.push_back({unit->owner, unit->lane(), amount, ability->token}); break;
      default: break;
    }
  }
}

void BattleState::_summon(const Summon& summon) {
  PlayerState& player = players[summon.owner];
  SmallVec<int, MAX_SLOTS + 1> candidates;
  if (summon.slot >= 0) candidates.push_back(summon.slot);
  if (summon.lane < 0)
    for (int slot = 0; slot < field_size(); ++slot) candidates.push_back(slot);
  else
    for (int slot : lane_slots(summon.lane)) candidates.push_back(slot);

  int left = summon.count;
  for (int slot : candidates) {
    if (left <= 0) return;
    if (!layout->holds(slot) || player.field[slot] || slot_blocked(player, slot)) continue;
    const Unit token = BattleUnit::make(summon.token ? summon.token : no_card(), summon.owner, slot, layout);
    token->is_token = true;
    player.field[slot] = token;
    --left;
    _ev([&] {
      return Event(EventKind::summon, tr("battle.summoned_s_s", token->name_text(), player.label()), *token);
    });
  }
}

void BattleState::_end_cascade() {
  if (--_cascade > 0) return;
  _risen.clear();
  _killers.clear();
}

}  // namespace qm
