#include "ui/extras/battle_nav.h"

#include <algorithm>

namespace qm {

namespace {

// index / of × onto, halves rounded up
int in_proportion(int index, int of, int onto) { return (2 * index * onto + of) / (2 * of); }

}  // namespace

// ----- The zones

void BattleNav::configure(LayoutRef board, int cards_in_hand) {
  layout = board;
  hand_count = cards_in_hand;
  _clamp();
}

int BattleNav::zone_size(Zone of) const {
  switch (of) {
    case Zone::HAND: return hand_count;
    case Zone::PILES: return PILE_COUNT;
    case Zone::HUD: return hud_count;
    default: return slot_count();
  }
}

void BattleNav::_clamp() {
  if (zone == Zone::HAND && hand_count == 0 && !is_carrying()) _go({Zone::OWN_BOARD, 0});
  index = std::clamp(index, 0, std::max(zone_size(zone) - 1, 0));
}

int BattleNav::_first_index(Zone of) const {
  if (of == Zone::HUD) return std::clamp(hud_default, 0, std::max(hud_count - 1, 0));
  return of == Zone::OWN_BOARD || of == Zone::RIVAL_BOARD ? slot_count() / 2 : 0;
}

int BattleNav::_board_anchor() const {
  if (zone != Zone::HAND) return index;
  return hand_count > 1 ? in_proportion(index, hand_count - 1, slot_count() - 1) : slot_count() / 2;
}

// ----- Moving

bool BattleNav::move(Vec2 direction) {
  const Place before = _place();
  if (direction == Vec2() || (is_carrying() && carried_global)) return false;
  if (is_carrying())
    _move_carried(direction);
  else if (direction.x != 0)
    index += direction.x > 0 ? 1 : -1;
  else if (direction.y < 0)
    _move_up();
  else
    _move_down();
  _clamp();
  return _place() != before;
}

// Up leads from the hand to the own board, the rival's board, the piles and back; from the HUD to the piles.
void BattleNav::_move_up() {
  if (zone == Zone::HAND && slot_count() == 0) return;
  _remember();
  switch (zone) {
    case Zone::HAND: return _go({Zone::OWN_BOARD, _board_anchor()});
    case Zone::OWN_BOARD: return _go({Zone::RIVAL_BOARD, index});
    case Zone::RIVAL_BOARD:
    case Zone::HUD: return _go({Zone::PILES, _remembered(Zone::PILES, 0)});
    case Zone::PILES: return _go({Zone::RIVAL_BOARD, _remembered(Zone::RIVAL_BOARD, _first_index(Zone::RIVAL_BOARD))});
  }
}

void BattleNav::_move_down() {
  if (zone == Zone::RIVAL_BOARD) return _go({Zone::OWN_BOARD, index});
  if (zone == Zone::PILES) {
    _remember();
    return _go({Zone::HUD, _remembered(Zone::HUD, _first_index(Zone::HUD))});
  }
  if (zone != Zone::OWN_BOARD || hand_count == 0) return;
  _remember();
  _go({Zone::HAND, in_proportion(index, std::max(slot_count() - 1, 1), hand_count - 1)});
}

bool BattleNav::cycle_zone(int step) {
  const Place before = _place();
  if (is_carrying()) {
    const bool to_own = zone == Zone::RIVAL_BOARD || zone == Zone::HAND;
    if (!carried_global && !_switch_side(to_own ? Zone::OWN_BOARD : Zone::RIVAL_BOARD)) _go_to_hand();
    return _place() != before;
  }
  _remember();
  int at = static_cast<int>(zone);
  for (int i = 0; i < ZONE_COUNT; ++i) {
    at = (at + step + ZONE_COUNT) % ZONE_COUNT;
    const Zone next = static_cast<Zone>(at);
    if (zone_size(next) == 0) continue;
    _go({next, _remembered(next, _first_index(next))});
    break;
  }
  _clamp();
  return _place() != before;
}

// ----- Moving with something in hand: only to places that accept it

bool BattleNav::_accepts(Zone side, int slot) const {
  return slot >= 0 && slot < slot_count() && (!can_drop || can_drop(side == Zone::OWN_BOARD, slot, mode, carried));
}

int BattleNav::_nearest(Zone side, int near) const {
  for (int distance = 0; distance < slot_count(); ++distance)
    for (const int slot : {near - distance, near + distance})
      if (_accepts(side, slot)) return slot;
  return -1;
}

bool BattleNav::_switch_side(Zone side) {
  const int slot = _nearest(side, on_board() ? index : _remembered(side, _first_index(side)));
  if (slot >= 0) _go({side, slot});
  return slot >= 0;
}

bool BattleNav::_go_to_base(bool own) {
  const int stop = own ? own_base : rival_base;
  if (stop < 0 || !can_drop || !can_drop(own, BASE, mode, carried)) return false;
  _remember();
  _go({Zone::HUD, stop});
  return true;
}

bool BattleNav::_go_to_hand() {
  if (mode != Mode::CARRY_ORDER || !can_take_back || !can_take_back(carried)) return false;
  _remember();
  _go({Zone::HAND, 0});
  return true;
}

// From top to bottom: the rival's base, both boards, the player's base for a card, the hand for an order.
void BattleNav::_move_carried(Vec2 direction) {
  if (direction.y != 0) {
    const bool up = direction.y < 0;
    const Zone ahead = up ? Zone::RIVAL_BOARD : Zone::OWN_BOARD, behind = up ? Zone::OWN_BOARD : Zone::RIVAL_BOARD;
    if (!on_board()) {
      const bool below = zone == Zone::HAND || index == own_base;
      if (up == below && !_switch_side(behind)) _switch_side(ahead);
    } else if ((zone == ahead || !_switch_side(ahead)) && !_go_to_base(!up) && !up) {
      _go_to_hand();
    }
    return;
  }
  if (!on_board()) return;
  const int step = direction.x > 0 ? 1 : -1;
  for (int slot = index + step; slot >= 0 && slot < slot_count(); slot += step)
    if (_accepts(zone, slot)) {
      index = slot;
      return;
    }
}

// ----- Carrying

NavAction BattleNav::_pick_up_card() {
  if (can_carry_card && !can_carry_card(index)) return {.kind = NavAction::Kind::no_card};
  const int near = _board_anchor();
  _origin = _place();
  mode = Mode::CARRY_CARD;
  carried = index;
  carried_global = is_global_card && is_global_card(index);
  if (carried_global) return {.kind = NavAction::Kind::carry};
  for (const Zone side : {Zone::OWN_BOARD, Zone::RIVAL_BOARD})
    if (const int slot = _nearest(side, near); slot >= 0) {
      _go({side, slot});
      return {.kind = NavAction::Kind::carry};
    }
  if (_go_to_base(true) || _go_to_base(false)) return {.kind = NavAction::Kind::carry};
  cancel_carry();
  return {.kind = NavAction::Kind::no_target};
}

NavAction BattleNav::_pick_up_order(int order) {
  _origin = _place();
  mode = Mode::CARRY_ORDER;
  carried = order;
  carried_global = false;
  return {.kind = NavAction::Kind::carry};
}

NavAction BattleNav::_drop() const {
  if (carried_global)
    return !can_drop_zone || can_drop_zone(carried) ? NavAction{.kind = NavAction::Kind::drop_zone, .index = carried}
                                                    : NavAction{.kind = NavAction::Kind::no_target};
  if (zone == Zone::HAND) return {.kind = NavAction::Kind::take_back, .index = carried};
  if (zone == Zone::HUD) return {.kind = NavAction::Kind::drop_slot, .index = BASE, .own = index == own_base};
  if (!on_board() || !_accepts(zone, index)) return {.kind = NavAction::Kind::no_target};
  return {.kind = NavAction::Kind::drop_slot, .index = index, .own = zone == Zone::OWN_BOARD};
}

void BattleNav::cancel_carry() {
  mode = Mode::BROWSE;
  carried = -1;
  carried_global = false;
  _go(_origin);
  _clamp();
}

void BattleNav::finish_carry(bool stay_on_target) {
  const bool was_card = mode == Mode::CARRY_CARD, taken_back = at_hand_with_order();
  mode = Mode::BROWSE;
  carried = -1;
  carried_global = false;
  if (taken_back)
    _go({Zone::HAND, hand_count - 1});  // where the card is now
  else if (!stay_on_target || !on_board())
    _go({was_card ? Zone::HAND : _origin.zone, _origin.index});
  _clamp();
}

// ----- Presses

NavAction BattleNav::confirm() {
  const bool at_home = mode == Mode::CARRY_ORDER && _place() == _origin;
  if (at_home && !_accepts(zone, index)) return cancel();  // put down where it was taken; a unit may evolve there
  if (is_carrying()) return _drop();
  switch (zone) {
    case Zone::HAND: return index < hand_count ? _pick_up_card() : NavAction{};
    case Zone::OWN_BOARD:
      if (const int order = order_at ? order_at(index) : -1; order >= 0) return _pick_up_order(order);
      return detail();
    case Zone::RIVAL_BOARD: return detail();
    case Zone::PILES: {
      const bool own = index < 2, graveyard = index % 2 == 1;
      const bool closed = !own && !graveyard;
      return {
          .kind = closed ? NavAction::Kind::pile_info : NavAction::Kind::open_pile, .own = own, .graveyard = graveyard};
    }
    case Zone::HUD: return {.kind = NavAction::Kind::hud, .index = index};
  }
  return {};
}

NavAction BattleNav::detail() const {
  if (on_board()) return {.kind = NavAction::Kind::open_slot, .index = index, .own = zone == Zone::OWN_BOARD};
  if (zone == Zone::HAND && index < hand_count && !at_hand_with_order())
    return {.kind = NavAction::Kind::open_card, .index = index};
  return {};
}

NavAction BattleNav::cancel() {
  if (!is_carrying()) return {.kind = NavAction::Kind::back};
  cancel_carry();
  return {.kind = NavAction::Kind::carry_cancel};
}

}  // namespace qm
