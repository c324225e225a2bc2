// Composed abilities: when they may act, what they cost, where each of their parts aims and what it does there.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

// Whether a part acts when its ability runs. Others hold while the unit is in play, or act during damage reduction.
bool acts_now(Trigger trigger, AbilityRef part) {
  return !CardDB::is_standing(trigger, *part) &&
         !(trigger == Trigger::on_take_damage && part->effect == Effect::reduce_damage);
}

// Takes points that a seat holds. Some may have been given a color in secret; those are then not announced.
void take_points(PlayerState& seat, const Essence& points) {
  for (EssenceKind color : ESSENCE_COLORS) {
    at(seat.essence, color) -= at(points, color);
    at(seat.essence_assigned, color) = std::min(at(seat.essence_assigned, color), at(seat.essence, color));
  }
}

std::string source_name(const PartContext& context) {
  return context.unit ? context.unit->name_text() : shown_name(context.card);
}

Units lane_neighbours(const BattleState& match, const PartContext& context, Aim aim) {
  const BattleUnit& unit = *context.unit;
  switch (aim) {
    case Aim::self: return {context.unit};
    case Aim::opposing_unit: {
      const Unit opposing = match.unit_at(1 - context.owner, unit.slot);
      return opposing ? Units{opposing} : Units{};
    }
    case Aim::opposing_lane_units: return match.lane_units_of(match.rival_of(context.owner), unit.lane());
    case Aim::ally_in_lane: {
      const Unit ally = match.first_ally_in_lane(unit);
      return ally ? Units{ally} : Units{};
    }
    case Aim::other_allies_in_lane: return match.lane_allies(unit);
    default: return {};
  }
}

template <class Test>
Units allies_where(const BattleState& match, const PartContext& context, Test&& test) {
  Units allies;
  for (const Unit& unit : match.players[context.owner].field)
    if (unit && !unit->dead && !(unit == context.unit) && test(*unit)) allies.push_back(unit);
  return allies;
}

}  // namespace

void BattleState::_act_on_base(AbilityRef part, const PartContext& context, int seat) {
  PlayerState& base = players[seat];
  if (part->effect == Effect::heal) {
    base.heal_base(part->amount);
    _ev([&] {
      return Event(EventKind::heal_base,
                   tr("battle.s_heals_s_s_base", source_name(context), base.label(), part->amount), seat);
    });
    return;
  }
  const int damage = _guard_base(base, part->amount);
  _ev([&] {
    Event event(context.unit ? EventKind::base_hit : EventKind::base_damage,
                tr("battle.s_hits_s_s_base", source_name(context), base.label(), damage), seat);
    if (context.unit) event.add("from_player", context.unit->owner).add("from_slot", context.unit->slot);
    if (context.discharge) event.add("discharge", true);
    return std::move(event)
        .to(seat, -1)
        .with("amount", damage)
        .with("src_card", context.card->name)
        .with("src_player", context.owner);
  });
  _report_life(base, base.damage_base(damage), context.unit);
  _check_winner();
}

void BattleState::_summon_tokens(AbilityRef part, const PartContext& context) {
  Summon summon;
  summon.owner = context.owner;
  summon.lane = layout->lane(context.slot);
  summon.count = part->amount;
  summon.token = part->token;
  if (part->target == Aim::chosen) summon.slot = context.slot;
  if (context.summons)
    context.summons->push_back(summon);
  else
    _summon(summon);
}

void BattleState::_revive_card(AbilityRef part, const PartContext& context) {
  PlayerState& seat = players[context.owner];
  const int index = BattleState::_revivable_index(seat);
  if (index < 0) return;
  const CardRef card = seat.graveyard[index];

  const auto fits = [&](int slot) {
    return layout->holds(slot) && !seat.field[slot] && !slot_blocked(seat, slot) && _titan_fits(seat, card, slot);
  };
  const int lane = layout->lane(context.slot);
  int place = fits(context.slot) ? context.slot : -1;
  for (int slot = 0; place < 0 && part->target != Aim::chosen && slot < field_size(); ++slot)
    if ((lane < 0 || layout->lane(slot) == lane) && fits(slot)) place = slot;
  if (place < 0) return;

  if (!context.spell) {  // units bring each card back only once a turn
    const BattleState::Revival revival{context.owner, card->name_id};
    if (revived_cards.has(revival)) return;
    revived_cards.push_back(revival);
  }
  _revive_unit(context.owner, index, place);
}

// ----- Abilities

