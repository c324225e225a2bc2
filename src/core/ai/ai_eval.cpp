#include "core/ai/ai_eval.h"

#include <algorithm>
#include <unordered_map>

#include "core/ai/ai_essence.h"

namespace qm {

namespace {

// How often an ability with a trigger is expected to fire while its unit lives.
double expected_firings(Trigger trigger) {
  switch (trigger) {
    case Trigger::on_attack:
    case Trigger::on_turn_start:
    case Trigger::on_turn_end: return 3.0;
    case Trigger::on_take_damage: return 2.0;
    case Trigger::on_targeted: return 0.25;
    default: return 1.0;
  }
}

// The worth of one point of an effect.
double point_worth(Effect effect) {
  switch (effect) {
    case Effect::heal: return 0.3;
    case Effect::draw_cards: return 1.0;
    case Effect::buff_attack:
    case Effect::steal_essence: return 0.8;
    case Effect::convert_essence: return 0.2;
    case Effect::mark_prey:
    case Effect::hire: return 1.2;
    case Effect::terror:
    case Effect::plunder: return 0.9;
    case Effect::mutate: return 1.5;
    case Effect::open_rift: return 0.6;
    default: return 0.5;
  }
}

double part_worth(const Ability& part) {
  // Parts that take no amount are stored with 0.
  const int amount = part.amount == 0 && contains(DISCHARGE_NO_AMOUNT, part.effect) ? 1 : part.amount;
  const double worth = point_worth(part.effect) * amount;
  if (part.target == Aim::opposing_lane_units || part.target == Aim::all_units || part.target == Aim::all_enemy_units)
    return worth * 2;
  return part.effect == Effect::draw_cards && part.target == Aim::enemy_base ? -worth : worth;
}

double ability_worth(const Ability& ability) {
  double worth = 0;
  for (AbilityRef part : ability.effects) worth += part_worth(*part);
  worth -= AIEval::PRICE_WORTH * ability.price.total();
  return ability.price.present ? std::max(0.0, worth) : worth;
}

double within(const Limit& limit, double firings) {
  return limit.mode == Limit::Mode::unlimited ? firings : std::min<double>(firings, limit.count);
}
double within(int uses_left, double firings) { return uses_left < 0 ? firings : std::min<double>(firings, uses_left); }

double capped(double worth) { return std::min(worth * AIEval::CHARGE_WEIGHT, AIEval::CHARGE_CAP); }

double charge_worth(const BattleUnit& unit) {
  if (!unit.may_charge()) return 0;
  const Abilities charges = unit.charge_abilities();
  const auto uses_left = [&](AbilityRef ability) {
    return unit.uses_left(BattleUnit::use_key(ability), ability->limit);
  };
  double sum = 0;
  for (AbilityRef discharge : charges) {
    if (discharge->effect != Effect::discharge) continue;
    const int left = uses_left(discharge);
    double fill = 0;
    for (AbilityRef source : charges)
      if (source->effect == Effect::gain_counter && source->counter == discharge->counter)
        fill += source->amount * within(uses_left(source), expected_firings(source->trigger));
    if (left == 0 || fill == 0) continue;
    const double threshold = std::max(1, unit.threshold_of(discharge));
    sum += within(left, fill / threshold) * (1 + std::min(1.0, unit.counter_value(discharge->counter) / threshold)) *
           ability_worth(*discharge);
  }
  return capped(sum);
}

// The worth of a card never changes, and searches need it thousands of times a turn.
struct CardWorth {
  double card = 0, charges = 0, composed = 0;
};

double worth_of_charges(CardRef card) {
  double sum = 0;
  for (AbilityRef discharge : card->abilities) {
    if (discharge->effect != Effect::discharge) continue;
    double fill = 0;
    for (AbilityRef source : card->abilities)
      if (source->effect == Effect::gain_counter && source->counter == discharge->counter)
        fill += source->amount * within(source->limit, expected_firings(source->trigger));
    const int threshold = std::max(1, BattleUnit::threshold_of(card, discharge));
    sum += within(discharge->limit, fill / threshold) * ability_worth(*discharge);
  }
  return capped(sum);
}

double worth_of_composed(CardRef card) {
  if (card->is_spell()) return 0;
  double sum = 0;
  for (AbilityRef ability : card->abilities)
    if (ability->is_composed())
      sum += within(ability->limit, expected_firings(ability->trigger)) * ability_worth(*ability);
  return capped(sum);
}

const CardWorth& worth_of(CardRef card) {
  static auto& known = *new std::unordered_map<CardRef, CardWorth>;
  const auto [place, is_new] = known.try_emplace(card);
  CardWorth& worth = place->second;
  if (is_new) {
    worth.charges = worth_of_charges(card);
    worth.composed = worth_of_composed(card);
    worth.card = (card->attack + card->health * 0.6 + AIEval::keyword_value(card->keywords) + worth.charges +
                  worth.composed + AIEval::siege_value(card->siege)) *
                 AIEval::contract_factor(card->contract);
  }
  return worth;
}

}  // namespace

// A position

double AIEval::evaluate(const BattleState& match, int seat, int mana_left, const EvalWeights& weights) {
  const PlayerState &own = match.players[seat], &rival = match.rival_of(seat);
  return (life_pool(own) - life_pool(rival)) * weights.life + (own.base_hp() - rival.base_hp()) * weights.base +
         (board_presence(own) - board_presence(rival)) * weights.board +
         mana_efficiency(own, mana_left) * weights.mana +
         std::min<int>(static_cast<int>(own.hand.size()), BattleState::HAND_LIMIT) * weights.hand +
         initiative(match, seat) * weights.initiative + AIEssence::stock_value(own);
}

int AIEval::life_pool(const PlayerState& player) {
  int pool = 0;
  if (!player.lost)
    for (size_t life = player.life_index; life < player.life_hp.size(); ++life) pool += player.life_hp[life];
  return pool;
}

double AIEval::board_presence(const PlayerState& player) {
  double presence = 0;
  for (const Unit& unit : player.field)
    if (unit && !unit->dead) presence += unit_value(*unit);
  return presence;
}

double AIEval::mana_efficiency(const PlayerState& player, int mana_left) {
  const int available = player.max_mana + player.energy;
  return available <= 0 ? 1.0 : 1.0 - std::clamp(mana_left, 0, available) / static_cast<double>(available);
}

// Units and cards

double AIEval::keyword_worth(Keyword keyword) { return traits_of(keyword).worth; }

double AIEval::unit_value(const BattleUnit& unit) {
  double value = unit.atk() + (unit.hp + unit.shield) * 0.6;
  for (const KeywordRow& row : KEYWORD_TABLE)
    if (row.keyword != Keyword::stealth && unit.has_keyword(row.keyword)) value += row.traits.worth;  // it ends soon
  value += siege_value(unit.siege());
  if (unit.barrier && !unit.has_keyword(Keyword::barrier)) value += 0.9;
  if (unit.def->has_composed) value += worth_of(unit.def).composed;
  return (value + charge_worth(unit)) * contract_factor(unit.contract);
}

double AIEval::card_value(CardRef card) { return worth_of(card).card; }
double AIEval::contract_factor(int turns) { return turns <= 0 ? 1.0 : std::min(1.0, 0.4 + 0.2 * turns); }

// Abilities

double AIEval::charge_value(CardRef card) { return card->has_charges ? worth_of(card).charges : 0; }
double AIEval::composed_value(CardRef card) { return card->has_composed ? worth_of(card).composed : 0; }

double AIEval::cast_value(const Ability& ability, bool own_side) {
  if (!ability.is_composed()) return 0;
  double value = 0;
  for (AbilityRef part : ability.effects) {
    if (changes_target(*part)) continue;
    const bool helps = contains(HELPFUL, part->effect), draws = part->effect == Effect::draw_cards;
    bool gain = true;
    switch (part->target) {
      case Aim::all_units: continue;
      case Aim::chosen: gain = helps == own_side; break;
      case Aim::enemy_base:
      case Aim::opposing_unit:
      case Aim::opposing_lane_units:
      case Aim::all_enemy_units: gain = !helps || draws; break;
      case Aim::self:
      case Aim::own_base:
      case Aim::ally_in_lane:
      case Aim::other_allies_in_lane:
      case Aim::all_own_units: gain = helps || draws; break;
      default: break;
    }
    value += (gain ? CAST_WEIGHT : -CAST_WEIGHT) * part_worth(*part);
  }
  return value;
}

}  // namespace qm
