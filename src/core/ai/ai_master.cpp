#include "core/ai/ai_master.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace qm {

std::optional<Plan> AIMaster::plan(const BattleState& match, int seat, AIProfile& profile) {
  AIMaster search(match, seat, profile);
  while (search.step()) {
  }
  return search.best();
}

AIMaster::AIMaster(const BattleState& match, int seat, AIProfile& profile) : _seat(seat), _profile(profile) {
  const auto candidates = AIVeteran::candidates(match, seat, profile, AIExpert::max_candidates);
  _ended = candidates.empty();
  if (_ended) return;
  _base = AIExpert::_client_state(match, seat);
  _choices = AIExpert::_choices(*_base, seat, candidates, profile.rng);
  _unseen = AIExpert::_unseen_cards(*_base, 1 - seat);
  _sampling.emplace(*_base, seat, _choices, _unseen, profile);
  _sums.resize(_choices.plans.size());
}

std::optional<Plan> AIMaster::best() const {
  if (_choices.plans.empty()) return std::nullopt;
  return _choices.plans[_best];
}

bool AIMaster::step() {
  if (_ended) return false;
  if (_survivors.empty())
    _screen();
  else
    _play_world();
  return !_ended;
}

void AIMaster::_screen() {
  std::vector<int> all(_choices.plans.size());
  std::iota(all.begin(), all.end(), 0);
  const AIExpert::Result screening = AIExpert::_search(*_sampling, all, screen_samples, 0);
  _ended = screening.rounds == 0 || all.size() == 1;
  if (_ended) return;
  _survivors = AIExpert::_rank(screening, _choices, all);
  _survivors.resize(std::min<size_t>(_survivors.size(), finalists));
  _best = _survivors.front();
}

void AIMaster::_play_world() {
  const EvalWeights& weights = _profile.eval_weights();
  const AIExpert::Finish play_on = [&](BattleState& state, int) {
    for (int turn = 0; turn < max_turns && !state.is_over(); ++turn) AIExpert::_play_turn(state, rollout_veteran);
    return _value(state, _seat, weights);
  };
  std::vector<double> values;
  if (_profile.out_of_time() || !_sampling->sample(_survivors, play_on, values)) {
    _ended = true;
    if (_rounds % batch != 0) _cut();
    return;
  }
  if (_world == 0) _means.assign(_survivors.size(), 0);
  for (size_t i = 0; i < values.size(); ++i) _means[i] += values[i] / worlds;
  if (++_world < worlds) return;

  for (size_t i = 0; i < _means.size(); ++i) _sums[_survivors[i]] += _means[i];
  _world = 0;
  _ended = ++_rounds >= max_rounds;
  if (_ended || _rounds % batch == 0) _cut();
}

// Ranks the survivors by all their samples and keeps the better half, but two at least.
void AIMaster::_cut() {
  std::sort(_survivors.begin(), _survivors.end());  // equal values keep the order of the plan list
  std::vector<double> values;
  for (int plan : _survivors) values.push_back(_sums[plan] / _rounds + prior_weight * _choices.priors[plan]);
  std::vector<int> ranked;
  for (int place : AIExpert::_ranked(values)) ranked.push_back(_survivors[place]);
  _survivors = std::move(ranked);
  _best = _survivors.front();
  _survivors.resize(std::max(std::min<size_t>(2, _survivors.size()), (_survivors.size() + 1) / 2));
}

double AIMaster::_value(const BattleState& match, int seat, const EvalWeights& weights) {
  if (match.winner == seat) return 1.0;
  if (match.winner == 1 - seat) return -1.0;
  return match.is_over() ? 0.0 : std::tanh(AIEval::evaluate(match, seat, 0, weights) / 8.0);
}

}  // namespace qm
