// Programming orders: every check before one is accepted, what it costs, and taking it back or moving it with all that
// depends on it.

#include <algorithm>

#include "base/json.h"
#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

bool is_order(const PlayerState& player, int index) {
  return index >= 0 && index < static_cast<int>(player.orders.size());
}

// What an evolution order at a slot would act on: the unit there, or the one that a pending order will deploy.
struct EvolutionTarget {
  // Null while the unit exists only as a pending order; the card then comes from that order.
  Unit unit;
  CardRef card = nullptr;  // null: nothing to evolve there
  // Id of that pending unit order, or -1 when the unit already stands on the field.
  int depends_on = -1;
};
// The field comes before the orders: a dead unit that still occupies the slot gives no target,
// even if a unit order is pending there.
EvolutionTarget evolution_target(const BattleState& state, int player, int slot) {
  if (!state.layout->holds(slot)) return {};
  const PlayerState& seat = state.players[player];
  if (const Unit& unit = seat.field[slot]) return unit->dead ? EvolutionTarget{} : EvolutionTarget{unit, unit->def};
  const int order = seat.unit_order_at(slot);
  if (order < 0) return {};
  return {nullptr, seat.orders[order].card, seat.orders[order].id};
}

// A module or spell on one of the seat's slots that is still empty waits for the unit order there.
int awaited_order(const PlayerState& seat, CardRef card, int slot, int side) {
  if (card->is_unit() || slot < 0 || side != seat.index || seat.field[slot]) return -1;
  // These spells do not act on a unit in the slot, so they have no deployment to wait for.
  if (card->is_spell() && (card->target == SpellTarget::empty_ally_slot || card->target == SpellTarget::none_))
    return -1;
  const int order = seat.unit_order_at(slot);
  return order < 0 ? -1 : seat.orders[order].id;
}

// Only the part covered by held points leaves the seat now. For a price of 3 red with 2 held and 1
// promised, the seat loses 2, and essence_from records which order owes the third.
void pay(PlayerState& seat, Order& order, const EssencePlan& plan) {
  order.has_essence = true;
  order.essence = plan.spend;
  order.essence_real = plan.real;
  order.essence_from.assign(plan.from.begin(), plan.from.end());
  for (EssenceKind color : ESSENCE_COLORS) at(seat.essence, color) -= at(plan.real, color);
}

// Evolves the very unit that it is given, so callers must pass a throwaway copy.
EvolutionPreview preview_of(BattleUnit& unit, const Route& route) {
  const std::vector<AbilityRef>& once = unit.apply_evolution(route);
  return {unit.attack, unit.atk(), unit.max_hp, unit.hp, unit.shield, unit.keyword_list(), route.abilities, once};
}

bool takes_color(const Price& price, EssenceKind color) { return at(price.fixed, color) > 0 || price.any > 0; }

}  // namespace

// Playing a card

Refusal BattleState::validate_play(int player, int hand_index, int slot, int target_side) const {
  // The checks build on each other: the hand index must hold before the card is read, and the slot
  // before a price is asked for it.
  if (!can_program(player)) return {"battle.orders_locked"};
  const PlayerState& seat = players[player];
  if (hand_index < 0 || hand_index >= static_cast<int>(seat.hand.size())) return {"battle.card_not_hand"};
  const CardRef card = seat.hand[hand_index];
  // Slot -1 stands for a base and is accepted only for a card that can aim at one.
  if (!layout->holds(slot) && !(slot == -1 && _aims_at_base(card))) return {"battle.invalid_slot"};
  const int cost = play_cost(player, card, slot);
  if (cost > seat.mana) return {"battle.not_enough_mana_n_needed", cost};
  if (card->is_spell()) return _validate_spell(player, card, slot, _side_or(target_side, player));
  if (!card->is_unit() && !card->is_module()) return {"battle.card_cannot_be_played"};
  // A negative side means that none was named, which for units and modules is the seat's own.
  if (target_side >= 0 && target_side != player) return {"battle.units_modules_go_side"};
  return _placement_error(seat, card, slot);
}

