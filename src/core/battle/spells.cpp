// Spells: what they may be aimed at, and how each kind is cast.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

bool aims_at_ally(CardRef card) {
  return card->target == SpellTarget::ally_unit || card->target == SpellTarget::ally_unit_or_base;
}
bool aims_at_enemy(CardRef card) {
  return card->target == SpellTarget::enemy_unit || card->target == SpellTarget::enemy_unit_or_base;
}
bool any_composed(CardRef card) {
  return std::any_of(card->abilities.begin(), card->abilities.end(),
                     [](AbilityRef ability) { return ability->is_composed(); });
}

// The event of a cast: from the caster's hand to where it was aimed.
Event cast_event(CardRef card, int caster, int seat, int slot, std::string text) {
  return Event(EventKind::spell, std::move(text), seat, slot).from(caster, -1).to(seat, slot).with_card(card);
}

}  // namespace

// Effects that serve the caster work whatever happened to the target.
bool BattleState::_serve_caster(int player, AbilityRef ability) {
  if (ability->effect == Effect::draw_cards)
    _draw_cards(player, ability->amount);
  else if (ability->effect == Effect::mana_crystal)
    _gain_crystal(player);
  else
    return false;
  return true;
}

// ----- Aiming

Refusal BattleState::_validate_spell(int player, CardRef card, int slot, int side) const {
  const bool a_side = side == 0 || side == 1, own = side == player;
  if (card->target == SpellTarget::enemy_lane) {
    if (!layout->holds(slot) || !a_side) return {"battle.invalid_target"};
    return own ? Refusal{"battle.spell_needs_enemy_unit"} : ACCEPTED;
  }
  if (slot == -1) {
    if (!a_side) return {"battle.invalid_target"};
    const bool wants_own = card->target == SpellTarget::ally_unit_or_base;
    if (wants_own == own) return ACCEPTED;
    return {wants_own ? "battle.spell_needs_allied_unit" : "battle.spell_needs_enemy_unit"};
  }
  if (card->target == SpellTarget::none_) return own ? ACCEPTED : Refusal{"battle.spell_has_no_target_play"};
  if (card->target == SpellTarget::empty_ally_slot) return _validate_revive(player, card, slot, side);
  return _validate_unit_spell(player, card, slot, side);
}

Refusal BattleState::_validate_revive(int player, CardRef card, int slot, int side) const {
  if (side != player) return {"battle.spell_needs_one_empty_slots"};
  const PlayerState& seat = players[player];
  if (unit_at(player, slot) || seat.has_order_at(slot)) return {"battle.slot_already_taken"};
  if (_only_revives(card) && _revivable_index(seat) < 0) return {"battle.no_unit_graveyard_revive"};
  return ACCEPTED;
}

Refusal BattleState::_validate_unit_spell(int player, CardRef card, int slot, int side) const {
  if (side != 0 && side != 1) return {"battle.invalid_target"};
  const bool own = side == player;
  const Unit target = living_at(side, slot);
  if (!target) {
    const bool awaited = aims_at_ally(card) && own && players[player].unit_order_at(slot) >= 0;
    return awaited ? ACCEPTED : Refusal{"battle.there_no_unit_target_there"};
  }
  if (aims_at_ally(card) && !own) return {"battle.spell_needs_allied_unit"};
  if (aims_at_enemy(card)) {
    if (own) return {"battle.spell_needs_enemy_unit"};
    if (!target->has_keyword(Keyword::taunt) && taunted(side)) return {"battle.taunt_spell_must_target_unit"};
  }
  if (target->stealth && !own) return {"battle.stealth_enemy_spells_cannot_target"};
  if (target->poison == 0 && target->burn == 0)
    for (AbilityRef ability : card->abilities)
      if (ability->effect == Effect::proliferate) return {"battle.proliferate_needs_enemy_unit_with"};
  return ACCEPTED;
}

bool BattleState::taunted(int side) const {
  for (const Unit& unit : players[side].field)
    if (unit && !unit->dead && !unit->stealth && unit->has_keyword(Keyword::taunt)) return true;
  return false;
}

// ----- Casting

void BattleState::_cast_spell(int player, const Order& order) {
  if (order.card->target == SpellTarget::empty_ally_slot)
    return any_composed(order.card) ? _cast_on_slot(player, order) : _revive(player, order);
  if (order.card->target == SpellTarget::none_) return _cast_global(player, order);
  if (order.slot == -1) return _cast_on_base(player, order);
  if (order.card->target == SpellTarget::enemy_lane) return _cast_on_lane(player, order);
  _cast_on_unit(player, order);
}

