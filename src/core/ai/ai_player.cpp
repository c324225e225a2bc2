#include "core/ai/ai_player.h"

#include <algorithm>
#include <optional>

#include "core/ai/ai_decks.h"
#include "core/ai/ai_essence.h"
#include "core/ai/ai_expert.h"
#include "core/ai/ai_master.h"
#include "core/ai/ai_novice.h"
#include "core/ai/ai_veteran.h"

namespace qm {

namespace {
// Any program that links the computer opponents can also ask for their decks.
const bool opponents_known = (MatchConfig::choose_opponent = AIDecks::opponent, true);
}  // namespace

AIPlayer AIPlayer::for_level(std::string_view level, int64_t seed, std::string_view personality, int budget_ms) {
  return AIPlayer(AIProfile::make(level, seed, personality, budget_ms));
}

// A turn

bool AIPlayer::think(const BattleState& match, int seat, double milliseconds) {
  if (profile.level != AIProfile::MASTER || !match.can_program(seat)) return false;
  if (_ahead && _ahead->is_for_turn(match, seat)) return _ahead->think(milliseconds);
  _ahead = std::make_unique<PlanAhead>(match, seat, profile);  // work enough for one call
  return true;
}

void AIPlayer::take_turn(BattleState& match, int seat) {
  const std::unique_ptr<PlanAhead> ahead = std::move(_ahead);
  const bool prepared = ahead && ahead->still_holds(match, seat);
  profile.reseed_for(match.turn, seat);
  profile.start_clock();
  AIEssence::assign(match, seat);
  if (profile.level == AIProfile::NOVICE)
    rejected += AINovice::play(match, seat, profile);
  else
    rejected += program_plan(match, seat, _plan_for_level(match, seat, prepared ? ahead.get() : nullptr));
  profile.stop_clock();
  if (before_lock) before_lock(match, seat);
  match.lock_in(seat);
}

// A level without a plan leaves the turn to the next weaker one.
Plan AIPlayer::_plan_for_level(const BattleState& match, int seat, PlanAhead* ahead) {
  const bool master = profile.level == AIProfile::MASTER, expert = master || profile.level == AIProfile::EXPERT;
  std::optional<Plan> plan;
  if (master) plan = ahead ? ahead->finish() : AIMaster::plan(match, seat, profile);
  if (!plan && expert) plan = AIExpert::plan(match, seat, profile);
  if (!plan && (expert || profile.level == AIProfile::VETERAN)) plan = AIVeteran::plan(match, seat, profile);
  return plan ? *plan : _plan(match, seat);
}

// The greedy planner

namespace {

constexpr double NEVER = -1e30;

// One card of the hand with the scores of its plays. The position does not change while a plan is made, so each play is
// scored once; only what earlier orders of the plan take away is asked again.
struct Candidate {
  CardRef card;
  int preview_cost;
  bool used = false, scored = false;
  std::array<double, MAX_SLOTS> scores;  // of a unit or module in each slot; NEVER: not possible
  double spell_score = NEVER;            // of a spell's best play
  int slot = 0, side = -1;
};

class GreedyPlan {
 public:
  GreedyPlan(const BattleState& match, int seat, bool count_evolutions)
      : _match(match),
        _player(match.players[seat]),
        _seat(seat),
        _mana(_player.mana),
        _essence(AIEssence::context(match, seat, count_evolutions)) {
    for (CardRef card : _player.hand) {
      Candidate& candidate = _candidates.emplace_back();
      candidate.card = card;
      candidate.preview_cost = match.preview_cost(card, seat);
    }
  }

  Plan make() {
    while (_plan.size() < BattleState::MAX_ORDERS && _add_best()) {
    }
    return _plan;
  }

 private:
  struct Best {
    double score = NEVER;
    Candidate* candidate = nullptr;
    int slot = 0, side = -1, cost = 0;
  };

  bool _add_best() {
    Best best;
    for (Candidate& candidate : _candidates) {
      if (candidate.used || candidate.preview_cost > _mana || !_payable(candidate.card)) continue;
      if (!candidate.scored) _score(candidate);
      if (candidate.card->is_unit())
        _try_unit(candidate, best);
      else if (candidate.card->is_spell())
        _try_spell(candidate, best);
      else
        _try_module(candidate, best);
    }
    if (!best.candidate) return false;
    best.candidate->used = true;
    const CardRef card = best.candidate->card;
    _mana -= best.cost;
    if (!card->is_spell()) _taken[best.slot] = true;
    if (const int extra = card->is_unit() ? _match.extra_slot(card, best.slot) : -1; extra >= 0) _taken[extra] = true;
    _plan.push_back({card, best.slot, best.side, card->is_unit() && best.cost < card->cost, {}, {}});
    return true;
  }

  bool _payable(CardRef card) const {
    if (!card->essence_cost.present) return true;
    Plan probe = _plan;
    probe.push_back({card, -1, -1, false, {}, {}});
    return AIEssence::arrange(_match, _seat, probe).has_value();
  }