Refusal BattleState::validate_order(int player, int hand_index, int slot, int target_side, const Payment& payment,
                                    const GainColors& gain_colors) const {
  if (Refusal no = validate_play(player, hand_index, slot, target_side)) return no;
  const CardRef card = players[player].hand[hand_index];
  // A payment that was given is checked even if the card has no essence price.
  if (card->essence_cost.present || payment.given)
    if (Refusal no = essence_plan(player, card->essence_cost, payment).error) return no;
  return gain_colors.empty() ? ACCEPTED : _validate_gain_colors(player, card, slot, gain_colors);
}

// Refuses before anything changes. Price, dependency, essence plan and promises are then all
// worked out from the untouched seat, and only after that are mana, hand and essence altered.
Refusal BattleState::program_order(int player, int hand_index, int slot, int target_side, const Payment& payment,
                                   const GainColors& gain_colors) {
  if (Refusal no = validate_order(player, hand_index, slot, target_side, payment, gain_colors)) return no;
  PlayerState& seat = players[player];
  const CardRef card = seat.hand[hand_index];

  Order order;
  order.card = card;
  order.slot = slot;
  order.target_side = _side_or(target_side, player);
  order.kind = card->is_module() ? OrderKind::module : card->is_spell() ? OrderKind::spell : OrderKind::unit;
  order.cost = play_cost(player, card, slot);
  // A lower price alone does not prove the foundry's discount, so the rule itself is asked too.
  order.foundry = order.cost < card->cost && foundry_discounts(player, card, slot);
  order.depends_on = awaited_order(seat, card, slot, order.target_side);
  const EssencePlan plan =
      card->essence_cost.present ? essence_plan(player, card->essence_cost, payment) : EssencePlan();
  // A card without essence of its own can still promise some when the seat has equipment for it.
  if (card->has_essence || equipment[player].of(card)) order.credit = _credit_of(player, card, slot, gain_colors);

  seat.mana -= order.cost;
  seat.hand.erase(seat.hand.begin() + hand_index);
  if (card->essence_cost.present) pay(seat, order, plan);
  order.id = seat.next_order_id++;
  seat.orders.push_back(std::move(order));
  // A spell that has drawn is final. One paid partly from another order's promise must stay
  // cancellable together with that order, so it does not draw yet.
  if (draws_now(card) && plan.from.empty()) _draw_at_once(seat, seat.orders.back());
  return ACCEPTED;
}

// A pure draw spell shows its cards while the seat still plans; then it cannot be taken back.
void BattleState::_draw_at_once(PlayerState& seat, Order& order) {
  order.drawn = true;
  // A mirror marks the order as drawn but moves no cards itself.
  if (is_mirror) return;
  // The spell has already left the hand, so the differences count drawn cards alone. If the deck
  // goes from 10 to 8 and the hand from 7 to 8, then 2 were drawn and 1 landed.
  const size_t deck = seat.deck.size(), hand = seat.hand.size();
  for (AbilityRef ability : order.card->abilities)
    if (ability->trigger == Trigger::on_cast)
      for (int i = 0; i < ability->amount; ++i) _draw(seat, false);
  order.drawn_n = static_cast<int>(deck - seat.deck.size());
  order.drawn_landed = static_cast<int>(seat.hand.size() - hand);
}

bool BattleState::order_is_final(int player, int order_index) const {
  return is_order(players[player], order_index) && players[player].orders[order_index].drawn;
}

// Finds the earliest unit or module order at the slot. Spells and evolutions there are passed
// over, and -1 means none.
int BattleState::order_index_at(int player, int slot) const {
  const Orders& orders = players[player].orders;
  for (size_t i = 0; i < orders.size(); ++i)
    if (orders[i].slot == slot && (orders[i].kind == OrderKind::unit || orders[i].kind == OrderKind::module))
      return static_cast<int>(i);
  return -1;
}

// Evolutions

