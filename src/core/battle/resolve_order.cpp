// Carrying out one order: the card is revealed, a unit deployed, a module installed, a spell cast or a unit evolved. An
// order that cannot be carried out any more fails alone and gives back what it cost.

#include <algorithm>

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

void BattleState::_resolve_order(int player, const Order& order) {
  if (_lost_credit(player, order)) return _fail_unpaid(player, order);
  PlayerState& seat = players[player];
  const Played played = {order.card, order.kind, turn, order.slot, order.target_side};
  if (order.kind == OrderKind::unit) {
    seat.played.push_back(played);
    _ev([&] {
      Event event(EventKind::order_reveal, tr("battle.s_reveals_s", seat.label(), shown_name(order.card)), player,
                  order.slot);
      const CardRef worn = equipment[player].of(order.card);
      if (worn) event.fields["equipment"] = worn->name;
      return std::move(event).with_card(order.card);
    });
  }
  _show_essence(player, order);
  if (order.kind == OrderKind::module || order.kind == OrderKind::spell) seat.played.push_back(played);

  _order_failed = false;
  _crediting_player = player;
  _crediting = &order;
  const ObjectiveMark mark = _obj_begin();
  metrics[player][Metric::cards_drawn] += order.drawn_n;
  switch (order.kind) {
    case OrderKind::unit: _deploy(player, order); break;
    case OrderKind::module: _install_module(player, order); break;
    case OrderKind::evolve: _evolve(player, order); break;
    case OrderKind::spell:
      _cast_spell(player, order);
      if (_order_failed) break;
      _wake_moon_for(order.card, player, order.slot);
      _spell_cast_triggers(player);
      break;
  }
  const bool failed = _order_failed, is_spell = order.kind == OrderKind::spell;
  if (!failed) {
    if (is_spell) _spell_essence(player, order);
    if (order.kind != OrderKind::evolve) ++orders_resolved[player];
    _obj_count_order(player, order);
  }
  _crediting_player = -1;
  _crediting = nullptr;
  _revoke_credit(player, order);
  refresh_auras();
  _obj_end(mark, player, is_spell && !failed, order.slot);
  _run_reprisals();
}

// An order paid with essence that never came fails without being shown.
void BattleState::_fail_unpaid(int player, const Order& order) {
  CreditLog::Lost lost = {player, order.id, {}};
  for (const CreditUse& use : order.essence_from)
    if (_revoked.has({player, use.order, use.credit})) lost.from.push_back(use.order);
  credit_log.lost.push_back(std::move(lost));
  if (order.kind == OrderKind::unit) arrivals.push_back({{player, order.id}, nullptr});
  _shown.push_back({player, order.id});
  _fail_order(player, order, false);
  _revoke_credit(player, order);
}

void BattleState::_fail_order(int player, const Order& order, bool revealed) {
  PlayerState& seat = players[player];
  _order_failed = true;
  seat.mana += order.cost;
  _refund_essence(player, order);
  if (revealed && sum(order.essence) > 0) credit_log.refunded.push_back({player, order.essence});
  if (order.kind != OrderKind::evolve) {
    seat.hand.push_back(order.card);
    if (revealed && !seat.played.empty() && seat.played.back().card == order.card) seat.played.pop_back();
  }
  _ev([&] {
    const char* key = order.kind == OrderKind::evolve ? "battle.s_could_not_evolve_s" : "battle.s_could_not_play_s";
    return Event(EventKind::invalid, tr(key, seat.label(), shown_name(order.card)), player);
  });
}

Unit BattleState::_order_target(int player, const Order& order) const {
  if (order.depends_on < 0)
    return order.target_side == 0 || order.target_side == 1 ? unit_at(order.target_side, order.slot) : Unit();
  for (const Deployed& deployed : arrivals)
    if (deployed.order == OrderKey{player, order.depends_on})
      return deployed.unit && in_place(*deployed.unit) ? deployed.unit : nullptr;
  return nullptr;
}

// Units

Unit BattleState::_equipped_unit(CardRef card, int player, int slot) {
  Unit unit = BattleUnit::make(card, player, slot, layout);
  if (const CardRef worn = equipment[player].of(card)) {
    const Bonus before = unit->bonus_snapshot();
    unit->equipment = worn;
    unit->gain_keyword_states(worn);
    _apply_install_effects(*unit, worn);
    unit->equipment_bonus = unit->bonus_since(before);
  }
  return unit;
}

void BattleState::_deploy(int player, const Order& order) {
  Unit& place = players[player].field[order.slot];
  if (place) {
    arrivals.push_back({{player, order.id}, nullptr});
    return _fail_order(player, order);
  }
  const Unit unit = place = _equipped_unit(order.card, player, order.slot);
  if (turn_mode && unit->has_keyword(Keyword::quick_attack))
    unit->attacks_left = unit->has_keyword(Keyword::double_attack) ? 2 : 1;
  arrivals.push_back({{player, order.id}, unit});
  _tell_arrival("battle.s_deployed_s", *unit);
  _deploy_effects(unit);
  if (!on_duty(*unit)) return;  // its arrival effects may have removed it
  _deploy_zone_shield(player, *unit);
  _night_stealth(*unit);
}

