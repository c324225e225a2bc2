// Essence as the match goes on: gains, free points and their colors, what the rival may know, and the promises of
// programmed orders, which come true or lapse when the order resolves.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

Event essence_event(const BattleState& match, int player, int slot, EssenceKind color, int points, const char* reason,
                    const char* text_key, bool any = false, CardRef named = nullptr) {
  const std::string &label = match.players[player].label(), name = BattleState::essence_name(color);
  return Event(EventKind::essence,
               named ? tr(text_key, label, points, name, shown_name(named)) : tr(text_key, label, points, name), player,
               slot)
      .with("color", std::string(text_of(color)))
      .with("amount", points)
      .with("any", any)
      .with("reason", reason)
      .with("value", at(match.public_essence(player), color));
}

}  // namespace

// ----- Gains

void BattleState::_essence_trigger(const Unit& source, Trigger trigger, int survived, Holder only) {
  if (source->silence > 0 || !source->may_generate()) return;
  const Unit unit = source;
  PlayerState& owner = players[unit->owner];
  unit->turns_survived += survived;
  const auto sources = unit->essence_sources(trigger, only, owner.mana);
  unit->turns_survived -= survived;
  for (const EssenceSource& entry : sources) {
    const Limit limit = entry.ability->essence_limit();
    if (unit->uses_left(entry.key, limit) == 0) continue;
    unit->spend_use(entry.key, limit);
    if (_confirm_deploy_credit(unit, entry.key)) continue;
    if (entry.ability->essence == EssenceKind::any)
      _hold_essence(owner.index, entry.ability->amount, unit->slot);
    else
      _gain_essence(owner.index, entry.ability->essence, entry.ability->amount, unit->slot);
  }
}

void BattleState::_gain_essence(int player, EssenceKind color, int points, int slot) {
  if (!is_color(color)) return;
  at(players[player].essence, color) += points;
  _reveal_color(player, color);
  _ev([&] { return essence_event(*this, player, slot, color, points, "gain", "battle.s_gains_n_s_essence"); });
}

void BattleState::_hold_essence(int player, int points, int slot, bool moved) {
  players[player].essence_unassigned += points;
  _ev([&] {
    Event event = Event(EventKind::essence_held,
                        tr("battle.s_gains_n_essence_unassigned", players[player].label(), points), player, slot)
                      .with("amount", points);
    return moved ? std::move(event).with("moved", true) : event;
  });
}

void BattleState::_move_event(int player, EssenceKind color, int points, const char* reason, int slot,
                              const char* text_key, CardRef named) {
  _reveal_color(player, color);
  _ev([&] { return essence_event(*this, player, slot, color, points, reason, text_key, false, named); });
}

void BattleState::_reveal_color(int player, EssenceKind color) {
  PlayerState& seat = players[player];
  if (seat.essence_revealed.has(color)) return;
  seat.essence_revealed.push_back(color);
  _ev([&] {
    return Event(EventKind::essence_reveal, tr("battle.s_reveals_s_essence", seat.label(), essence_name(color)), player)
        .with("color", std::string(text_of(color)))
        .with("value", at(public_essence(player), color));
  });
}

// ----- Free points and their colors

EssenceKind BattleState::_auto_color(int player, const Essence& extra) const {
  const ColorSet mask = players[player].essence_mask.empty() ? ColorSet::all() : players[player].essence_mask;
  const Essence total = essence_pool(player).total;
  EssenceKind scarcest = EssenceKind::none;
  int least = 0;
  for (EssenceKind color : ESSENCE_COLORS) {
    const int amount = at(total, color) + at(extra, color);
    if (!mask.has(color) || (scarcest != EssenceKind::none && amount >= least)) continue;
    scarcest = color;
    least = amount;
  }
  return scarcest;
}

Refusal BattleState::validate_assignment(int player, const GainColors& colors) const {
  if (!can_program(player)) return {"battle.orders_locked"};
  if (colors.empty() || static_cast<int>(colors.size()) > unassigned_essence(player))
    return {"battle.no_essence_to_assign"};
  for (EssenceKind color : colors)
    if (!is_color(color)) return {"battle.invalid_essence_color"};
  return ACCEPTED;
}

Refusal BattleState::assign_essence(int player, const GainColors& colors) {
  if (const Refusal refusal = validate_assignment(player, colors)) return refusal;
  PlayerState& seat = players[player];
  for (EssenceKind color : colors) {
    --seat.essence_unassigned;
    ++at(seat.essence, color);
    ++at(seat.essence_assigned, color);
  }
  return ACCEPTED;
}

void BattleState::_auto_assign(int player) {
  PlayerState& seat = players[player];
  for (; seat.essence_unassigned > 0; --seat.essence_unassigned) {
    const EssenceKind color = _auto_color(player);
    ++at(seat.essence, color);
    ++at(seat.essence_assigned, color);
  }
}

void BattleState::_publish_assignments(int player) {
  for (EssenceKind color : ESSENCE_COLORS) {
    const int points = std::exchange(at(players[player].essence_assigned, color), 0);
    if (points == 0) continue;
    _reveal_color(player, color);
    _ev([&] {
      return essence_event(*this, player, -1, color, points, "assign", "battle.s_assigns_n_s_essence", true);
    });
  }
}

// ----- What is known, held and promised

