// The course of a turn: its start, locking in, the resolution of both seats' orders, and cards played at once in the
// alternating mode.

#include <algorithm>

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

// Start of turn

void BattleState::start_turn() {
  ++turn;
  reveal_first = (turn - 1) % 2;
  if (turn_mode) {
    active = reveal_first;
    orders_resolved = {};
  }
  bastion_used = {};
  lane_energy_used = {};
  lane_deploy_used = {};
  lane_foundry_used = {};
  revived_cards.clear();
  for (PlayerState& player : players) {
    for (const Unit& unit : player.field) {
      if (!unit) continue;
      unit->reset_turn_uses();
      unit->armor_used = false;
      unit->blows_turn = unit->hurts_turn = 0;
    }
    player.orders.clear();
    player.locked = false;
  }

  AbilityQueue queue;
  for (int player : _turn_players()) _start_seat(player, queue);
  for (int player : _turn_players_by_priority())
    for (const Unit& unit : players[player].alive_units()) _charge(unit, Trigger::on_turn_start);
  _run_queued(queue);
  _turn_moon();
  _turn_rifts();
  _run_reprisals();
  _check_winner();
  if (objectives_enabled && !is_over()) {
    _obj_progress(-1);
    _obj_check();
  }
  refresh_auras();  // conditions ask for mana and health, which have changed
  _ev([&] {
    return Event(EventKind::turn, tr("battle.turn_n_reveal_priority_s", turn, players[reveal_first].label()));
  });
}

void BattleState::_start_seat(int player, AbilityQueue& queue) {
  PlayerState& seat = players[player];
  seat.max_mana = std::min(round_num() + seat.bonus_mana, MAX_MANA);
  metrics[player][Metric::damage_turn] = metrics[player][Metric::kills_turn] = 0;
  const int energy = std::exchange(seat.energy, 0);
  seat.mana = seat.max_mana + energy;
  if (energy > 0)
    _ev([&] { return Event(EventKind::energy, tr("battle.s_adds_n_energy_mana", seat.label(), energy), player); });
  for (int i = 0; i < DRAWS_PER_TURN; ++i) _draw(seat);

  for (const Unit& unit : seat.alive_units()) {
    if (turn_mode) unit->attacks_left = unit->has_keyword(Keyword::double_attack) ? 2 : 1;
    _essence_trigger(unit, Trigger::on_turn_start);
    const Abilities abilities = _abilities(*unit, Trigger::on_turn_start, true);
    if (std::any_of(abilities.begin(), abilities.end(), [](AbilityRef ability) { return ability->is_composed(); }))
      queue.push_back({unit, abilities});
    for (AbilityRef ability : abilities) {
      if (ability->effect == Effect::regenerate) unit->heal(ability->amount);
      if (ability->effect == Effect::reactivate_module) _reactivate_modules(*unit, *ability, unit->def);
    }
  }
}

void BattleState::_turn_moon() {
  if (!moon_awake()) return;
  const int last_round = turn_mode ? turn / 2 : turn - 1;
  const bool night = is_night(), changed = night != night_on(last_round, moon_start);
  if (changed) {
    refresh_auras();
    _ev([&] {
      return Event(EventKind::moon_phase, tr(night ? "battle.night_falls" : "battle.day_breaks")).with("night", night);
    });
  }
  if (!night) return;
  for (PlayerState& player : players)
    for (const Unit& unit : player.field)
      if (unit && !unit->dead) _night_stealth(*unit);
  if (!changed) return;  // a new phase always begins with a new round
  AbilityQueue queue;
  for (int player : _by_priority()) {
    for (const Unit& unit : players[player].alive_units()) {
      _charge(unit, Trigger::on_nightfall);
      const Abilities abilities = _abilities(*unit, Trigger::on_nightfall);
      if (std::any_of(abilities.begin(), abilities.end(), [](AbilityRef ability) { return ability->is_composed(); }))
        queue.push_back({unit, abilities});
    }
  }
  _run_queued(queue);
}

void BattleState::_night_stealth(BattleUnit& unit) {
  if (unit.stealth || !is_night() || lane_effect(unit.lane()) != LaneEffect::dark_forest) return;
  unit.stealth = true;
  unit.temp_states.add(Keyword::stealth);
}

// Resolution

bool BattleState::lock_in(int player) {
  if (!can_program(player)) return false;
  _auto_assign(player);
  players[player].locked = true;
  return both_locked();
}

void BattleState::_begin_resolution() {
  arrivals.clear();
  _evolving.clear();
  _confirmed.clear();
  _revoked.clear();
  _shown.clear();
}

// An evolution is meant for the unit that stood there when the orders were revealed, not for one that came later.
void BattleState::_note_evolving(int player, const Order& order) {
  if (order.kind != OrderKind::evolve || order.depends_on >= 0) return;
  if (const Unit unit = unit_at(player, order.slot)) _evolving.push_back({{player, order.id}, unit, unit->charge_life});
}

void BattleState::resolve_turn() {
  if (is_over()) return;
  _ev([&] { return Event(EventKind::reveal, tr("battle.orders_revealed")); });
  for (int player : _by_priority()) {
    _auto_assign(player);
    _publish_assignments(player);
  }
  _begin_resolution();
  credit_log = {};
  orders_resolved = {};
  for (int player = 0; player < 2; ++player)
    for (const Order& order : players[player].orders) _note_evolving(player, order);
  _run_reprisals();

  for (int player : _by_priority())
    for (size_t i = 0; i < players[player].orders.size(); ++i) _resolve_order(player, players[player].orders[i]);
  for (PlayerState& player : players) player.orders.clear();
  SmallVec<Deployed, 6> deployed = std::move(arrivals);
  _begin_resolution();
  arrivals = std::move(deployed);
  _check_winner();

  _arm_breaches();
  Units attackers;
  if (!is_over()) _combat_window(true, attackers);
  if (!is_over()) _combat_window(false, attackers);
  if (!is_over()) {
    const ObjectiveMark mark = _obj_begin();
    _end_of_turn();
    _obj_end(mark, -1);
    _run_reprisals();
  }
  _check_winner();
}

// The alternating mode

Refusal BattleState::_turn_error(int player) const {
  if (!turn_mode) return {"battle.turn_mode_only"};
  if (is_over()) return {"battle.match_over"};
  return player == active ? ACCEPTED : Refusal{"battle.not_your_turn"};
}

Refusal BattleState::play_now(int player, int hand_index, int slot, int target_side, const Payment& payment,
                              const GainColors& gain_colors) {
  if (Refusal no = _turn_error(player)) return no;
  if (Refusal no = program_order(player, hand_index, slot, target_side, payment, gain_colors)) return no;
  Order order = std::move(players[player].orders.back());
  players[player].orders.pop_back();
  _resolve_now(player, std::move(order));
  return ACCEPTED;
}

void BattleState::_resolve_now(int player, Order order) {
  _auto_assign(player);
  _publish_assignments(player);
  _begin_resolution();
  _note_evolving(player, order);
  _resolve_order(player, order);
  if (order.foundry && !_order_failed) lane_foundry_used[layout->lane(order.slot)] = true;
  players[player].orders.clear();
  _begin_resolution();
  resolve_deaths();
  _check_winner();
  refresh_auras();
}

}  // namespace qm
