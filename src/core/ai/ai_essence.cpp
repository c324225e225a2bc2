/*
 * Weighs essence for the computer player and works out how a plan of orders can be paid for. Facts
 * of a card are gathered once and cached; context() turns the demand of a seat's cards into a
 * weight for each color, which card_score() applies to what a card gives. Arranger searches depth
 * first through the sequence of orders, the colors paid and the colors of free gains, carrying the
 * pool from step to step. arrange() wants the whole plan, arrange_payable() settles for a part,
 * and assign() borrows just the arranger's choice of color.
 */
#include "core/ai/ai_essence.h"

#include <algorithm>
#include <set>
#include <unordered_map>

namespace qm {

namespace {

// ----- What a card needs and gives

double expected_gains(Trigger trigger) {
  // A factor on the amount of a gain: 2 points on turn start count as 4, the same 2 points on
  // death as 1.5.
  switch (trigger) {
    case Trigger::on_edge: return 0.5;
    case Trigger::on_attack:
    case Trigger::on_turn_start:
    case Trigger::on_turn_end: return 2.0;
    case Trigger::on_take_damage: return 1.5;
    case Trigger::on_death: return 0.75;
    case Trigger::on_targeted: return 0.25;
    default: return 1.0;
  }
}

// Follows granted abilities and the parts of a combined one to any depth, so a nested move is
// found as well.
bool moves_essence(const Ability& ability) {
  if (contains(ESSENCE_MOVES, ability.effect)) return true;
  return (ability.granted && moves_essence(*ability.granted)) ||
         std::any_of(ability.effects.begin(), ability.effects.end(),
                     [](AbilityRef part) { return moves_essence(*part); });
}

struct Demand {
  Essence colors{};
  int any = 0;
  // Stays false until a price that is present has been added, so it tells "no price at all" from a
  // sum of zero.
  bool present = false;
  void add(const Price& price) {
    if (!price.present) return;
    present = true;
    for (EssenceKind color : ESSENCE_COLORS) at(colors, color) += at(price.fixed, color);
    any += price.any;
  }
  void add(const Demand& other) {
    if (!other.present) return;
    present = true;
    for (EssenceKind color : ESSENCE_COLORS) at(colors, color) += at(other.colors, color);
    any += other.any;
  }
};

// Facts of a card that never change and are asked for at every step of a plan.
struct CardEssence {
  Demand demand, with_evolution;  // of its own price and its abilities' prices; and of its first evolution
  struct Gain {
    EssenceKind color;
    double points;  // with the expected firings
  };
  std::vector<Gain> gains;
  bool gains_any = false;  // among its own abilities
  int price = 0;
};

// The first call for a card works its facts out and later calls return the same entry, so a card
// must not change after that. The reference stays good while the map grows, because an
// unordered_map does not move its elements.
const CardEssence& facts_of(CardRef card) {
  // Never deleted, so it can still be used while other statics are destroyed at exit.
  static auto& known = *new std::unordered_map<CardRef, CardEssence>;
  const auto [place, is_new] = known.try_emplace(card);
  CardEssence& facts = place->second;
  if (!is_new) return facts;
  facts.demand.add(card->essence_cost);
  for (const Price* price : AIEssence::prices_of(card)) facts.demand.add(*price);
  // Copied only after the prices of the abilities are in, or the demand with the evolution would
  // lack them.
  facts.with_evolution = facts.demand;
  if (!card->evolutions.empty()) facts.with_evolution.add(card->evolutions.front().cost);
  for (AbilityRef gain : AIEssence::gains_of(card))
    facts.gains.push_back({gain->essence, gain->amount * expected_gains(gain->trigger)});
  for (AbilityRef ability : card->abilities)
    facts.gains_any = facts.gains_any || (ability->is_essence() && ability->essence == EssenceKind::any);
  // The price of the card alone; unlike `demand`, it leaves out what its abilities cost.
  facts.price = card->essence_cost.total();
  return facts;
}

// Cards that name no color anywhere, which is most of them.
bool without_essence(CardRef card) { return card->essence_colors.empty() && !card->essence_any; }

// ----- The pool of a seat while a plan is arranged

ColorSet mask_of(const PlayerState& player) {
  // An empty mask stands for no restriction.
  return player.essence_mask.empty() ? ColorSet::all() : player.essence_mask;
}

// A plan has at most a few orders; a set of them is a number with one bit each.
using OrderSet = uint32_t;

// Holds references to the match and the plan, so both must outlive it. Bit i of an OrderSet is
// order i of the plan, and one arranger can try several sets of the same plan in turn.
class Arranger {
 public:
  Arranger(const BattleState& match, int seat, const Plan& plan)
      : _match(match), _player(match.players[seat]), _seat(seat), _plan(plan), _mask(mask_of(match.players[seat])) {
    for (CardRef card : _player.hand)
      for (EssenceKind color : ESSENCE_COLORS) at(_hand_demand, color) += at(card->essence_cost.fixed, color);
    for (const PlannedOrder& order : plan) {
      // Added before the order can be skipped, so that _gains keeps the same indexes as the plan.
      SmallVec<Gain, 4>& gains = _gains.emplace_back();
      if (!order.card->has_essence && match.equipment[seat].empty()) continue;
      for (const CreditSource& source : match.credit_sources(seat, order.card, order.slot))
        gains.push_back({source.ability->essence, source.ability->amount});
    }
  }