  void _score(Candidate& candidate) {
    candidate.scored = true;
    candidate.scores.fill(NEVER);
    const CardRef card = candidate.card;
    const double essence = AIEssence::card_score(_essence, card);
    if (card->is_spell()) return _score_spells(candidate, essence);
    for (int slot = 0; slot < _match.field_size(); ++slot) {
      const Unit& unit = _player.field[slot];
      if (card->is_unit()) {
        if (unit || _match.slot_blocked(_player, slot)) continue;
        candidate.scores[slot] = AIPlayer::_score_unit(_match, _seat, card, slot) + essence;
      } else if (unit && (!unit->module || BattleState::replaces_module(card))) {
        candidate.scores[slot] =
            2.0 + unit->atk() * 0.3 - card->cost * 0.3 + AIPlayer::_module_bonus(_match, _seat, card, slot) + essence;
      }
    }
  }

  void _score_spells(Candidate& candidate, double essence) {
    const CardRef card = candidate.card;
    const int hand_index = static_cast<int>(&candidate - _candidates.begin());
    const bool destroys = AIPlayer::_destroys(card);
    for (int side : {0, 1})
      for (int slot = 0; slot < _match.field_size(); ++slot) {
        if (_match.validate_play(_seat, hand_index, slot, side)) continue;
        const double score = AIPlayer::_score_spell(_match, card, side, slot, side == _seat) + essence;
        if (score <= candidate.spell_score || (destroys && score <= 0)) continue;
        candidate.spell_score = score;
        candidate.slot = slot;
        candidate.side = side;
      }
  }

  void _try_unit(Candidate& candidate, Best& best) {
    const CardRef card = candidate.card;
    for (int slot = 0; slot < _match.field_size(); ++slot) {
      if (candidate.scores[slot] == NEVER || _taken[slot]) continue;
      const int extra = _match.extra_slot(card, slot);
      if (extra >= 0 && (_player.field[extra] || _taken[extra])) continue;
      const int cost = planned_cost(_match, _seat, card, slot, _plan);
      const double score = candidate.scores[slot] + (card->cost - cost) * 0.4;
      if (cost <= _mana && score > best.score) best = {score, &candidate, slot, -1, cost};
    }
  }
  void _try_module(Candidate& candidate, Best& best) {
    for (int slot = 0; slot < _match.field_size(); ++slot)
      if (!_taken[slot] && candidate.scores[slot] > best.score)
        best = {candidate.scores[slot], &candidate, slot, -1, candidate.card->cost};
  }
  void _try_spell(Candidate& candidate, Best& best) {
    if (candidate.spell_score > best.score)
      best = {candidate.spell_score, &candidate, candidate.slot, candidate.side, candidate.card->cost};
  }

