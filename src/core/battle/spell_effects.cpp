// What one effect of a spell, a reprisal or a composed ability does to a unit, or to the caster's side of the match.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

void change_attack(BattleUnit& unit, const Ability& effect, int amount) {
  (effect.duration == Duration::permanent ? unit.attack : unit.temp_attack) += amount;
}

}  // namespace

template <class... Args>
void BattleState::_tell(EventKind kind, const char* text_key, const BattleUnit& unit, Args&&... args) {
  _ev([&] { return Event(kind, tr(text_key, unit.name_text(), args()...), unit).to(unit); });
}

void BattleState::_tell_blocked(const char* text_key, const BattleUnit& unit) {
  _ev([&] { return Event(EventKind::status_blocked, tr(text_key, unit.name_text()), unit); });
}

void BattleState::_lower_health(BattleUnit& unit, int amount) {
  const int loss = std::min(amount, unit.max_hp - 1);
  unit.max_hp -= loss;
  unit.hp = std::min(unit.hp, unit.max_hp);
  _tell(EventKind::debuff, "battle.s_loses_n_max_hp", unit, [&] { return loss; });
}

void BattleState::_grant_keyword(BattleUnit& unit, const Ability& effect) {
  const bool lasting = effect.duration == Duration::permanent;
  (lasting ? unit.granted_keywords : unit.temp_keywords).add(effect.keyword);
  if (lasting) {
    unit.gain_keyword_state(effect.keyword);
  } else if (bool* state = unit.keyword_state(effect.keyword); state && !*state) {
    *state = true;
    unit.temp_states.add(effect.keyword);
  }
  _tell(
      EventKind::buff, "battle.s_gains_s_s", unit, [&] { return keyword_text(effect.keyword); },
      [&] { return duration_text(effect); });
}

void BattleState::_relocate(const Unit& unit, int slot, CardRef card) {
  Field& field = players[unit->owner].field;
  const int from = unit->slot;
  field[from] = nullptr;
  field[slot] = unit;
  unit->slot = slot;
  _ev([&] {
    return Event(EventKind::push, tr("battle.s_pushed_by_s", unit->name_text(), shown_name(card)), *unit)
        .from(unit->owner, from)
        .to(*unit);
  });
}

std::string BattleState::keyword_text(Keyword keyword) {
  const std::string id(text_of(keyword)), key = "effect." + id;
  return I18n::has_text(key) ? tr(key) : id;
}

// ----- On one unit

void BattleState::_spell_damage(CardRef card, BattleUnit& unit, int amount, int source_player) {
  const Unit target(&unit);
  const int through = unit.take(_mitigate(unit, amount));
  _mark_hurt(target, through);
  _ev([&] {
    return Event(EventKind::spell_hit, tr("battle.s_takes_n_damage_from", unit.name_text(), through, shown_name(card)),
                 unit)
        .to(unit)
        .with("amount", through)
        .with("src_card", card->name)
        .with("src_player", source_player)
        .with("dst_card", unit.def->name);
  });
}