  // The result lists the orders in the sequence to play them, with payments and colors filled in.
  // No result means that none was found, which can also happen because the search limit was
  // reached.
  std::optional<Plan> arrange(OrderSet orders) {
    // Must be emptied for each run: when a run hits the node limit, states on its way are marked
    // as failed without having been fully tried.
    _failed.clear();
    _nodes = 0;
    const Essence pool = _match.essence_pool(_seat).total;
    if (!_coverable(orders, pool)) return std::nullopt;
    Plan result;
    if (!_search(orders, pool, result)) return std::nullopt;
    return result;
  }

  // Must come after the unit order that fills its slot.
  bool waits(const PlannedOrder& order) const {
    // True for an order that is no unit and aims at an own slot, with side -1 counted as own, that
    // is still empty on the board. A spell that asks for an empty slot has no need to wait.
    return !order.card->is_unit() && (order.target_side == -1 || order.target_side == _seat) &&
           !(order.card->is_spell() && order.card->target == SpellTarget::empty_ally_slot) &&
           _match.layout->holds(order.slot) && !_player.field[order.slot];
  }
  bool filled_by(OrderSet orders, int slot) const {
    for (uint32_t i = 0; i < _plan.size(); ++i)
      if (orders >> i & 1 && _plan[i].card->is_unit() && _plan[i].slot == slot) return true;
    return false;
  }

  // The color that the orders, then the hand, lack most; then the one with the fewest points.
  EssenceKind needed_color(const Essence& pool, OrderSet orders) const {
    // Example: two colors are each 1 short for the orders, and the hand lacks 1 of the first and 3
    // of the second. The orders tie, so the hand decides for the second, whatever the pool holds
    // of either.
    const Essence wanted = _fixed_demand(orders);
    EssenceKind best = EssenceKind::none;
    std::array<int, 3> best_need{};
    for (EssenceKind color : ESSENCE_COLORS) {
      if (!_mask.has(color)) continue;
      const int held = at(pool, color);
      // Arrays compare entry by entry from the left, so a later entry counts only when those
      // before it are equal. The held points are negated to make the smaller stock win.
      const std::array<int, 3> need = {std::max(0, at(wanted, color) - held),
                                       std::max(0, at(_hand_demand, color) - held), -held};
      // On a full tie the color that comes first in ESSENCE_COLORS stays.
      if (best != EssenceKind::none && need <= best_need) continue;
      best = color;
      best_need = need;
    }
    return best;
  }

 private:
  struct Gain {
    EssenceKind color;
    int points;
  };
  struct Choice {  // colors given to free points, and the pool after them
    GainColors colors;
    Essence pool;
  };

  Essence _fixed_demand(OrderSet orders) const {
    Essence demand{};
    for (uint32_t i = 0; i < _plan.size(); ++i)
      if (orders >> i & 1)
        for (EssenceKind color : ESSENCE_COLORS) at(demand, color) += at(_plan[i].card->essence_cost.fixed, color);
    return demand;
  }