void BattleState::_run_composed(Unit unit, const Abilities& abilities, PartContext context) {
  for (AbilityRef ability : abilities) {
    if (!ability->is_composed()) continue;
    if (is_over()) return;
    if (!contains(POSTHUMOUS_TRIGGERS, ability->trigger) && !on_duty(*unit)) continue;
    const auto acts = [&](AbilityRef part) { return acts_now(ability->trigger, part); };
    const auto& parts = ability->effects;
    const auto acting = std::count_if(parts.begin(), parts.end(), acts);
    if (acting == 0 || !_spend(*unit, ability)) continue;

    context.unit = unit;
    context.owner = unit->owner;
    context.slot = unit->slot;
    context.card = unit->def;
    if (acting == static_cast<long>(parts.size())) {
      _run_parts(parts, context);
    } else {
      std::vector<AbilityRef> some;
      std::copy_if(parts.begin(), parts.end(), std::back_inserter(some), acts);
      _run_parts(some, context);
    }
  }
}

void BattleState::_run_cast(int player, CardRef card, AbilityRef ability, PartContext context) {
  _spell_caster = player;
  context.unit = nullptr;
  context.owner = player;
  context.card = card;
  context.spell = true;
  _run_parts(ability->effects, context);
}

void BattleState::_run_queued(const AbilityQueue& queue) {
  for (int player : _by_priority())
    for (const QueuedAbilities& entry : queue)
      if (entry.unit->owner == player && on_duty(*entry.unit)) _run_composed(entry.unit, entry.abilities);
}

// ----- Prices and uses

bool BattleState::_spend(BattleUnit& unit, AbilityRef ability) {
  const UseKey key = BattleUnit::use_key(ability);
  if (unit.uses_left(key, ability->limit) == 0 || !_pay_price(unit, ability)) return false;
  unit.spend_use(key, ability->limit);
  return true;
}

bool BattleState::_pay_price(BattleUnit& unit, AbilityRef ability) {
  const Price& price = ability->price;
  if (!price.present || price.total() == 0) return true;
  const Essence& held = players[unit.owner].essence;
  Essence paid = price.fixed;
  for (EssenceKind color : ESSENCE_COLORS)
    if (at(paid, color) > at(held, color)) return false;
  for (const CardDB::ColorChoice& allowed : CardDB::flexible_points(price)) {
    const EssenceKind color = _flexible_color(held, held, paid, allowed);
    if (color == EssenceKind::none) return false;
    ++at(paid, color);
  }
  take_points(players[unit.owner], paid);
  for (EssenceKind color : ESSENCE_COLORS)
    if (const int points = at(paid, color))
      _move_event(unit.owner, color, points, "spend", unit.slot, "battle.s_pays_n_s_essence_s", unit.def);
  return true;
}

// ----- Parts

void BattleState::_run_parts(const std::vector<AbilityRef>& parts, const PartContext& context) {
  ++_discharging;
  for (AbilityRef part : parts) {
    if (is_over()) break;
    _run_part(part, context);
  }
  refresh_auras();
  resolve_deaths();
  --_discharging;
  _flush_hurt();
}

void BattleState::_run_part(AbilityRef part, const PartContext& context) {
  const int player = context.owner, amount = part->amount;
  PlayerState& seat = players[player];
  switch (part->effect) {
    case Effect::gain_counter:
      if (context.unit && !context.unit->dead) _gain_counter(context.unit, part->counter, amount);
      return;
    case Effect::gain_essence:
      if (part->essence == EssenceKind::any) return _hold_essence(player, amount, context.slot);
      return _gain_essence(player, part->essence, amount, context.slot);
    case Effect::convert_essence: return _convert_essence(player, part->from, part->to, amount, context.slot);
    case Effect::steal_essence: return _steal_essence(player, part->essence, amount, context.slot);
    case Effect::draw_cards: return _draw_cards(part->target == Aim::enemy_base ? 1 - player : player, amount);
    case Effect::mana_crystal: return _gain_crystal(player);
    case Effect::hire: return _hire(player);
    case Effect::plunder: return _plunder(player);
    case Effect::open_rift:
      if (context.unit) _open_rift(context.unit->lane());
      return;
    case Effect::next_turn_mana:
      seat.energy += amount;
      _ev([&] {
        return Event(EventKind::next_mana, tr("battle.s_gets_n_mana_next_turn", seat.label(), amount), player)
            .with("amount", amount);
      });
      return;
    case Effect::give_card:
      if (part->given) _give_card(player, part->given, amount);
      return;
    case Effect::summon: return _summon_tokens(part, context);
    case Effect::revive: return _revive_card(part, context);
    default: break;
  }
  if (part->target == Aim::own_base) return _act_on_base(part, context, player);
  if (part->target == Aim::enemy_base) return _act_on_base(part, context, 1 - player);
  if (part->target == Aim::chosen && context.base >= 0) return _act_on_base(part, context, context.base);
  for (const Unit& victim : _victims(part->target, context))
    if (on_duty(*victim)) _apply_part(part, victim, context);  // an earlier part may have sent it off the board
}