void BattleState::_apply_spell_effect(CardRef card, const Ability& effect, Unit target, bool from_spell) {
  BattleUnit& unit = *target;
  const int amount = effect.amount;
  const auto card_name = [&] { return shown_name(card); };
  const auto number = [&] { return amount; };
  if (from_spell && effect.effect != Effect::damage && effect.effect != Effect::mana_crystal) unit.mark_altered(card);

  switch (effect.effect) {
    case Effect::draw_cards:
      if (_spell_caster >= 0) _draw_cards(_spell_caster, amount);
      break;
    case Effect::mana_crystal:
      if (_spell_caster >= 0) _gain_crystal(_spell_caster);
      break;
    case Effect::damage: _spell_damage(card, unit, amount, _spell_caster); break;
    case Effect::damage_lane:
      for (const Unit& victim : lane_units_of(players[unit.owner], unit.lane()))
        _spell_damage(card, *victim, amount, _spell_caster);
      break;
    case Effect::shield:
      unit.shield += amount;
      _tell(EventKind::shield, "battle.s_gains_n_shield_from", unit, number, card_name);
      break;
    case Effect::heal:
      if (unit.dead) break;
      unit.heal(amount);
      _tell(EventKind::heal, "battle.s_heals_n_from", unit, number, card_name);
      break;
    case Effect::buff_attack:
      change_attack(unit, effect, amount);
      _tell(EventKind::buff, "battle.s_gains_n_atk_s", unit, number, [&] { return duration_text(effect); });
      break;
    case Effect::debuff_attack:
      change_attack(unit, effect, -amount);
      _tell(EventKind::debuff, "battle.s_loses_n_atk_s", unit, number, [&] { return duration_text(effect); });
      break;
    case Effect::buff_health:
      unit.max_hp += amount;
      unit.heal(amount);
      _tell(EventKind::buff, "battle.s_gains_n_max_hp", unit, number);
      break;
    case Effect::debuff_health: _lower_health(unit, amount); break;
    case Effect::grant_keyword: _grant_keyword(unit, effect); break;
    case Effect::grant_ability:
      if (!effect.granted) break;
      unit.upgrades.push_back(effect.granted);
      refresh_auras();
      _tell(EventKind::buff, "battle.s_gains_s", unit, card_name);
      break;
    case Effect::burn:
    case Effect::poison:
    case Effect::stun:
    case Effect::silence:
    case Effect::vulnerable:
    case Effect::immobilize:
    case Effect::frostbite: _apply_status(unit, effect.effect, amount, card); break;
    case Effect::terror: _apply_status(unit, Effect::terror, TERROR_TURNS, card); break;
    case Effect::mark_prey: _mark_prey(unit, card); break;
    case Effect::destroy:
      _tell(EventKind::destroy, "battle.s_destroyed_by_s", unit, card_name);
      unit.hp = 0;
      unit.dead = true;
      break;
    case Effect::proliferate:
      for (const Unit& ally : players[unit.owner].alive_units()) {
        if (ally->poison > 0 || ally->burn > 0) ally->mark_altered(card);
        _proliferate(*ally, card, amount);
      }
      break;
    case Effect::push: _push(target, card); break;
    case Effect::swap_stats: _swap_stats(unit); break;
    case Effect::return_to_hand: _return_to_hand(target, card); break;
    case Effect::move_lane: _move_lane(target, card, effect.lane); break;
    case Effect::reactivate_module: _reactivate_modules(unit, effect, card); break;
    case Effect::remove_module:
      if (!_strip_module(target, effect.scope, card))
        _tell(EventKind::status_blocked, "battle.s_has_no_matching_module", unit);
      break;
    case Effect::cleanse:
      unit.poison = unit.burn = 0;
      _tell(EventKind::cleanse, "battle.s_cleansed_by_s", unit, card_name);
      break;
    default: break;
  }
}

// ----- On the caster's side

void BattleState::_apply_global_effect(int player, CardRef card, const Ability& effect) {
  PlayerState& seat = players[player];
  const int amount = effect.amount;
  switch (effect.effect) {
    case Effect::draw_cards: return _draw_cards(player, amount);
    case Effect::mana_crystal: return _gain_crystal(player);
    case Effect::damage_enemy_base: return _spell_hits_base(player, card, rival_of(player), amount);
    case Effect::heal_base: return _spell_heals_base(card, seat, amount);
    case Effect::damage_all:
      for (const Unit& unit : _units_in_order())
        if (!unit->dead) _spell_damage(card, *unit, amount, player);
      return;
    case Effect::buff_all_own:
      for (const Unit& unit : seat.alive_units()) {
        unit->mark_altered(card);
        const bool attack = effect.stat == Stat::attack;
        if (attack) {
          change_attack(*unit, effect, amount);
        } else {
          unit->max_hp += amount;
          unit->hp += amount;
          if (effect.duration != Duration::permanent) unit->temp_health += amount;
        }
        _tell(
            EventKind::buff, attack ? "battle.s_gains_n_atk_s" : "battle.s_gains_n_max_hp_2", *unit,
            [&] { return amount; }, [&] { return duration_text(effect); });
      }
      return;
    case Effect::grant_keyword_all_own:
      for (const Unit& unit : seat.alive_units()) {
        unit->mark_altered(card);
        (effect.duration == Duration::permanent ? unit->granted_keywords : unit->temp_keywords).add(effect.keyword);
        _tell(
            EventKind::buff, "battle.s_gains_s_s", *unit, [&] { return keyword_text(effect.keyword); },
            [&] { return duration_text(effect); });
      }
      return;
    default: return;
  }
}

void BattleState::_spell_hits_base(int caster, CardRef card, PlayerState& base, int amount) {
  const int damage = _guard_base(base, amount);
  _ev([&] {
    return Event(EventKind::base_damage, tr("battle.s_hits_s_s_base", shown_name(card), base.label(), damage),
                 base.index)
        .to(base.index, -1)
        .with("amount", damage)
        .with("src_card", card->name)
        .with("src_player", caster);
  });
  _report_life(base, base.damage_base(damage));
  _check_winner();
}

void BattleState::_spell_heals_base(CardRef card, PlayerState& base, int amount) {
  base.heal_base(amount);
  _ev([&] {
    return Event(EventKind::heal_base, tr("battle.s_heals_s_s_base", shown_name(card), base.label(), amount),
                 base.index);
  });
}

// ----- Statuses

