// Exceptions to the ordinary placement of units: titans, revivals, contracts, mercenaries for hire, plunder, mutations,
// and rifts that change what a location does.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"
#include "core/catalogue/card_sets.h"

namespace qm {

// Titans

int BattleState::titan_shadow(int slot) const {
  const SlotRange lane = lane_slots(layout->lane(slot));
  if (lane.count < 2) return -1;
  return slot == lane[lane.count - 1] ? slot - 1 : slot + 1;
}

bool BattleState::slot_blocked(const PlayerState& player, int slot) const {
  if (!layout->holds(slot) || player.field[slot]) return false;
  for (int other : lane_slots(layout->lane(slot)))
    if (const Unit& unit = player.field[other]; unit && !unit->dead && unit->is_titan() && titan_shadow(other) == slot)
      return true;
  for (const Order& order : player.orders)
    if (order.kind == OrderKind::unit && order.card->is_titan() && titan_shadow(order.slot) == slot) return true;
  return false;
}

bool BattleState::_open_slot(const PlayerState& player, int slot) const {
  return layout->holds(slot) && !player.field[slot] && !player.has_order_at(slot) && !slot_blocked(player, slot);
}

bool BattleState::_titan_fits(const PlayerState& player, CardRef card, int slot) const {
  const int shadow = extra_slot(card, slot);
  return shadow < 0 || (!player.field[shadow] && !player.has_order_at(shadow));
}

// Revivals

int BattleState::_revivable_index(const PlayerState& player) {
  for (int i = static_cast<int>(player.graveyard.size()) - 1; i >= 0; --i)
    if (player.graveyard[i]->is_unit()) return i;
  return -1;
}

void BattleState::_revive(int player, const Order& order) {
  const int index = _revivable_index(players[player]);
  if (index < 0 || players[player].field[order.slot]) return _fail_order(player, order);
  _revive_unit(player, index, order.slot);
}

void BattleState::_revive_unit(int player, int graveyard_index, int slot) {
  PlayerState& seat = players[player];
  const CardRef card = seat.graveyard[graveyard_index];
  seat.graveyard.erase(seat.graveyard.begin() + graveyard_index);
  const Unit unit = seat.field[slot] = _equipped_unit(card, player, slot);
  _tell_arrival("battle.s_revives_s", *unit);
  _deploy_effects(unit);
}

// Contracts. The unit leaves without dying; its card is gone.

void BattleState::_end_contracts() {
  for (int player : _turn_players_by_priority()) {
    for (const Unit& unit : players[player].alive_units()) {
      if (unit->contract <= 0 || --unit->contract > 0) continue;
      players[player].field[unit->slot] = nullptr;
      _ev([&] { return Event(EventKind::contract, tr("battle.s_ends_its_contract", unit->name_text()), *unit); });
    }
  }
}

// The reserve

void BattleState::_open_reserve(const Cards& deck_a, const Cards& deck_b) {
  reserve.clear();
  reserve_pool = nullptr;
  const auto hires = [](const Cards& deck) {
    for (CardRef card : deck)
      if (card->hires) return true;
    return false;
  };
  if (!hires(deck_a) && !hires(deck_b)) return;
  auto pool = std::make_shared<Cards>();
  for (CardRef card : CardSets::pool(CardDB::load_cards()))
    if (card->family == Family::mercenary) pool->push_back(card);
  Cards offers = *pool;
  _shuffle(offers);
  for (size_t i = 0; i < offers.size() && i < RESERVE_SIZE; ++i) reserve.push_back(offers[i]);
  reserve_pool = std::move(pool);
}

void BattleState::_hire(int player) {
  if (reserve.empty()) return;
  const CardRef card = reserve.front();
  reserve.remove_at(0);
  _ev([&] {
    return Event(EventKind::hire, tr("battle.s_hires_s", players[player].label(), shown_name(card)), player)
        .with_card(card);
  });
  _give_card(player, card, 1);
  if (reserve_pool && !reserve_pool->empty())
    reserve.push_back((*reserve_pool)[rng.range(0, static_cast<int>(reserve_pool->size()) - 1)]);
}

void BattleState::_plunder(int player) {
  Cards& graveyard = rival_of(player).graveyard;
  if (graveyard.empty()) return;
  const CardRef card = graveyard.back();
  graveyard.pop_back();
  _ev([&] {
    return Event(EventKind::plunder, tr("battle.s_plunders_s", players[player].label(), shown_name(card)), player)
        .with_card(card);
  });
  _give_card(player, card, 1);
}

// Mutations

void BattleState::_mutate(BattleUnit& unit, CardRef form) {
  if (!form || form->empty() || form->name_id == unit.def->name_id || form->is_titan()) return;
  const CardRef old = unit.def;
  unit.mutate(form);
  _ev([&] { return Event(EventKind::buff, tr("battle.s_mutates_into_s", shown_name(old), shown_name(form)), unit); });
  refresh_auras();
}

// Rifts

void BattleState::_open_rift(int lane) {
  if (lane < 0 || lane >= location_count() || rifts.has(lane)) return;
  rifts[lane] = RIFT_TURNS;
  _ev([&] {
    return Event(EventKind::rift, tr("battle.a_rift_opens_s", lane_name(lane_effect(lane)))).with("lane", lane);
  });
}

void BattleState::_turn_rifts() {
  if (rifts.empty()) return;
  if (rift_pool.empty())
    for (LaneEffect effect : drawn_lane_effects()) rift_pool.push_back(effect);
  for (auto& [lane, turns_left] : rifts) {
    if (--turns_left > 0) continue;
    turns_left = RIFT_TURNS;
    SmallVec<LaneEffect, 10> candidates;
    for (LaneEffect effect : rift_pool)
      if (effect != lane_effect(lane)) candidates.push_back(effect);
    if (candidates.empty() || lane >= static_cast<int>(lane_effects.size())) continue;
    lane_effects[lane] = candidates[rng.range(0, static_cast<int>(candidates.size()) - 1)];
    _ev([&, lane = lane] {
      return Event(EventKind::rift, tr("battle.the_rift_changes_the_location_s", lane_name(lane_effects[lane])))
          .with("lane", lane);
    });
    if (lane_effects[lane] == LaneEffect::dark_forest) wake_moon();  // without nights it would do nothing
    refresh_auras();
  }
}

}  // namespace qm
