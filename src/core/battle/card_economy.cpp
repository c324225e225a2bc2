// What a card costs and where it may go, draws and fatigue, given cards, mana crystals and the mulligan.

#include <algorithm>
#include <unordered_map>

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

// Costs

// Each foundry takes 1 off one structure among a seat's orders of a turn.
bool BattleState::foundry_discounts(int player, CardRef card, int slot, const std::vector<int>* foundry_slots) const {
  if (!card->is_unit() || !card->structure || !layout->holds(slot)) return false;
  const int lane = layout->lane(slot);
  if (lane_effect(lane) != LaneEffect::foundry || lane_foundry_used[lane]) return false;
  const auto here = [&](int other) { return layout->lane(other) == lane; };
  if (foundry_slots) return std::none_of(foundry_slots->begin(), foundry_slots->end(), here);
  const Orders& orders = players[player].orders;
  return std::none_of(orders.begin(), orders.end(),
                      [&](const Order& order) { return order.foundry && here(order.slot); });
}

int BattleState::play_cost(int player, CardRef card, int slot, const std::vector<int>* foundry_slots) const {
  return foundry_discounts(player, card, slot, foundry_slots) ? std::max(0, card->cost - 1) : card->cost;
}

int BattleState::preview_cost(CardRef card, int player) const {
  if (card->structure && (player == 0 || player == 1))
    for (int slot = 0; slot < field_size(); ++slot)
      if (foundry_discounts(player, card, slot) && !_placement_error(players[player], card, slot))
        return play_cost(player, card, slot);
  return card->cost;
}

int BattleState::cost_with(CardRef unit, CardRef worn) {
  return worn && worn->deploy_cost != 0 ? std::clamp(unit->cost + worn->deploy_cost, 1, MAX_MANA) : unit->cost;
}

CardRef BattleState::_deploy_priced(CardRef card, int player) const {
  const CardRef worn = card->is_unit() ? equipment[player].of(card) : nullptr;
  if (!worn || worn->deploy_cost == 0) return card;
  const int cost = cost_with(card, worn);
  static auto& priced = *new std::unordered_map<CardRef, std::array<CardRef, MAX_MANA + 1>>;
  CardRef& answer = priced[card][cost];
  if (!answer) answer = card_with(card, "cost", cost);
  return answer;
}

// Places

Refusal BattleState::_placement_error(const PlayerState& player, CardRef card, int slot) const {
  if (!layout->holds(slot)) return {"battle.invalid_slot"};
  const Unit& unit = player.field[slot];
  if (card->is_unit()) {
    if (unit || player.has_order_at(slot)) return {"battle.slot_already_taken"};
    if (slot_blocked(player, slot)) return {"battle.slot_blocked_by_titan"};
    return _titan_fits(player, card, slot) ? ACCEPTED : Refusal{"battle.titan_needs_room"};
  }
  constexpr Refusal HAS_MODULE = {"battle.unit_already_has_tactical_module"};
  if (!unit) {
    if (player.unit_order_at(slot) < 0) return {"battle.play_module_one_units"};
    return player.module_order_at(slot) >= 0 && !replaces_module(card) ? HAS_MODULE : ACCEPTED;
  }
  return (unit->module && !replaces_module(card)) || player.has_order_at(slot) ? HAS_MODULE : ACCEPTED;
}

// Draws

void BattleState::_draw(PlayerState& player, bool counted) {
  if (player.deck.empty()) return _fatigue(player);
  const CardRef card = player.deck.back();
  player.deck.pop_back();
  if (counted) ++metrics[player.index][Metric::cards_drawn];
  _take_in_hand(player, card);
}

// Puts a card in the hand, or in the graveyard when the hand is full.
bool BattleState::_take_in_hand(PlayerState& player, CardRef card) {
  if (player.hand.size() < HAND_LIMIT) return player.hand.push_back(card), true;
  player.graveyard.push_back(card);
  _ev([&] {
    return Event(EventKind::discard, tr("battle.s_discards_s_hand_full", player.label(), shown_name(card)),
                 player.index);
  });
  return false;
}

void BattleState::_draw_cards(int player, int amount) {
  PlayerState& seat = players[player];
  const size_t before = seat.deck.size();
  for (int i = 0; i < amount; ++i) _draw(seat);
  const int drawn = static_cast<int>(before - seat.deck.size());
  if (drawn > 0) _tell_draw(player, drawn);
}

void BattleState::_tell_draw(int player, int drawn) {
  _ev([&] {
    const char* key = drawn == 1 ? "battle.s_draws_n_card" : "battle.s_draws_n_cards";
    return Event(EventKind::draw, tr(key, players[player].label(), drawn), player);
  });
}

void BattleState::_fatigue(PlayerState& player) {
  const int damage = ++player.fatigue;
  const PlayerState::Hit hit = player.damage_base(damage);
  _ev([&] {
    return Event(EventKind::fatigue, tr("battle.s_fatigue_n_damage_base", player.label(), damage), player.index)
        .to(player.index, -1)
        .with("amount", damage)
        .with("fatigue", damage);
  });
  _report_life(player, hit);
}

void BattleState::_gain_crystal(int player) {
  PlayerState& seat = players[player];
  if (seat.bonus_mana >= 1 || seat.max_mana >= MAX_MANA) return _draw_cards(player, 1);
  ++seat.bonus_mana;
  ++seat.max_mana;
  ++seat.mana;
  _ev([&] { return Event(EventKind::crystal, tr("battle.s_gains_a_mana_crystal", seat.label()), player); });
}

void BattleState::_give_card(int player, CardRef card, int amount) {
  if (!card || card->empty()) return;
  for (int i = 0; i < amount; ++i) {
    if (!_take_in_hand(players[player], _deploy_priced(card, player))) continue;
    _ev([&] {
      return Event(EventKind::given, tr("battle.s_gets_the_card_s", players[player].label(), shown_name(card)), player)
          .with_card(card);
    });
  }
}

// The mulligan

Refusal BattleState::mulligan(int player, const std::vector<int>& hand_indices) {
  if (turn != 1 || mulliganed[player]) return {"battle.mulligan_only_possible_once_before"};
  PlayerState& seat = players[player];
  std::vector<int> chosen = hand_indices;
  std::sort(chosen.rbegin(), chosen.rend());
  for (size_t i = 0; i < chosen.size(); ++i)
    if (chosen[i] < 0 || chosen[i] >= static_cast<int>(seat.hand.size()) || (i > 0 && chosen[i] == chosen[i - 1]))
      return {"battle.invalid_card_choice"};
  for (int index : chosen) {
    seat.deck.push_back(seat.hand[index]);
    seat.hand.erase(seat.hand.begin() + index);
  }
  _shuffle(seat.deck);
  for (size_t i = 0; i < chosen.size(); ++i) _draw(seat, false);
  mulliganed[player] = true;
  _ev([&] {
    return Event(EventKind::mulligan, tr("battle.s_replaces_n_card_s", seat.label(), chosen.size()), player);
  });
  return ACCEPTED;
}

}  // namespace qm