  // Whether held and credited points could be enough at all.
  bool _coverable(OrderSet orders, Essence points) const {
    // A cheap test ahead of the search that counts all gains as if they were there from the start.
    // A "no" is final, a "yes" is not: an order that costs 3 of a color and gives 1 back passes
    // with 2 held, yet it can't be paid, as gains arrive after the payment.
    int wild = 0, price = 0, short_of = 0;
    for (uint32_t i = 0; i < _plan.size(); ++i) {
      if (!(orders >> i & 1)) continue;
      price += _plan[i].card->essence_cost.total();
      for (const Gain& gain : _gains[i]) {
        if (is_color(gain.color))
          at(points, gain.color) += gain.points;
        else if (gain.color == EssenceKind::any)
          wild += gain.points;
      }
    }
    const Essence demand = _fixed_demand(orders);
    for (EssenceKind color : ESSENCE_COLORS) short_of += std::max(0, at(demand, color) - at(points, color));
    return short_of <= wild && price <= sum(points) + wild;
  }

  static bool _can_pay(const Price& price, const Essence& pool) {
    // Fixed colors are taken first and the rest must cover the flexible points. With 3 held of one
    // color, a price of 1 fixed and 2 any leaves 2 free for 2 flexible points and passes.
    int free = 0, flexible = price.any;
    for (EssenceKind color : ESSENCE_COLORS) {
      if (at(price.fixed, color) > at(pool, color)) return false;
      free += at(pool, color) - at(price.fixed, color);
    }
    for (const HybridPrice& hybrid : price.hybrids) {
      flexible += hybrid.points;
      const auto spare = [&](EssenceKind color) { return at(pool, color) - at(price.fixed, color); };
      if (hybrid.points > spare(hybrid.first) + spare(hybrid.second)) return false;
    }
    return free >= flexible;
  }

  // The payment that spares the other orders most comes first, so the search tends to succeed
  // early; the remaining ways to pay follow in case it leads nowhere.
  std::vector<Essence> _payments(const Price& price, const Essence& pool, OrderSet others) const {
    const std::vector<CardDB::ColorChoice> flexible = CardDB::flexible_points(price);
    const Essence later = flexible.empty() ? Essence{} : _fixed_demand(others);
    Essence preferred = price.fixed;
    for (const CardDB::ColorChoice& allowed : flexible) {
      EssenceKind best = EssenceKind::none;
      int most = 0;
      for (EssenceKind color : allowed) {
        // What is left once the fixed prices of the other orders are set aside. With 3 and 2 held
        // of two colors and 2 of the first needed later, the spares are 1 and 2, so the second
        // color pays.
        const int left = at(pool, color) - at(preferred, color), spare = left - at(later, color);
        // A color without a point left is out, but a negative spare is allowed: the point may have
        // to come from what others want.
        if (left <= 0 || (best != EssenceKind::none && spare <= most)) continue;
        best = color;
        most = spare;
      }
      if (best != EssenceKind::none) ++at(preferred, best);
    }
    std::vector<Essence> payments = {preferred};
    if (flexible.empty()) return payments;

    // Grows the payments by one flexible point per round. Two points that may each be either of
    // two colors give two payments after the first round and three after the second.
    std::vector<Essence> made = {price.fixed};
    for (const CardDB::ColorChoice& allowed : flexible) {
      std::vector<Essence> longer;
      for (const Essence& payment : made)
        for (EssenceKind color : allowed) {
          // Keeps a payment from taking more of a color than the pool holds.
          if (at(payment, color) >= at(pool, color)) continue;
          Essence next = payment;
          ++at(next, color);
          // The same mix can be reached in different sequences, so it is kept once.
          if (!contains(longer, next)) longer.push_back(next);
        }
      made = std::move(longer);
    }
    for (const Essence& payment : made)
      if (payment != preferred) payments.push_back(payment);
    return payments;
  }