void BattleState::_tell_arrival(const char* text_key, const BattleUnit& unit) {
  _ev([&] {
    Event event(EventKind::deploy, tr(text_key, players[unit.owner].label(), unit.name_text()), unit);
    if (unit.equipment) event.fields["equipment"] = unit.equipment->name;
    return std::move(event).with_card(unit.def);
  });
}

// Modules

void BattleState::_apply_install_effects(BattleUnit& unit, CardRef module) {
  for (AbilityRef ability : module->abilities) {
    if (ability->trigger != Trigger::on_install) continue;
    const int amount = ability->amount;
    switch (ability->effect) {
      case Effect::combo_attack:
        if (orders_resolved[unit.owner] > 0) unit.temp_attack += amount;
        break;
      case Effect::bonus_attack: unit.attack = std::max(0, unit.attack + amount); break;
      case Effect::bonus_health:
        unit.max_hp = std::max(1, unit.max_hp + amount);
        unit.hp = std::clamp(unit.hp + amount, 1, unit.max_hp);
        break;
      case Effect::shield: unit.shield += amount; break;
      case Effect::reactivate_module: _reactivate_modules(unit, *ability, module); break;
      default: break;
    }
  }
}

void BattleState::_install_module(int player, const Order& order) {
  const Unit unit = _order_target(player, order);
  if (!unit || unit->dead || (unit->module && !replaces_module(order.card))) return _fail_order(player, order);
  // What the old module had added stays with the unit.
  const CardRef replaced = std::exchange(unit->module, order.card);
  if (replaced) players[player].graveyard.push_back(replaced);
  unit->module_state = ModuleState::active;
  _wake_moon_for(order.card, player, order.slot);

  const Bonus before = unit->bonus_snapshot();
  unit->gain_keyword_states(order.card);
  _ev([&] {
    const std::string &label = players[player].label(), module = shown_name(order.card), name = unit->name_text();
    std::string text = replaced ? tr("battle.s_replaced_s_with_s", label, shown_name(replaced), module, name)
                                : tr("battle.s_installed_s_s", label, module, name);
    return Event(EventKind::install, std::move(text), player, order.slot)
        .from(player, -1)
        .to(player, order.slot)
        .with_card(order.card);
  });
  const int attack_before = unit->temp_attack;
  _essence_trigger(unit, Trigger::on_install, 0, Holder::module);
  _apply_install_effects(*unit, order.card);
  unit->module_bonus = unit->bonus_since(before);
  if (const int gain = unit->temp_attack - attack_before; gain > 0)
    _ev([&] {
      return Event(EventKind::buff, tr("battle.combo_s_gains_n_atk", unit->name_text(), gain), *unit).to(*unit);
    });

  if (unit->silence > 0) return;
  Abilities composed;
  for (AbilityRef ability : unit->def->abilities)
    if (ability->trigger == Trigger::on_install && ability->is_composed() && _met(*unit, ability))
      composed.push_back(ability);
  if (!composed.empty()) _run_composed(unit, composed);
}

// Evolutions

void BattleState::_evolve(int player, const Order& order) {
  Unit unit;
  int life = 0;  // of a unit that has only just been deployed
  if (order.depends_on >= 0) {
    unit = _order_target(player, order);
  } else {
    for (const Evolving& entry : _evolving)
      if (entry.order == OrderKey{player, order.id}) unit = entry.unit, life = entry.life;
  }
  const Route* route = unit && order.route ? unit->def->route(order.route->id) : nullptr;
  if (!route || _felled(*unit, life) || !in_place(*unit) || unit->evolution) return _fail_order(player, order);

  const std::vector<AbilityRef>& once = unit->apply_evolution(*route);
  refresh_auras();
  _ev([&] {
    return Event(EventKind::evolve, tr("battle.s_evolves_s", unit->name_text(), I18n::card_name(route->name)), player,
                 unit->slot)
        .to(player, unit->slot)
        .with("route", route->id)
        .with("route_name", route->name);
  });
  ++_discharging;
  for (AbilityRef effect : once) {
    if (is_over()) break;
    _discharge_effect(unit, effect);
  }
  refresh_auras();
  resolve_deaths();
  --_discharging;
  if (on_duty(*unit)) _check_charges(unit);
  _flush_hurt();
}

// After a spell

void BattleState::_spell_cast_triggers(int player) {
  for (const Unit& unit : players[player].alive_units()) {
    if (!on_duty(*unit)) continue;
    for (AbilityRef ability : _abilities(*unit, Trigger::on_spell_cast, true)) {
      if (ability->is_composed())
        _run_composed(unit, {ability});
      else
        _turn_end_effect(*unit, *ability);
    }
  }
  for (const Unit& unit : players[player].alive_units()) _charge(unit, Trigger::on_spell_cast);
}

}  // namespace qm