Refusal BattleState::validate_evolution(int player, int slot, std::string_view route_id, const Payment& payment) const {
  if (turn_mode)
    if (Refusal no = _turn_error(player)) return no;
  if (!can_program(player)) return {"battle.orders_locked"};
  const EvolutionTarget target = evolution_target(*this, player, slot);
  if (!target.card) return {"battle.evolve_needs_unit"};
  if (target.unit && target.unit->evolution) return {"battle.unit_already_evolved"};
  // A unit evolves once, and a programmed evolution counts as that one time.
  if (players[player].evolution_order_at(slot) >= 0) return {"battle.unit_has_pending_evolution"};
  const Route* route = target.card->route(route_id);
  if (!route) return {"battle.no_such_evolution"};
  return essence_plan(player, route->cost, payment).error;
}

// Pays and numbers the order in both modes. In turn mode it is carried out at once and never joins
// the list of orders; otherwise it waits there.
Refusal BattleState::program_evolution(int player, int slot, std::string_view route_id, const Payment& payment) {
  if (Refusal no = validate_evolution(player, slot, route_id, payment)) return no;
  PlayerState& seat = players[player];
  const EvolutionTarget target = evolution_target(*this, player, slot);
  Order order;
  order.kind = OrderKind::evolve;
  order.card = target.card;
  order.slot = slot;
  order.target_side = player;
  order.depends_on = target.depends_on;
  order.route = target.card->route(route_id);
  pay(seat, order, essence_plan(player, order.route->cost, payment));
  order.id = seat.next_order_id++;
  if (turn_mode)
    _resolve_now(player, std::move(order));
  else
    seat.orders.push_back(std::move(order));
  return ACCEPTED;
}

// Lists every route of the card, also those that cannot be paid, each with its own refusal. The
// list is empty if there is no unit, if it has evolved, or if an evolution is pending.
std::vector<EvolutionOption> BattleState::evolution_options(int player, int slot) const {
  const EvolutionTarget target = evolution_target(*this, player, slot);
  if (!target.card || players[player].evolution_order_at(slot) >= 0) return {};
  if (target.unit && target.unit->evolution) return {};
  std::vector<EvolutionOption> options;
  for (const Route& route : target.card->evolutions) {
    EvolutionOption option;
    option.route = &route;
    option.pending = !target.unit;
    option.error = validate_evolution(player, slot, route.id);
    option.plan = essence_plan(player, route.cost);
    option.affordable = !option.plan.error;
    // A fresh unit for each route, because preview_of changes it. For a unit that is not deployed
    // yet it is built from the card and its equipment.
    const Unit unit = target.unit ? target.unit->duplicate_for_sim()
                                  : preview_unit_of(target.card, player, slot, equipment[player].of(target.card));
    option.preview = preview_of(*unit, route);
    options.push_back(std::move(option));
  }
  return options;
}

std::vector<EssenceTarget> BattleState::essence_targets(int player, EssenceKind color) const {
  std::vector<EssenceTarget> targets;
  for (int slot = 0; slot < field_size(); ++slot) {
    if (!evolution_target(*this, player, slot).card) continue;
    // An evolved unit, or one with a pending evolution, has no options and so stays incompatible.
    // Slots without a unit or unit order are left out altogether.
    EssenceTarget target{slot, EssenceTarget::State::incompatible, 0, {}};
    for (const EvolutionOption& option : evolution_options(player, slot)) {
      if (!takes_color(option.route->cost, color)) continue;
      const int missing = option.plan.total_missing;
      // The route nearest to being paid decides. Routes that lack 3 and 1 points give 1 and
      // partial; a further one that lacks 0 makes it valid. The first route sets the number, since
      // the initial 0 would win every comparison.
      target.missing = target.routes.empty() ? missing : std::min(target.missing, missing);
      target.routes.push_back(option.route->id);
      target.state = target.missing == 0 ? EssenceTarget::State::valid : EssenceTarget::State::partial;
    }
    targets.push_back(std::move(target));
  }
  return targets;
}