  // Spreads the points that an order gives, starting from the pool after its payment. Gains of a
  // set color go in directly, while each free point is a choice of its own and adds one entry to
  // `colors`.
  std::vector<Choice> _gain_choices(uint32_t order, const Essence& pool, OrderSet others) const {
    Choice preferred{{}, pool};
    Essence fixed = pool;
    int free = 0;
    for (const Gain& gain : _gains[order]) {
      for (int point = 0; point < gain.points; ++point) {
        if (gain.color == EssenceKind::any) {
          // Asked anew for each point with the pool already raised, so that the points move on to
          // another color once a shortage is filled.
          const EssenceKind color = needed_color(preferred.pool, others);
          ++at(preferred.pool, color);
          preferred.colors.push_back(color);
          ++free;
        } else if (is_color(gain.color)) {
          ++at(preferred.pool, gain.color);
          ++at(fixed, gain.color);
        }
      }
    }
    std::vector<Choice> choices = {preferred};
    // Without free points there is just one outcome.
    if (free == 0) return choices;
    std::vector<Choice> made = {{{}, fixed}};
    for (int point = 0; point < free; ++point) {
      std::vector<Choice> longer;
      for (const Choice& choice : made)
        for (EssenceKind color : ESSENCE_COLORS) {
          if (!_mask.has(color)) continue;
          Choice next = choice;
          next.colors.push_back(color);
          ++at(next.pool, color);
          // Choices that end in the same pool are equal for the rest of the search, so one is
          // enough. The last round also drops the pool of the preferred choice, which is already
          // in the list.
          const bool known =
              std::any_of(longer.begin(), longer.end(), [&](const Choice& other) { return other.pool == next.pool; });
          if (!known && !(point == free - 1 && next.pool == preferred.pool)) longer.push_back(std::move(next));
        }
      made = std::move(longer);
    }
    choices.insert(choices.end(), made.begin(), made.end());
    return choices;
  }

  bool _eligible(uint32_t order, OrderSet remaining, const Essence& pool, bool priced) const {
    const PlannedOrder& planned = _plan[order];
    if (planned.card->essence_cost.present != priced) return false;
    // Holds the order back as long as the unit for its slot is still to be played. A unit that is
    // not in the set at all doesn't hold it back; arrange_payable() deals with that case.
    if (waits(planned) && filled_by(remaining, planned.slot)) return false;
    return !priced || _can_pay(planned.card->essence_cost, pool);
  }

  // Unpriced orders come first and need no choice between them; a state that failed once is not tried again.
  bool _search(OrderSet remaining, const Essence& pool, Plan& result) {
    // All orders are placed, so `result` now holds the finished plan.
    if (remaining == 0) return true;
    // What can still be done depends on just the orders left and the pool, so different ways into
    // the same state share one entry.
    const State state = {static_cast<int>(remaining), pool[0], pool[1], pool[2], pool[3]};
    if (_nodes >= AIEssence::SEARCH_LIMIT || _failed.count(state)) return false;
    ++_nodes;
    for (uint32_t i = 0; i < _plan.size(); ++i)
      if (remaining >> i & 1 && _eligible(i, remaining, pool, false)) {
        if (_play(i, remaining, pool, result)) return true;
        _failed.insert(state);
        return false;
      }
    // Which priced order goes first does matter, as its gains may pay for the next one, so each is
    // tried.
    for (uint32_t i = 0; i < _plan.size(); ++i)
      if (remaining >> i & 1 && _eligible(i, remaining, pool, true) && _play(i, remaining, pool, result)) return true;
    _failed.insert(state);
    return false;
  }

  // Tries an order with every payment and every spread of its gains, and leaves `result` as it was
  // if none leads to the end.
  bool _play(uint32_t order, OrderSet remaining, const Essence& pool, Plan& result) {
    const OrderSet others = remaining & ~(OrderSet{1} << order);
    const Price& price = _plan[order].card->essence_cost;
    const auto go_on = [&](const Essence& left, const Payment& payment) {
      for (const Choice& choice : _gain_choices(order, left, others)) {
        // Used only before the search goes on: the deeper call adds to `result` and may move its
        // elements.
        PlannedOrder& next = result.emplace_back(_plan[order]);
        next.payment = payment;
        next.colors = choice.colors;
        if (_search(others, choice.pool, result)) return true;
        // Takes back this order alone, since the failed call below has already removed its own.
        result.pop_back();
      }
      return false;
    };
    if (!price.present) return go_on(pool, {});
    for (const Essence& payment : _payments(price, pool, others)) {
      Essence left = pool;
      for (EssenceKind color : ESSENCE_COLORS) at(left, color) -= at(payment, color);
      if (go_on(left, Payment::of(payment))) return true;
    }
    return false;
  }

