#include "core/ai/ai_master.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/ai/ai_expert.h"

namespace qm {

std::optional<Plan> AIMaster::plan(const BattleState& match, int seat, AIProfile& profile) {
  const auto candidates = AIVeteran::candidates(match, seat, profile, AIExpert::max_candidates);
  if (candidates.empty()) return std::nullopt;
  const auto base = AIExpert::_client_state(match, seat);
  const AIExpert::Choices choices = AIExpert::_choices(*base, seat, candidates, profile.rng);
  const Cards unseen = AIExpert::_unseen_cards(*base, 1 - seat);
  AIExpert::Sampling sampling(*base, seat, choices, unseen, profile);

  std::vector<int> survivors(choices.plans.size());
  std::iota(survivors.begin(), survivors.end(), 0);
  const AIExpert::Result screening = AIExpert::_search(sampling, survivors, screen_samples, 0);
  if (screening.rounds == 0) return choices.plans.front();
  survivors = AIExpert::_rank(screening, choices, survivors);
  if (survivors.size() == 1) return choices.plans[survivors.front()];
  survivors.resize(std::min<size_t>(survivors.size(), finalists));
  int best = survivors.front();

  const EvalWeights& weights = profile.eval_weights();
  const AIExpert::Finish play_on = [&](BattleState& state, int) {
    for (int turn = 0; turn < max_turns && !state.is_over(); ++turn) AIExpert::_play_turn(state, rollout_veteran);
    return _value(state, seat, weights);
  };
  // One world says little about a plan, since most matches end in it as won or lost.
  std::vector<double> sums(choices.plans.size()), values, means;
  const auto play_sample = [&] {
    means.assign(survivors.size(), 0);
    for (int world = 0; world < worlds; ++world) {
      if (!sampling.sample(survivors, play_on, values)) return false;
      for (size_t i = 0; i < values.size(); ++i) means[i] += values[i] / worlds;
    }
    return true;
  };
  int rounds = 0;  // every survivor has taken part in all of them
  while (!profile.out_of_time() && rounds < max_rounds) {
    const int before = rounds;
    while (rounds < before + batch && rounds < max_rounds && !profile.out_of_time() && play_sample()) {
      for (size_t i = 0; i < survivors.size(); ++i) sums[survivors[i]] += means[i];
      ++rounds;
    }
    if (rounds == before) break;
    std::sort(survivors.begin(), survivors.end());  // equal values keep the order of the plan list
    values.clear();
    for (int plan : survivors) values.push_back(sums[plan] / rounds + prior_weight * choices.priors[plan]);
    std::vector<int> ranked;
    for (int place : AIExpert::_ranked(values)) ranked.push_back(survivors[place]);
    survivors = std::move(ranked);
    best = survivors.front();
    survivors.resize(std::max(std::min<size_t>(2, survivors.size()), (survivors.size() + 1) / 2));
  }
  return choices.plans[best];
}

double AIMaster::_value(const BattleState& match, int seat, const EvalWeights& weights) {
  if (match.winner == seat) return 1.0;
  if (match.winner == 1 - seat) return -1.0;
  return match.is_over() ? 0.0 : std::tanh(AIEval::evaluate(match, seat, 0, weights) / 8.0);
}

}  // namespace qm
