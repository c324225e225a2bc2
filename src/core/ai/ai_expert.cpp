#include "core/ai/ai_expert.h"

#include <algorithm>
#include <map>
#include <numeric>

#include "base/text.h"
#include "core/ai/ai_essence.h"
#include "core/ai/ai_player.h"
#include "core/battle/seat_view.h"
#include "core/catalogue/card_sets.h"

namespace qm {

namespace {

const AIPlayer& apprentice() {
  static const AIPlayer player;
  return player;
}
const AIProfile& clockless_veteran() {
  static const AIProfile profile = AIProfile::make(AIProfile::VETERAN);
  return profile;
}

// Every card of the released sets, as often as a deck may hold it.
const Cards& card_pool() {
  static std::string made_for;
  static Cards pool;
  const std::string now = CardDB::catalog_override + ":" + join(CardSets::released_ids(), ",");
  if (pool.empty() || now != made_for) {
    pool = CardDB::build_deck(CardSets::pool(CardDB::load_cards()));
    made_for = now;
  }
  return pool;
}

std::vector<int> first_numbers(size_t count) {
  std::vector<int> numbers(count);
  std::iota(numbers.begin(), numbers.end(), 0);
  return numbers;
}

}  // namespace

std::optional<Plan> AIExpert::plan(const BattleState& match, int seat, AIProfile& profile) {
  const auto candidates = AIVeteran::candidates(match, seat, profile, max_candidates);
  if (candidates.empty()) return std::nullopt;
  const auto base = _client_state(match, seat);
  const Choices choices = _choices(*base, seat, candidates, profile.rng);
  const Cards unseen = _unseen_cards(*base, 1 - seat);
  Sampling sampling(*base, seat, choices, unseen, profile);

  const std::vector<int> all = first_numbers(choices.plans.size());
  const Result screening = _search(sampling, all, samples, 0);
  if (screening.rounds == 0) return choices.plans.front();
  std::vector<int> ranking = _rank(screening, choices, all);
  if (finalists <= 1 || depth <= 0 || ranking.size() == 1) return choices.plans[ranking.front()];

  ranking.resize(std::min<size_t>(ranking.size(), finalists));
  const Result deep = _search(sampling, ranking, deep_samples, depth);
  if (deep.rounds == 0) return choices.plans[ranking.front()];
  return choices.plans[ranking[_rank(deep, choices, ranking).front()]];
}

// ----- Preparation

// The match as the seat knows it: everything outside the two seats is public but the draws to come and the equipment of
// the rival's units; of the seats it knows what its view shows.
std::unique_ptr<BattleState> AIExpert::_client_state(const BattleState& match, int seat) {
  auto state = match.duplicate_for_sim();
  state->rng = {};
  state->equipment[1 - seat] = {};
  SeatView::read_seats(SeatView::view_for(match, seat), *state);
  for (PlayerState& player : state->players) player.locked = false;
  return state;
}

AIExpert::Choices AIExpert::_choices(const BattleState& base, int seat,
                                     const std::vector<AIVeteran::Candidate>& candidates, Rng& rng) {
  Choices choices;
  const auto add = [&](const Plan& plan, double prior) {
    choices.plans.push_back(plan);
    choices.priors.push_back(prior);
  };
  for (const AIVeteran::Candidate& candidate : candidates)
    add(candidate.orders, std::isfinite(candidate.score) ? candidate.score : 0.0);
  const double first = choices.priors.front();
  const std::vector<Plan> sources(choices.plans.begin(),
                                  choices.plans.begin() + std::min<size_t>(3, choices.plans.size()));
  add({}, first - 2.0);
  for (const Plan& variant : _variants(base, seat, sources, rng)) add(variant, first - 1.0);
  return choices;
}

// Each source with one of its units somewhere else, when the rules allow it.
std::vector<Plan> AIExpert::_variants(const BattleState& base, int seat, const std::vector<Plan>& sources, Rng& rng) {
  std::vector<Plan> made;
  for (const Plan& source : sources) {
    if (static_cast<int>(made.size()) >= variants) break;
    SmallVec<int, 8> units, free;
    std::array<bool, MAX_SLOTS> used{};
    for (uint32_t i = 0; i < source.size(); ++i) {
      if (source[i].card->is_unit()) units.push_back(static_cast<int>(i));
      if (!source[i].card->is_spell()) used[source[i].slot] = true;
    }
    if (units.empty()) continue;
    const int moved = units[rng.range(0, static_cast<int>(units.size()) - 1)];
    for (int slot = 0; slot < base.field_size(); ++slot)
      if (!base.players[seat].field[slot] && !used[slot]) free.push_back(slot);
    if (free.empty()) continue;
    Plan variant = source;
    variant[moved].slot = free[rng.range(0, static_cast<int>(free.size()) - 1)];
    if (program_plan(*base.duplicate_for_sim(), seat, variant) == 0) made.push_back(std::move(variant));
  }
  return made;
}

Cards AIExpert::_unseen_cards(const BattleState& base, int rival) {
  const PlayerState& player = base.players[rival];
  std::map<NameId, int> dead, played;
  for (CardRef card : player.graveyard) ++dead[card->name_id];
  for (const Played& entry : player.played) ++played[entry.card->name_id];
  for (const auto& [name, count] : dead) played[name] = std::max(played[name], count);
  Cards unseen;
  for (CardRef card : card_pool())
    if (const auto seen = played.find(card->name_id); seen == played.end() || seen->second-- <= 0)
      unseen.push_back(card);
  return unseen;
}

// ----- Simulation

AIExpert::Sampling::Sampling(const BattleState& base, int seat, const Choices& choices, const Cards& unseen,
                             AIProfile& profile)
    : base(base),
      seat(seat),
      choices(choices),
      unseen(unseen),
      profile(profile),
      world(base.layout),
      trial(base.layout) {}

bool AIExpert::Sampling::sample(const std::vector<int>& plans, const Finish& finish, std::vector<double>& values) {
  Rng rng(profile.rng.next());
  base.copy_for_sim(world);
  _fill_hidden(world, seat, unseen, rng);
  const Plan rival_plan = _rival_plan(world, 1 - seat, rng);
  world.reseed_sim(rng.next());
  values.clear();
  for (int plan : plans) {
    if (profile.out_of_time()) return false;
    world.copy_for_sim(trial);
    program_plan(trial, seat, choices.plans[plan]);
    program_plan(trial, 1 - seat, rival_plan);
    const int mana_left = trial.players[seat].mana;
    trial.resolve_turn();
    values.push_back(finish(trial, mana_left));
  }
  return true;
}

void AIExpert::_fill_hidden(BattleState& world, int seat, const Cards& unseen, Rng& rng) {
  rng.shuffle(world.players[seat].deck);
  PlayerState& rival = world.players[1 - seat];
  const size_t hand = rival.hand.size(), needed = hand + rival.deck.size();
  Cards drawn = unseen;
  for (size_t i = 0; i < needed && i < drawn.size(); ++i)
    std::swap(drawn[i], drawn[rng.range(static_cast<int>(i), static_cast<int>(drawn.size()) - 1)]);
  rival.hand.clear();
  rival.deck.clear();
  for (size_t i = 0; i < needed && !drawn.empty(); ++i)
    (i < hand ? rival.hand : rival.deck).push_back(drawn[i % drawn.size()]);
  rival.essence_mask = CardDB::essence_mask(rival.hand) | CardDB::essence_mask(rival.deck);

  if (rival.reprisals.empty()) return;
  CardRef reprisal = no_card();
  if (!rival.revealed.empty()) {
    reprisal = rival.revealed.back().card;
  } else if (const auto& known = Characters::reprisal_cards(); !known.empty()) {
    Rng pick(stable_hash(static_cast<int64_t>(rng.state()), "reprisal"));
    reprisal = Characters::playable(known[pick.range(0, static_cast<int>(known.size()) - 1)]->id);
  }
  if (reprisal->empty()) rival.reprisals.clear();
  for (CardRef& place : rival.reprisals) place = reprisal;
}

Plan AIExpert::_rival_plan(const BattleState& world, int rival, Rng& rng) {
  if (rng.real() < rival_veteran_share)
    if (std::optional<Plan> plan = AIVeteran::plan(world, rival, clockless_veteran())) return *plan;
  return apprentice()._plan(world, rival);
}

void AIExpert::_play_turn(BattleState& match, bool as_veteran) {
  match.start_turn();
  if (match.is_over()) return;
  for (int seat : {0, 1}) {
    AIEssence::assign(match, seat);
    program_plan(match, seat,
                 as_veteran ? AIVeteran::plan(match, seat, clockless_veteran()).value_or(Plan())
                            : apprentice()._plan(match, seat));
  }
  match.resolve_turn();
}

// ----- Choice

AIExpert::Result AIExpert::_search(Sampling& sampling, const std::vector<int>& plans, int samples, int turns) {
  const int seat = sampling.seat;
  const EvalWeights weights = sampling.profile.eval_weights();
  const Finish look_ahead = [&](BattleState& match, int mana_left) {
    for (int turn = 0; turn < turns && !match.is_over(); ++turn) {
      _play_turn(match, rollout_veteran);
      mana_left = 0;
    }
    return _value(match, seat, mana_left, weights);
  };

  Result result;
  result.means.assign(plans.size(), 0);
  std::vector<double> values;
  while (result.rounds < samples && !sampling.profile.out_of_time() && sampling.sample(plans, look_ahead, values)) {
    for (size_t i = 0; i < values.size(); ++i) result.means[i] += values[i];
    ++result.rounds;
  }
  for (double& mean : result.means) mean /= std::max(1, result.rounds);
  return result;
}

double AIExpert::_value(const BattleState& match, int seat, int mana_left, const EvalWeights& weights) {
  if (match.winner == seat) return WIN;
  return match.winner == 1 - seat ? -WIN : AIEval::evaluate(match, seat, mana_left, weights);
}

std::vector<int> AIExpert::_rank(const Result& result, const Choices& choices, const std::vector<int>& plans) {
  std::vector<double> values;
  for (size_t i = 0; i < plans.size(); ++i)
    values.push_back(result.means[i] + veteran_weight * choices.priors[plans[i]]);
  return _ranked(values);
}

std::vector<int> AIExpert::_ranked(const std::vector<double>& values) {
  constexpr double EQUAL = 1e-9;
  std::vector<int> order;
  for (size_t i = 0; i < values.size(); ++i) {
    size_t place = order.size();
    while (place > 0 && values[i] > values[order[place - 1]] + EQUAL) --place;
    order.insert(order.begin() + static_cast<std::ptrdiff_t>(place), static_cast<int>(i));
  }
  return order;
}

}  // namespace qm