  const BattleState& _match;
  const PlayerState& _player;
  const int _seat;
  const Plan& _plan;
  const ColorSet _mask;
  Essence _hand_demand{};
  std::vector<SmallVec<Gain, 4>> _gains;  // of each order
  using State = std::array<int, 5>;
  std::set<State> _failed;
  int _nodes = 0;
};

// Without a price or a free gain there is nothing to decide, and callers can keep the plan as it
// stands.
bool needs_arranging(const Plan& plan) {
  return std::any_of(plan.begin(), plan.end(), [](const PlannedOrder& order) {
    return order.card->essence_cost.present || (order.card->has_essence && facts_of(order.card).gains_any);
  });
}

}  // namespace

void AIEssence::assign(BattleState& match, int seat) {
  const int free = match.unassigned_essence(seat);
  if (free <= 0 || !match.can_program(seat)) return;
  // Needs a name because the arranger keeps a reference to it. With no orders in it, the hand and
  // the stock alone decide the colors.
  const Plan nothing{};
  const Arranger arranger(match, seat, nothing);
  Essence pool = match.essence_pool(seat).total;
  GainColors colors;
  for (int i = 0; i < free; ++i) {
    // If the hand wants 2 of one color and 1 of another and the pool is empty, three points go to
    // the first, the second and the first again. After one point both lack 1, and the smaller
    // stock wins.
    colors.push_back(arranger.needed_color(pool, 0));
    ++at(pool, colors.back());
  }
  (void)match.assign_essence(seat, colors);
}

// Cards

std::vector<AbilityRef> AIEssence::gains_of(CardRef card) {
  // An ability and the one it grants can both be listed. Parts of a combined ability are not
  // looked into, unlike in moves_essence().
  std::vector<AbilityRef> gains;
  for (AbilityRef ability : card->abilities) {
    if (ability->is_essence()) gains.push_back(ability);
    if (ability->granted && ability->granted->is_essence()) gains.push_back(ability->granted);
  }
  return gains;
}

std::vector<const Price*> AIEssence::prices_of(CardRef card) {
  // The pointers lead into the card's abilities and are good only as long as those are.
  std::vector<const Price*> prices;
  for (AbilityRef ability : card->abilities)
    if (ability->price.present) prices.push_back(&ability->price);
  return prices;
}

bool AIEssence::uses_essence(CardRef card) {
  // Having an evolution is enough, whatever it costs.
  return card->essence_cost.present || !card->evolutions.empty() || !gains_of(card).empty() ||
         !prices_of(card).empty() ||
         std::any_of(card->abilities.begin(), card->abilities.end(),
                     [](AbilityRef ability) { return moves_essence(*ability); });
}

// What essence is worth

EssenceContext AIEssence::context(const BattleState& match, int seat, bool count_evolutions) {
  const PlayerState& player = match.players[seat];
  // `urgent` is what could be spent soon, from the hand and, if asked for, from living units on
  // the field that have not evolved. `all` adds the deck to it.
  Demand all, urgent;
  const auto demand_of = [&](CardRef card) -> const Demand& {
    return count_evolutions ? facts_of(card).with_evolution : facts_of(card).demand;
  };
  for (CardRef card : player.hand)
    if (!without_essence(card)) urgent.add(demand_of(card));
  if (count_evolutions)
    for (const Unit& unit : player.field)
      if (unit && !unit->dead && !unit->evolution) urgent.add(demand_of(unit->def));
  all = urgent;
  for (CardRef card : player.deck)
    if (!without_essence(card)) all.add(demand_of(card));

  EssenceContext context;
  context.wanted = all.present;
  // With no price anywhere the weights stay untouched, and card_score() leaves gains out.
  if (!context.wanted) return context;
  const Essence pool = match.essence_pool(seat).total;
  const ColorSet mask = mask_of(player);
  for (EssenceKind color : ESSENCE_COLORS) {
    // Points of any color count toward each color that the mask allows, since each of them could
    // pay.
    const int wanted = at(all.colors, color) + (mask.has(color) ? all.any : 0), held = at(pool, color);
    // Say the hand wants 2 of a color and the deck 3 more, with no points of any color asked for.
    // Holding 1 is urgent, holding 3 gives 1.0 and holding 5 counts as covered.
    double& weight = context.weights[static_cast<size_t>(color)];
    if (wanted == 0)
      weight = 0;
    else if (held < at(urgent.colors, color) || (urgent.any > 0 && sum(pool) < urgent.any))
      weight = URGENT;
    else
      weight = held >= wanted ? COVERED : 1.0;
  }
  return context;
}

double AIEssence::card_score(const EssenceContext& context, CardRef card) {
  if (without_essence(card)) return 0;
  const CardEssence& facts = facts_of(card);
  // The price counts against the card even when nothing else wants essence.
  double score = -SCORE_PER_ESSENCE * PRICE_WEIGHT * facts.price;
  if (!context.wanted) return score;
  for (const auto& [color, points] : facts.gains) {
    // A gain without a set color is worth as much as the most wanted color, as it can be turned
    // into that one.
    const double weight = is_color(color) ? context.weights[static_cast<size_t>(color)]
                                          : *std::max_element(context.weights.begin(), context.weights.end());
    score += points * SCORE_PER_ESSENCE * weight;
  }
  return score;
}

bool AIEssence::has_consumers(const PlayerState& player) {
  // Looks at prices of cards and of their abilities; the cost of an evolution alone makes no
  // consumer.
  const auto consumes = [](CardRef card) { return !without_essence(card) && facts_of(card).demand.present; };
  return std::any_of(player.hand.begin(), player.hand.end(), consumes) ||
         std::any_of(player.deck.begin(), player.deck.end(), consumes);
}

double AIEssence::stock_value(const PlayerState& player) {
  // Points not yet given a color count as held. Beyond STOCK_CAP more essence adds no value, and
  // without a consumer in hand or deck it has none.
  const int held = sum(player.essence) + player.essence_unassigned;
  return held <= 0 || !has_consumers(player) ? 0 : std::min(held, STOCK_CAP) * SCORE_PER_ESSENCE * 0.5;
}

// Arranging a plan

std::optional<Plan> AIEssence::arrange(const BattleState& match, int seat, const Plan& plan) {
  if (!needs_arranging(plan)) return plan;
  // One bit for each order: a plan of 3 gives 8 - 1 = 7, binary 111. The shift needs a plan of
  // fewer than 32 orders.
  return Arranger(match, seat, plan).arrange((OrderSet{1} << plan.size()) - 1);
}

// Grows a set of orders one at a time and keeps each that can still be arranged with those before
// it. This is greedy: with 2 points held and orders at 2, 1 and 1 that give nothing back, it keeps
// the first and drops the two cheap ones.
Plan AIEssence::arrange_payable(const BattleState& match, int seat, const Plan& plan) {
  if (!needs_arranging(plan)) return plan;
  Arranger arranger(match, seat, plan);
  const OrderSet all = (OrderSet{1} << plan.size()) - 1;
  if (std::optional<Plan> whole = arranger.arrange(all)) return *whole;

  // An order whose slot a left-out unit order was to fill has nothing to act on.
  const auto orphaned = [&](OrderSet kept) {
    // Checked here because the arranger sees only the kept orders and would let such an order
    // pass.
    for (uint32_t i = 0; i < plan.size(); ++i)
      if (kept >> i & 1 && arranger.waits(plan[i]) && arranger.filled_by(all & ~kept, plan[i].slot)) return true;
    return false;
  };
  // Unpriced orders stand first, so what they give is counted before a priced one is judged.
  std::vector<uint32_t> waiting;
  for (bool priced : {false, true})
    for (uint32_t i = 0; i < plan.size(); ++i)
      if (plan[i].card->essence_cost.present == priced) waiting.push_back(i);
  OrderSet kept = 0;
  Plan best;
  // Goes round again after any success, as a kept order may make room for one refused before. With
  // 1 point held, an order at 2 fails until one that costs 1 and gives 2 is in; the next round
  // takes it.
  for (bool grew = true; grew;) {
    grew = false;
    // Runs over a copy, because kept orders are erased from `waiting` on the way.
    for (uint32_t order : std::vector<uint32_t>(waiting)) {
      const OrderSet candidate = kept | OrderSet{1} << order;
      if (orphaned(candidate)) continue;
      std::optional<Plan> arranged = arranger.arrange(candidate);
      if (!arranged) continue;
      // The arrangement is replaced as a whole, since a new order can change the sequence and the
      // payments of the earlier ones.
      best = std::move(*arranged);
      kept = candidate;
      waiting.erase(std::find(waiting.begin(), waiting.end(), order));
      grew = true;
    }
  }
  return best;
}

}  // namespace qm
