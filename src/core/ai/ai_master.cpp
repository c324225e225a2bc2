#include "core/ai/ai_master.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/ai/ai_essence.h"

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
  _survivors.resize(_choices.plans.size());
  std::iota(_survivors.begin(), _survivors.end(), 0);
}

std::optional<Plan> AIMaster::best() const {
  if (_survivors.empty()) return std::nullopt;
  return _choices.plans[_survivors.front()];
}

bool AIMaster::step() {
  if (_ended) return false;
  if (_screenings <= widenings)
    _screen();
  else
    _play_on();
  return !_ended;
}

// ----- Screening: this turn alone, as the expert values it

void AIMaster::_screen() {
  const EvalWeights weights = _profile.eval_weights();
  _ended =
      !_sample([&](BattleState& match, int mana_left) { return AIExpert::_value(match, _seat, mana_left, weights); });
  if (_ended ? _rounds == 0 || _screenings > 0 : _rounds < screen_samples) return;  // new copies need all samples
  _cut(AIExpert::veteran_weight, finalists);
  _sums.clear();
  _rounds = 0;
  if (++_screenings <= widenings) return _widen();
  _ended = std::all_of(_survivors.begin(), _survivors.end(), [&](int plan) { return _choices.plans[plan].empty(); });
}

void AIMaster::_widen() {
  const size_t sources = std::min<size_t>(_survivors.size(), parents);
  for (int i = 0; i < changes; ++i) {
    const int source = _survivors[i % sources];
    std::optional<Plan> plan = _changed(_choices.plans[source]);
    if (!plan) continue;
    _survivors.push_back(static_cast<int>(_choices.plans.size()));
    _choices.plans.push_back(std::move(*plan));
    _choices.priors.push_back(_choices.priors[source] - 1.0);
  }
}

// One card more, one order less, or an order somewhere else: nothing if that is no new plan or the rules refuse it.
std::optional<Plan> AIMaster::_changed(const Plan& source) {
  const auto draw = [&](size_t count) { return _profile.rng.range(0, static_cast<int>(count) - 1); };
  const Cards& hand = _base->players[_seat].hand;
  const int change = draw(10), slot = draw(_base->field_size());
  Plan plan = source;
  if (source.empty() || change == 0) {
    if (hand.empty()) return std::nullopt;
    const CardRef card = hand[draw(hand.size())];
    plan.push_back({card, slot, card->is_spell() ? draw(2) : -1, false, {}, {}});
  } else if (change == 1) {
    plan.remove_at(draw(plan.size()));
  } else {  // other orders for the two slots trade places with it
    const PlannedOrder moved = plan[draw(plan.size())];
    for (PlannedOrder& order : plan) {
      if (order.card->is_spell() != moved.card->is_spell() || order.target_side != moved.target_side) continue;
      if (order.slot == moved.slot)
        order.slot = slot;
      else if (order.slot == slot)
        order.slot = moved.slot;
    }
  }
  for (PlannedOrder& order : plan) {
    const bool aimless = order.card->is_spell() && order.card->target == SpellTarget::none_;
    order = {order.card, aimless ? 0 : order.slot, aimless ? _seat : order.target_side, false, {}, {}};
  }
  const auto same_order = [](const PlannedOrder& a, const PlannedOrder& b) {
    return a.card == b.card && a.slot == b.slot && a.target_side == b.target_side;
  };
  for (const Plan& known : _choices.plans)
    if (std::is_permutation(plan.begin(), plan.end(), known.begin(), known.end(), same_order)) return std::nullopt;
  std::optional<Plan> arranged = AIEssence::arrange(*_base, _seat, plan);
  if (!arranged || program_plan(*_base->duplicate_for_sim(), _seat, *arranged) > 0) return std::nullopt;
  return arranged;
}

// ----- Playouts

void AIMaster::_play_on() {
  const EvalWeights weights = _profile.eval_weights();
  _ended = !_sample([&](BattleState& match, int) {
    for (int turn = 0; turn < max_turns && !match.is_over(); ++turn) AIExpert::_play_turn(match, rollout_veteran);
    return _value(match, _seat, weights);
  });
  _ended = _ended || _rounds == max_rounds;
  if (_rounds > 0 && (_ended || _rounds % batch == 0))
    _cut(prior_weight, std::max<size_t>(2, (_survivors.size() + 1) / 2));
}

double AIMaster::_value(const BattleState& match, int seat, const EvalWeights& weights) {
  if (match.winner == seat) return 1.0;
  if (match.winner == 1 - seat) return -1.0;
  return match.is_over() ? 0.0 : std::tanh(AIEval::evaluate(match, seat, 0, weights) / 8.0);
}

// ----- Samples

bool AIMaster::_sample(const AIExpert::Finish& finish) {
  std::vector<double> values;
  if (_profile.out_of_time() || !_sampling->sample(_survivors, finish, values)) return false;
  _sums.resize(_choices.plans.size());
  for (size_t i = 0; i < values.size(); ++i) _sums[_survivors[i]] += values[i];
  ++_rounds;
  return true;
}

// Ranks the survivors by all their samples and keeps the best `count`.
void AIMaster::_cut(double prior_weight, size_t count) {
  std::sort(_survivors.begin(), _survivors.end());  // equal values keep the order of the plan list
  std::vector<double> values;
  for (int plan : _survivors) values.push_back(_sums[plan] / _rounds + prior_weight * _choices.priors[plan]);
  std::vector<int> ranked;
  for (int place : AIExpert::_ranked(values)) ranked.push_back(_survivors[place]);
  ranked.resize(std::min(ranked.size(), count));
  _survivors = std::move(ranked);
}

}  // namespace qm