Units BattleState::_victims(Aim aim, const PartContext& context) const {
  const auto present = [&](const Unit& unit) { return unit && on_duty(*unit) ? Units{unit} : Units{}; };
  switch (aim) {
    case Aim::chosen: return context.chosen ? *context.chosen : Units{};
    case Aim::attacker: return present(context.attacker);
    case Aim::attacked_unit: return present(context.attacked);
    case Aim::all_own_units: return players[context.owner].alive_units();
    case Aim::all_units: return _units_in_order();
    case Aim::all_enemy_units: return rival_of(context.owner).alive_units();
    case Aim::own_faction: {
      const Faction faction = context.unit ? context.unit->def->faction : context.card->faction;
      if (faction == Faction::none) return {};
      return allies_where(*this, context, [&](const BattleUnit& unit) { return unit.def->faction == faction; });
    }
    case Aim::own_family: {
      const Family family = context.unit ? context.unit->def->family : Family::none;
      if (family == Family::none) return {};
      return allies_where(*this, context, [&](const BattleUnit& unit) { return unit.def->family == family; });
    }
    default: break;
  }
  if (!context.unit || (aim == Aim::self && !in_place(*context.unit))) return {};
  return lane_neighbours(*this, context, aim);
}

void BattleState::_apply_part(AbilityRef part, Unit victim, const PartContext& context) {
  const Unit& holder = context.unit;
  const int amount = part->amount;
  switch (part->effect) {
    case Effect::mutate: return _mutate(*victim, part->given ? part->given : CardDB::card_named(part->card));
    case Effect::damage: {
      if (!holder) break;
      const bool was_dead = victim->dead;
      const int through = victim->take(_mitigate(*victim, amount));
      _credit(victim, was_dead, holder);
      _ev([&] {
        Event event =
            Event(EventKind::hit, tr("battle.s_hits_s_n", holder->name_text(), victim->name_text(), through), *victim)
                .link(*holder, *victim, through);
        return context.discharge ? std::move(event).with("discharge", true) : event;
      });
      return;
    }
    case Effect::ritual:
    case Effect::plated: return _turn_end_effect(*victim, *part);
    case Effect::combo_attack:
      if (orders_resolved[victim->owner] == 0) return;
      victim->temp_attack += amount;
      _ev([&] {
        return Event(EventKind::buff, tr("battle.combo_s_gains_n_atk", victim->name_text(), amount), *victim)
            .to(*victim);
      });
      return;
    case Effect::proliferate: return _proliferate(*victim, context.card, amount);
    case Effect::buff_health:
      if (part->duration != Duration::turn) break;
      victim->max_hp += amount;
      victim->hp += amount;
      victim->temp_health += amount;
      if (context.spell) victim->mark_altered(context.card);
      _ev([&] {
        return Event(EventKind::buff,
                     tr("battle.s_gains_n_max_hp_2", victim->name_text(), amount, duration_text(*part)), *victim)
            .to(*victim);
      });
      return;
    default: break;
  }
  const bool was_dead = victim->dead;
  _apply_spell_effect(context.card, *part, victim, context.spell);
  if (part->effect == Effect::destroy) _credit(victim, was_dead, holder);
}

// ----- Essence that changes its color or its owner

Essence BattleState::_take_essence(int player, EssenceKind color, int amount, EssenceKind keep) {
  const Essence& held = players[player].essence;
  Essence open{}, taken{};
  for (EssenceKind each : ESSENCE_COLORS)
    if (each != keep && (color == EssenceKind::any || each == color)) at(open, each) = at(held, each);
  for (int i = 0; i < amount; ++i) {
    const EssenceKind fullest = _flexible_color(open, open, taken);
    if (fullest == EssenceKind::none) break;
    ++at(taken, fullest);
  }
  take_points(players[player], taken);
  return taken;
}

void BattleState::_convert_essence(int player, EssenceKind from, EssenceKind to, int amount, int slot) {
  const Essence taken = _take_essence(player, from, amount, to);
  for (EssenceKind color : ESSENCE_COLORS)
    if (const int points = at(taken, color))
      _move_event(player, color, points, "convert_out", slot, "battle.s_converts_n_s_essence");
  const int total = sum(taken);
  if (total == 0) return;
  if (!is_color(to)) return _hold_essence(player, total, slot, true);
  at(players[player].essence, to) += total;
  _move_event(player, to, total, "convert_in", slot, "battle.s_gets_n_s_essence_converted");
}

void BattleState::_steal_essence(int player, EssenceKind color, int amount, int slot) {
  const Essence taken = _take_essence(1 - player, color, amount);
  for (EssenceKind each : ESSENCE_COLORS) {
    const int points = at(taken, each);
    if (points == 0) continue;
    _move_event(1 - player, each, points, "stolen", -1, "battle.s_loses_n_s_essence");
    at(players[player].essence, each) += points;
    _move_event(player, each, points, "steal", slot, "battle.s_takes_n_s_essence");
  }
}

}  // namespace qm