std::string_view text_of(EssenceTarget::State state) {
  // Indexed by the value of the state, so the texts must keep the order of the enum.
  constexpr std::array<std::string_view, 3> TEXTS = {"incompatible", "partial", "valid"};
  return TEXTS[static_cast<size_t>(state)];
}

// Taking back

std::vector<int> BattleState::order_dependencies(int player, int order_index) const {
  // An order has two kinds of parents: the unit order that it waits for and the orders whose
  // promises help to pay it.
  if (!is_order(players[player], order_index)) return {};
  const Order& order = players[player].orders[order_index];
  std::vector<int> parents;
  if (order.depends_on >= 0) parents.push_back(order.depends_on);
  for (const CreditUse& use : order.essence_from)
    if (!contains(parents, use.order)) parents.push_back(use.order);
  return parents;
}

// Gives the order and all that hangs on it, directly or through others, in rising order. If order
// 5 waits for order 4, and order 6 spends a promise of order 5, cancelling 4 takes all three.
std::vector<int> BattleState::cancel_indices(int player, int order_index) const {
  const Orders& orders = players[player].orders;
  if (!is_order(players[player], order_index)) return {};
  std::vector<int> indices = {order_index}, ids = {orders[order_index].id};
  // One pass forward is enough, because an order depends only on orders that were programmed
  // before it.
  for (int i = order_index + 1; i < static_cast<int>(orders.size()); ++i) {
    const std::vector<int> parents = order_dependencies(player, i);
    if (std::none_of(parents.begin(), parents.end(), [&](int id) { return contains(ids, id); })) continue;
    indices.push_back(i);
    ids.push_back(orders[i].id);
  }
  return indices;
}

bool BattleState::cancel_order(int player, int order_index) {
  PlayerState& seat = players[player];
  if (!can_program(player) || !is_order(seat, order_index) || order_is_final(player, order_index)) return false;
  const std::vector<int> removed = cancel_indices(player, order_index);
  for (int index : removed) {
    const Order& order = seat.orders[index];
    seat.mana += order.cost;
    _refund_essence(player, order);
    // The requested card returns first, so it lands right behind the old hand; _move_order relies
    // on that. An evolution took no card from the hand and returns none.
    if (order.kind != OrderKind::evolve) seat.hand.push_back(order.card);
  }
  // Erased from the back, so that the smaller indices still point to the right orders.
  for (auto index = removed.rbegin(); index != removed.rend(); ++index) seat.orders.erase(seat.orders.begin() + *index);
  return true;
}

// Moving: cancels the order and programs it at the new place; if that fails, everything stays as it was

Refusal BattleState::validate_retarget(int player, int order_index, int slot, int target_side, const Payment& payment,
                                       const GainColors& gain_colors) {
  return _move_order(player, order_index, slot, target_side, payment, gain_colors, false);
}

Refusal BattleState::retarget_order(int player, int order_index, int slot, int target_side, const Payment& payment,
                                    const GainColors& gain_colors) {
  return _move_order(player, order_index, slot, target_side, payment, gain_colors, true);
}