  const BattleState& _match;
  const PlayerState& _player;
  const int _seat;
  int _mana;
  const EssenceContext _essence;
  SmallVec<Candidate, 10> _candidates;
  std::array<bool, MAX_SLOTS> _taken{};
  Plan _plan;
};

}  // namespace

Plan AIPlayer::_plan(const BattleState& match, int seat) const {
  const Plan wanted = GreedyPlan(match, seat, profile.values_evolutions).make();
  return _without_taken_revives(match, seat, AIEssence::arrange_payable(match, seat, wanted));
}

// A revival needs its slot empty; a unit that arrives there first takes it.
Plan AIPlayer::_without_taken_revives(const BattleState& match, int seat, const Plan& plan) {
  std::array<bool, MAX_SLOTS> taken{};
  Plan kept;
  for (const PlannedOrder& order : plan) {
    if (order.card->is_unit()) {
      taken[order.slot] = true;
      if (const int extra = match.extra_slot(order.card, order.slot); extra >= 0) taken[extra] = true;
    } else if (order.card->is_spell() && order.card->target == SpellTarget::empty_ally_slot &&
               order.target_side == seat && taken[order.slot]) {
      continue;
    }
    kept.push_back(order);
  }
  return kept;
}

// Scores

bool AIPlayer::_destroys(CardRef card) {
  return std::any_of(card->abilities.begin(), card->abilities.end(),
                     [](AbilityRef ability) { return ability->effect == Effect::destroy; });
}

bool AIPlayer::_finds_nobody(CardRef spell, bool own_units, bool rival_units) {
  const auto idle = [&](AbilityRef part) {
    switch (part->effect) {
      case Effect::buff_all_own:
      case Effect::grant_keyword_all_own: return !own_units;
      case Effect::damage_all: return !own_units && !rival_units;
      default: break;
    }
    switch (part->target) {
      case Aim::all_own_units: return !own_units;
      case Aim::all_enemy_units: return !rival_units;
      case Aim::all_units: return !own_units && !rival_units;
      default: return false;
    }
  };
  return std::all_of(spell->abilities.begin(), spell->abilities.end(), [&](AbilityRef ability) {
    return ability->is_composed() ? std::all_of(ability->effects.begin(), ability->effects.end(), idle) : idle(ability);
  });
}

double AIPlayer::_score_unit(const BattleState& match, int seat, CardRef card, int slot) {
  double score = card->attack + card->health * 0.6 - card->cost * 0.4;
  const Unit& facing = match.players[1 - seat].field[slot];
  if (!facing)
    score += 1.5;
  else if (card->attack >= facing->hp)
    score += 1.0;
  score += AIEval::charge_value(card);
  if (match.layout->edge(slot))
    for (AbilityRef ability : card->abilities)
      if (ability->effect == Effect::edge_bonus) score += ability->amount;
  for (const KeywordRow& row : KEYWORD_TABLE)
    if (card->has_keyword(row.keyword)) score += row.traits.on_unit;
  return score;
}

double AIPlayer::_module_bonus(const BattleState& match, int seat, CardRef card, int slot) {
  double bonus = 0;
  for (Keyword keyword : card->keywords) bonus += traits_of(keyword).on_module;
  for (AbilityRef ability : card->abilities) {
    if (ability->effect == Effect::banner)
      for (int next : {slot - 1, slot + 1})
        if (match.layout->holds(next) && match.layout->lane(next) == match.layout->lane(slot) &&
            match.players[seat].field[next])
          bonus += 0.6;
    if (ability->effect == Effect::ritual || ability->effect == Effect::plated) bonus += 0.5;
    if (ability->effect == Effect::frostbite || ability->effect == Effect::proliferate ||
        ability->effect == Effect::combo_attack)
      bonus += 0.4;
  }
  return bonus;
}

namespace {

double removal_score(const Ability& ability, const BattleUnit& target) {
  const ModuleScope scope = ability.scope == ModuleScope::none ? ModuleScope::both : ability.scope;
  if (target.module && CardDB::scope_matches(scope, target.module)) return 2.0 + (target.module->temporary ? 1.0 : 0.5);
  return target.equipment && scope != ModuleScope::temporary ? 2.5 : 0;
}

double effect_score(const BattleState& match, const Ability& ability, const BattleUnit& target) {
  const int atk = target.atk(), hp = target.hp, amount = ability.amount;
  const PlayerState& owner = match.players[target.owner];
  switch (ability.effect) {
    case Effect::damage: return 2.0 + atk * 0.5 + (hp <= amount ? 3.0 : 0.0);
    case Effect::damage_lane: {
      const int others = static_cast<int>(match.lane_units_of(owner, target.lane()).size()) - 1;
      return 2.0 + atk * 0.5 + 1.5 * others;
    }
    case Effect::heal: return std::min(amount, target.max_hp - hp) * 0.8;
    case Effect::burn:
    case Effect::poison: return 1.5;
    case Effect::stun: return 1.0 + atk * 0.6;
    case Effect::frostbite: return 0.8 + atk * 0.6;
    case Effect::terror: return 0.8 + atk * 0.4;
    case Effect::mark_prey: return 1.5 + atk * 0.3;
    case Effect::proliferate: {
      double score = 0;
      for (const Unit& unit : owner.field)
        if (unit && !unit->dead && unit->poison + unit->burn > 0) score += 1.2;
      return score;
    }
    case Effect::silence: return 1.0 + 0.8 * static_cast<double>(target.def->abilities.size());
    case Effect::vulnerable: return 1.5 + atk * 0.2;
    case Effect::immobilize: return 1.0 + atk * 0.4;
    case Effect::push:
    case Effect::move_lane: return 1.0;
    case Effect::swap_stats: return 1.0 + std::abs(hp - atk) * 0.4;
    case Effect::return_to_hand: return 1.5 + atk * 0.3;
    case Effect::remove_module: return removal_score(ability, target);
    case Effect::cleanse: return target.poison + target.burn > 0 ? 2.0 : 0.0;
    case Effect::debuff_attack: return 1.5 + atk * 0.4;
    case Effect::destroy: return -(2.0 + AIEval::unit_value(target) * 0.8);
    case Effect::shield:
    case Effect::buff_attack:
    case Effect::buff_health: return 1.0 + atk * 0.3;
    case Effect::grant_keyword:
    case Effect::grant_ability: return 1.5 + atk * 0.2;
    default: return 0;
  }
}

}  // namespace

double AIPlayer::_score_spell(const BattleState& match, CardRef card, int side, int slot, bool own_side) {
  double score = -card->cost * 0.3;
  for (AbilityRef ability : card->abilities) score += AIEval::cast_value(*ability, own_side);
  const Unit target = match.unit_at(side, slot);
  if (!target) return score + 2.5;
  for (AbilityRef ability : card->abilities) score += effect_score(match, *ability, *target);
  return score;
}

}  // namespace qm