void BattleState::_cast_on_unit(int player, const Order& order) {
  const Unit target = _order_target(player, order);
  if (!target || target->dead || (target->stealth && target->owner != player)) return _fail_order(player, order);
  _ev([&] {
    return cast_event(order.card, player, target->owner, target->slot,
                      tr("battle.s_casts_s_s", players[player].label(), shown_name(order.card), target->name_text()));
  });
  if (target->owner != player) {
    _essence_trigger(target, Trigger::on_targeted);
    _charge(target, Trigger::on_targeted);
    if (!target->dead) _run_composed(target, _abilities(*target, Trigger::on_targeted));
  }

  _spell_caster = player;
  const Units chosen = {target};
  for (AbilityRef ability : order.card->abilities) {
    if (ability->trigger != Trigger::on_cast || ability->is_essence()) continue;
    if (!on_duty(*target)) {
      _serve_caster(player, ability);
      continue;
    }
    if (ability->is_composed()) {
      PartContext context;
      context.slot = target->slot;
      context.chosen = &chosen;
      _run_cast(player, order.card, ability, context);
    } else {
      _apply_spell_effect(order.card, *ability, target);
    }
    resolve_deaths();
  }
}

void BattleState::_cast_on_lane(int player, const Order& order) {
  const PlayerState& aimed = players[order.target_side];
  const int lane = layout->lane(order.slot);
  _ev([&] {
    return cast_event(order.card, player, aimed.index, order.slot,
                      tr("battle.s_casts_s_s", players[player].label(), shown_name(order.card), aimed.label()))
        .with("lane", lane);
  });
  _spell_caster = player;
  for (AbilityRef ability : order.card->abilities) {
    if (ability->trigger != Trigger::on_cast || ability->is_essence() || _serve_caster(player, ability)) continue;
    const Units targets = lane_units_of(aimed, lane);
    if (ability->is_composed()) {
      PartContext context;
      context.slot = order.slot;
      context.chosen = &targets;
      _run_cast(player, order.card, ability, context);
      continue;
    }
    for (const Unit& target : targets) {
      if (ability->effect == Effect::damage_lane)
        _spell_damage(order.card, *target, ability->amount, player);
      else
        _apply_spell_effect(order.card, *ability, target);
    }
    resolve_deaths();
  }
}

void BattleState::_cast_on_base(int player, const Order& order) {
  PlayerState& aimed = players[order.target_side];
  _ev([&] {
    return cast_event(order.card, player, aimed.index, -1,
                      tr("battle.s_casts_s_s", players[player].label(), shown_name(order.card), aimed.label()));
  });
  _spell_caster = player;
  for (AbilityRef ability : order.card->abilities) {
    if (ability->trigger != Trigger::on_cast || _serve_caster(player, ability)) continue;
    if (ability->effect == Effect::damage) {
      _spell_hits_base(player, order.card, aimed, ability->amount);
    } else if (ability->effect == Effect::heal) {
      _spell_heals_base(order.card, aimed, ability->amount);
    } else if (ability->is_composed()) {
      PartContext context;
      context.base = aimed.index;
      _run_cast(player, order.card, ability, context);
    }
  }
}

void BattleState::_cast_on_slot(int player, const Order& order) {
  PlayerState& seat = players[player];
  if (seat.field[order.slot]) return _fail_order(player, order);
  _ev([&] {
    return cast_event(order.card, player, player, order.slot,
                      tr("battle.s_casts_s", seat.label(), shown_name(order.card)));
  });
  for (AbilityRef ability : order.card->abilities) {
    if (ability->trigger != Trigger::on_cast) continue;
    if (ability->is_composed()) {
      PartContext context;
      context.slot = order.slot;
      _run_cast(player, order.card, ability, context);
    } else if (ability->effect == Effect::revive && !seat.field[order.slot]) {
      if (const int index = _revivable_index(seat); index >= 0) _revive_unit(player, index, order.slot);
    }
  }
}

void BattleState::_cast_global(int player, const Order& order) {
  _ev([&] {
    return cast_event(order.card, player, player, order.slot,
                      tr("battle.s_casts_s", players[player].label(), shown_name(order.card)));
  });
  bool told = false;
  for (AbilityRef ability : order.card->abilities) {
    if (ability->trigger != Trigger::on_cast) continue;
    if (order.drawn && ability->effect == Effect::draw_cards) {  // drawn when the order was programmed
      if (order.drawn_n > 0 && !std::exchange(told, true)) _tell_draw(player, order.drawn_n);
    } else if (ability->is_composed()) {
      PartContext context;
      context.slot = order.slot;
      _run_cast(player, order.card, ability, context);
    } else {
      _apply_global_effect(player, order.card, *ability);
      resolve_deaths();
    }
  }
}

}  // namespace qm