void BattleState::_apply_status(BattleUnit& unit, Effect status, int amount, CardRef source, bool in_combat) {
  // A unit gets a status from one source only once in each life of its owner.
  const BattleUnit::StatusSource key{source->name_id, static_cast<uint16_t>(players[unit.owner].life_index), status};
  if (unit.status_sources.has(key)) {
    _ev([&] {
      return Event(EventKind::status_blocked,
                   tr("battle.s_already_has_s_from", unit.name_text(), status_name(status), shown_name(source)), unit);
    });
    return;
  }
  unit.status_sources.push_back(key);
  const auto at_least = [&](int& turns) { turns = std::max(turns, amount); };
  switch (status) {
    case Effect::poison: unit.poison += amount; break;
    case Effect::burn: unit.burn += amount; break;
    case Effect::stun: at_least(unit.stun); break;
    case Effect::silence: at_least(unit.silence); break;
    case Effect::vulnerable: at_least(unit.vulnerable); break;
    case Effect::immobilize: at_least(unit.immobile); break;
    case Effect::terror: at_least(unit.terror); break;
    case Effect::frostbite:
      at_least(unit.frostbite);
      unit.frost_fresh = in_combat;
      break;
    default: break;
  }
  _tell(
      EventKind::status, "battle.s_gains_n_s_from", unit, [&] { return amount; }, [&] { return status_name(status); },
      [&] { return shown_name(source); });
}

void BattleState::_proliferate(BattleUnit& unit, CardRef source, int amount) {
  if (unit.poison == 0 && unit.burn == 0) return;
  const int ticks = std::max(1, amount);
  if (unit.poison > 0) unit.poison += ticks;
  if (unit.burn > 0) unit.burn += ticks;
  if (ticks == 1)
    _tell(EventKind::status, "battle.s_pending_poison_burn_grow", unit, [&] { return shown_name(source); });
  else
    _tell(
        EventKind::status, "battle.s_pending_poison_burn_grow_n", unit, [&] { return ticks; },
        [&] { return shown_name(source); });
}

void BattleState::_mark_prey(BattleUnit& unit, CardRef source) {
  for (const Unit& other : players[unit.owner].field)
    if (other) other->prey = false;
  unit.prey = true;
  _tell(EventKind::status, "battle.s_marked_as_prey_by", unit, [&] { return shown_name(source); });
}

// ----- Places

int BattleState::_free_slot_in_lane(const PlayerState& player, const BattleUnit& unit) const {
  if (unit.is_titan()) return -1;
  int nearest = -1;
  for (int slot : lane_slots(unit.lane()))
    if (slot != unit.slot && _open_slot(player, slot) &&
        (nearest < 0 || std::abs(slot - unit.slot) < std::abs(nearest - unit.slot)))
      nearest = slot;
  return nearest;
}

void BattleState::_push(Unit unit, CardRef card) {
  if (unit->immobile > 0) return _tell_blocked("battle.s_immobilized_cannot_be_pushed", *unit);
  const int slot = _free_slot_in_lane(players[unit->owner], *unit);
  if (slot < 0) return _tell_blocked("battle.s_has_no_free_slot", *unit);
  _relocate(unit, slot, card);
}

void BattleState::_move_lane(Unit unit, CardRef card, LaneMove where) {
  if (unit->immobile > 0) return _tell_blocked("battle.s_immobilized_cannot_be_pushed", *unit);
  const int lane = lane_towards(where, unit->lane());
  if (lane != unit->lane())
    for (int slot : lane_slots(lane))
      if (_open_slot(players[unit->owner], slot)) {
        _relocate(unit, slot, card);
        return refresh_auras();
      }
  _tell_blocked("battle.s_has_no_free_slot", *unit);
}

int BattleState::lane_towards(LaneMove where, int lane) const {
  const int lanes = location_count();
  switch (where) {
    case LaneMove::left: return 0;
    case LaneMove::center: return lanes > 2 ? 1 : 0;
    case LaneMove::right: return lanes - 1;
    default: return (lane + 1) % lanes;
  }
}

void BattleState::_swap_stats(BattleUnit& unit) {
  const int attack = unit.atk(), health = unit.hp;
  unit.temp_attack = unit.temp_health = 0;
  unit.attack = health;
  unit.max_hp = unit.hp = std::max(1, attack);
  unit.aura_health = unit.aura_withheld = 0;
  _tell(
      EventKind::buff, "battle.s_swaps_stats_n_n", unit, [&] { return health; }, [&] { return unit.hp; });
}

void BattleState::_return_to_hand(Unit unit, CardRef card) {
  PlayerState& owner = players[unit->owner];
  owner.field[unit->slot] = nullptr;
  if (!unit->is_token) (owner.hand.size() < HAND_LIMIT ? owner.hand : owner.graveyard).push_back(unit->def);
  _ev([&] {
    return Event(EventKind::return_hand, tr("battle.s_returns_s_to_hand", shown_name(card), unit->name_text()), *unit)
        .to(*unit)
        .with("name", unit->name_text());
  });
  refresh_auras();
}

}  // namespace qm
