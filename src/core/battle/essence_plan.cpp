// How a price would be paid from held essence and from promises, and what a card promises itself.

#include "core/battle/battle_state.h"

namespace qm {

namespace {

// What the pool lacks for the price, beyond any choice of colors.
void find_missing(EssencePlan& plan, const Price& price, const Essence& total) {
  int free = 0, hybrid_points = 0;
  const auto spare = [&](EssenceKind color) { return std::max(0, at(total, color) - at(price.fixed, color)); };
  for (EssenceKind color : ESSENCE_COLORS) {
    free += spare(color);
    at(plan.missing, color) = std::max(0, at(price.fixed, color) - at(total, color));
  }
  for (const HybridPrice& hybrid : price.hybrids) {
    plan.missing_hybrid += std::max(0, hybrid.points - spare(hybrid.first) - spare(hybrid.second));
    hybrid_points += hybrid.points;
  }
  plan.missing_any = std::max(0, price.any - (free - std::min(hybrid_points, free)));
  plan.total_missing = sum(plan.missing) + plan.missing_hybrid + plan.missing_any;
}

bool pays(const Payment& payment, const Price& price, const Essence& total) {
  if (!payment.sound) return false;
  const Essence& points = payment.points;
  for (EssenceKind color : ESSENCE_COLORS)
    if (at(points, color) < at(price.fixed, color) || at(points, color) > at(total, color)) return false;
  for (const HybridPrice& hybrid : price.hybrids) {
    const int given = at(points, hybrid.first) + at(points, hybrid.second);
    if (given - at(price.fixed, hybrid.first) - at(price.fixed, hybrid.second) < hybrid.points) return false;
  }
  return sum(points) == price.total();
}

bool promises(AbilityRef ability, Trigger trigger, bool edge) {
  if (!ability->is_essence() || ability->trigger != trigger) return false;
  return edge || std::none_of(ability->condition.begin(), ability->condition.end(),
                              [](const ConditionValue& entry) { return entry.condition == Condition::in_edge_slot; });
}

}  // namespace

EssenceKind BattleState::_flexible_color(const Essence& real, const Essence& total, const Essence& chosen,
                                         std::span<const EssenceKind> allowed) {
  constexpr int HELD_FIRST = 1000000;
  EssenceKind best = EssenceKind::none;
  int best_rank = 0;
  for (EssenceKind color : allowed) {
    const int held = at(real, color) - at(chosen, color), left = at(total, color) - at(chosen, color);
    const int rank = held > 0 ? HELD_FIRST + held : left;
    if (left <= 0 || rank <= best_rank) continue;
    best = color;
    best_rank = rank;
  }
  return best;
}

EssencePlan BattleState::essence_plan(int player, const Price& price, const Payment& payment) const {
  EssencePlan plan;
  if (!price.present) {
    if (payment.given) plan.error = {"battle.invalid_essence_payment"};
    return plan;
  }
  const EssencePool pool = essence_pool(player);
  find_missing(plan, price, pool.total);
  if (plan.total_missing > 0) {
    plan.error = {"battle.not_enough_essence_n", plan.total_missing};
    return plan;
  }
  if (!payment.given) {
    plan.spend = price.fixed;
    for (const CardDB::ColorChoice& allowed : CardDB::flexible_points(price))
      if (const EssenceKind color = _flexible_color(pool.real, pool.total, plan.spend, allowed);
          color != EssenceKind::none)
        ++at(plan.spend, color);
  } else if (pays(payment, price, pool.total)) {
    plan.spend = payment.points;
  } else {
    plan.error = {"battle.invalid_essence_payment"};
    return plan;
  }

  Essence owed{};
  for (EssenceKind color : ESSENCE_COLORS) {
    at(plan.real, color) = std::min(at(plan.spend, color), at(pool.real, color));
    at(owed, color) = at(plan.spend, color) - at(plan.real, color);
  }
  if (sum(owed) == 0) return plan;
  const std::vector<OpenCredit> credits = essence_credits(player);
  for (EssenceKind color : ESSENCE_COLORS)
    for (const OpenCredit& credit : credits) {
      const int taken = credit.color == color ? std::min(credit.left, at(owed, color)) : 0;
      if (taken <= 0) continue;
      plan.from.push_back({credit.order_id, credit.credit, color, taken});
      at(owed, color) -= taken;
    }
  return plan;
}

std::vector<CreditSource> BattleState::credit_sources(int player, CardRef card, int slot) const {
  std::vector<CreditSource> sources;
  const bool edge = layout->edge(slot);
  const auto add = [&](Holder holder, CardRef record, Trigger trigger) {
    if (!record || !record->has_essence) return;
    for (size_t i = 0; i < record->abilities.size(); ++i)
      if (const AbilityRef ability = record->abilities[i]; promises(ability, trigger, edge))
        sources.push_back({BattleUnit::essence_key(holder, static_cast<int>(i), ability), ability});
  };
  if (card->is_spell()) add(Holder::card, card, Trigger::on_cast);
  if (!card->is_unit()) return sources;
  const CardRef worn = equipment[player].of(card);
  for (Trigger trigger : {Trigger::on_deploy, Trigger::on_edge}) {
    if (trigger == Trigger::on_edge && !edge) continue;
    add(Holder::card, card, trigger);
    add(Holder::equipment, worn, trigger);
  }
  return sources;
}

int BattleState::any_points(int player, CardRef card, int slot) const {
  int points = 0;
  for (const CreditSource& source : credit_sources(player, card, slot))
    if (source.ability->essence == EssenceKind::any) points += source.ability->amount;
  return points;
}

Refusal BattleState::_validate_gain_colors(int player, CardRef card, int slot, const GainColors& colors) const {
  if (colors.empty()) return ACCEPTED;
  const bool sound = static_cast<int>(colors.size()) <= any_points(player, card, slot) &&
                     std::all_of(colors.begin(), colors.end(), is_color);
  return sound ? ACCEPTED : Refusal{"battle.invalid_essence_color"};
}

SmallVec<Credit, 1> BattleState::_credit_of(int player, CardRef card, int slot, const GainColors& colors) const {
  SmallVec<Credit, 1> credits;
  Essence credited{};
  size_t next = 0;
  for (const auto& [key, ability] : credit_sources(player, card, slot)) {
    if (ability->essence != EssenceKind::any) {
      if (!is_color(ability->essence)) continue;
      credits.push_back({ability->essence, ability->amount, false, key});
      at(credited, ability->essence) += ability->amount;
      continue;
    }
    const uint32_t first = credits.size();
    for (int i = 0; i < ability->amount; ++i) {
      const EssenceKind color = next < colors.size() ? colors[next++] : _auto_color(player, credited);
      ++at(credited, color);
      Credit* same = std::find_if(credits.begin() + first, credits.end(),
                                  [&](const Credit& entry) { return entry.color == color; });
      if (same == credits.end())
        credits.push_back({color, 1, true, key});
      else
        ++same->amount;
    }
  }
  return credits;
}

}  // namespace qm