// Tries the move for real, and puts the seat back if it was refused or if `keep` is false.
// Validation and execution therefore follow the same rules.
Refusal BattleState::_move_order(int player, int order_index, int slot, int target_side, const Payment& payment,
                                 const GainColors& gain_colors, bool keep) {
  PlayerState& seat = players[player];
  if (!can_program(player)) return {"battle.orders_locked"};
  if (!is_order(seat, order_index)) return {"server.there_no_such_order_cancel"};
  // A copy, because cancel_order erases the original before its values are used again.
  const Order order = seat.orders[order_index];
  const int side = _side_or(target_side, player);
  const bool is_spell = order.kind == OrderKind::spell;
  if (is_spell && order.card->target == SpellTarget::none_) return {"battle.order_not_movable"};
  if (!is_spell && side != player) return {"battle.units_modules_go_side"};
  if (slot == order.slot && side == order.target_side) return {"battle.order_already_there"};
  if (order.kind == OrderKind::evolve && !gain_colors.empty()) return {"battle.invalid_essence_color"};

  Payment paid = payment;
  // Without a new choice the order is paid in the same colors as before.
  if (!paid.given && sum(order.essence) > 0) paid = Payment::of(order.essence);
  // The state to go back to. next_order_id is part of it, so a trial uses up no id.
  const Orders orders = seat.orders;
  const Cards hand = seat.hand;
  const int mana = seat.mana, next_order_id = seat.next_order_id;
  const Essence essence = seat.essence;

  Refusal no = ACCEPTED;
  if (!cancel_order(player, order_index)) {
    no = {"battle.order_not_movable"};
  } else if (order.kind == OrderKind::evolve) {
    no = program_evolution(player, slot, order.route->id, paid);
  } else {
    GainColors colors = gain_colors;
    // Without a new choice the old colors are kept, one entry per point: a free credit of 2 red
    // becomes red, red.
    if (colors.empty()) {
      for (const Credit& credit : order.credit)
        for (int i = 0; credit.any && i < credit.amount; ++i) colors.push_back(credit.color);
      // The new slot may grant fewer free points than the old one; the last colors are dropped
      // until the rest fit.
      const uint32_t room = colors.empty() ? 0 : static_cast<uint32_t>(any_points(player, order.card, slot));
      while (colors.size() > room) colors.pop_back();
    }
    // The hand size from before the cancellation is the index at which the card now lies: with 4
    // cards in hand it is card 4, counted from 0.
    no = program_order(player, static_cast<int>(hand.size()), slot, side, paid, colors);
  }
  // After a move that is kept, orders that depended on the moved one stay cancelled, with their
  // costs refunded.
  if (keep && !no) return no;
  seat.orders = orders;
  seat.hand = hand;
  seat.mana = mana;
  seat.next_order_id = next_order_id;
  seat.essence = essence;
  return no;
}

// Records

std::string Refusal::text() const {
  if (!key) return {};
  // The text gets either the card's name or the number, and a named card takes precedence.
  return named ? tr(key, shown_name(named)) : tr(key, number);
}

bool Refusal::operator==(const Refusal& other) const {
  // Keys are compared as text, because equal literals may have different addresses. A null key
  // equals an empty one.
  const std::string_view mine = key ? key : "", theirs = other.key ? other.key : "";
  return mine == theirs && number == other.number && named == other.named;
}

Payment Payment::from_record(const Json& record) {
  Payment payment;
  // Null means that no choice was made, which is sound. Any other value that is not an object
  // counts as a choice that is unsound.
  if (!record.is_object()) return {{}, !record.is_null(), record.is_null()};
  payment.given = !record.empty();
  for (const auto& [key, value] : record.items()) {
    const EssenceKind color = word_of(key, EssenceKind::none);
    // The test for a whole number stands before the conversions, which need a numeric value. The
    // upper limit keeps the cast within the range of int.
    const bool sound = is_color(color) && is_whole(value) && value.get<double>() >= 0 && value.get<double>() <= 9999;
    // A bad entry does not stop the reading: {"red": 2, "pink": 1} gives 2 red points and a
    // payment that is not sound.
    if (sound)
      at(payment.points, color) = static_cast<int>(value.get<double>());
    else
      payment.sound = false;
  }
  return payment;
}

GainColors gain_colors_from(const Json& list) {
  GainColors colors;
  if (!list.is_array()) return colors;
  for (const Json& entry : list) {
    const EssenceKind color =
        entry.is_string() ? word_of(entry.get_ref<const std::string&>(), EssenceKind::none) : EssenceKind::none;
    // An unknown entry keeps its place as `none` instead of being skipped, so the number of
    // entries still matches the list and the bad choice stays visible.
    colors.push_back(is_color(color) ? color : EssenceKind::none);
  }
  return colors;
}

}  // namespace qm