Essence BattleState::public_essence(int player) const {
  const PlayerState& seat = players[player];
  Essence known = seat.essence;
  for (EssenceKind color : ESSENCE_COLORS) at(known, color) -= at(seat.essence_assigned, color);
  for (const Order& order : seat.orders) {
    if (_shown.has({player, order.id})) continue;
    for (EssenceKind color : ESSENCE_COLORS) at(known, color) += at(order.essence_real, color);
    for (const CreditUse& use : order.essence_from)
      if (_confirmed.has({player, use.order, use.credit})) at(known, use.color) += use.amount;
  }
  for (EssenceKind color : ESSENCE_COLORS)
    if (!seat.essence_revealed.has(color)) at(known, color) = 0;
  return known;
}

int BattleState::_credit_used(int player, int order_id, int credit) const {
  int used = 0;
  for (const Order& order : players[player].orders)
    for (const CreditUse& use : order.essence_from)
      if (use.order == order_id && use.credit == credit) used += use.amount;
  return used;
}

std::vector<OpenCredit> BattleState::essence_credits(int player) const {
  std::vector<OpenCredit> open;
  const Orders& orders = players[player].orders;
  for (size_t i = 0; i < orders.size(); ++i)
    for (size_t c = 0; c < orders[i].credit.size(); ++c) {
      const Order& order = orders[i];
      const Credit& credit = order.credit[c];
      const CreditKey key{player, order.id, static_cast<int>(c)};
      if (_confirmed.has(key) || _revoked.has(key)) continue;
      open.push_back({order.id, static_cast<int>(i), key.credit, order.card, credit.color, credit.amount,
                      credit.amount - _credit_used(player, order.id, key.credit), credit.any});
    }
  return open;
}

EssencePool BattleState::essence_pool(int player) const {
  EssencePool pool;
  pool.real = pool.total = players[player].essence;
  for (const OpenCredit& credit : essence_credits(player)) {
    at(pool.credit, credit.color) += credit.left;
    at(pool.total, credit.color) += credit.left;
  }
  return pool;
}

// ----- The life of a promise while orders resolve

void BattleState::_show_essence(int player, const Order& order) {
  const CardRef worn = order.kind == OrderKind::unit ? equipment[player].of(order.card) : nullptr;
  const ColorSet shown = order.kind == OrderKind::evolve ? (order.route ? order.route->shown_colors : ColorSet())
                                                         : CardDB::essence_shown_colors(order.card, worn);
  for (EssenceKind color : ESSENCE_COLORS)
    if (shown.has(color)) _reveal_color(player, color);
  for (EssenceKind color : ESSENCE_COLORS)
    if (at(order.essence, color) > 0) _reveal_color(player, color);
  _shown.push_back({player, order.id});
  for (EssenceKind color : ESSENCE_COLORS)
    if (const int points = at(order.essence, color))
      _ev([&] {
        return essence_event(*this, player, order.slot, color, points, "spend", "battle.s_spends_n_s_essence");
      });
}

void BattleState::_spell_essence(int player, const Order& order) {
  for (size_t i = 0; i < order.credit.size(); ++i) _confirm_credit(player, order, static_cast<int>(i), -1);
}

bool BattleState::_confirm_deploy_credit(const Unit& unit, const UseKey& source) {
  if (!_crediting || unit->owner != _crediting_player) return false;
  const OrderKey key{_crediting_player, _crediting->id};
  const bool its_own = std::any_of(arrivals.begin(), arrivals.end(),
                                   [&](const Deployed& entry) { return entry.order == key && entry.unit == unit; });
  if (!its_own) return false;
  bool any = false;
  for (size_t i = 0; i < _crediting->credit.size(); ++i) {
    const int credit = static_cast<int>(i);
    if (!(_crediting->credit[i].source == source) || _confirmed.has({key.player, key.order, credit})) continue;
    _confirm_credit(key.player, *_crediting, credit, unit->slot);
    any = true;
  }
  return any;
}

void BattleState::_confirm_credit(int player, const Order& order, int credit, int slot) {
  const Credit& promise = order.credit[credit];
  _confirmed.push_back({player, order.id, credit});
  at(players[player].essence, promise.color) += promise.amount - _credit_used(player, order.id, credit);
  _reveal_color(player, promise.color);
  _ev([&] {
    return essence_event(*this, player, slot, promise.color, promise.amount, "gain", "battle.s_gains_n_s_essence",
                         promise.any);
  });
}

void BattleState::_revoke_credit(int player, const Order& order) {
  int amount = 0;
  bool any = false;
  for (size_t i = 0; i < order.credit.size(); ++i) {
    const CreditKey key{player, order.id, static_cast<int>(i)};
    if (_confirmed.has(key) || _revoked.has(key)) continue;
    _revoked.push_back(key);
    amount += order.credit[i].amount;
    any = true;
  }
  if (!any) return;
  for (CreditLog::Revoked& entry : credit_log.revoked)
    if (entry.player == player && entry.order == order.id) {
      entry.amount += amount;
      return;
    }
  credit_log.revoked.push_back({player, order.id, amount});
}

bool BattleState::_lost_credit(int player, const Order& order) const {
  return std::any_of(order.essence_from.begin(), order.essence_from.end(), [&](const CreditUse& use) {
    return _revoked.has({player, use.order, use.credit});
  });
}

void BattleState::_refund_essence(int player, const Order& order) {
  Essence& held = players[player].essence;
  for (EssenceKind color : ESSENCE_COLORS) at(held, color) += at(order.essence_real, color);
  for (const CreditUse& use : order.essence_from)
    if (_confirmed.has({player, use.order, use.credit})) at(held, use.color) += use.amount;
}

}  // namespace qm
