#include "core/ai/ai_profile.h"

#include <algorithm>

#include "base/clock.h"
#include "base/platform.h"

namespace qm {

namespace {

constexpr EvalWeights AGGRESSIVE_EVAL = {0.4, 0.45, 0.9, AIEval::WEIGHTS.mana, 0.3, 0.8},
                      CONTROL_EVAL = {0.6, 0.35, 1.2, 1.1, 0.7, 0.3},
                      TEMPO_EVAL = {AIEval::WEIGHTS.life, AIEval::WEIGHTS.base, AIEval::WEIGHTS.board, 2.2, 0.2, 0.9};

}  // namespace

const std::array<AIProfile::Traits, AIProfile::PERSONALITIES.size()> AIProfile::TRAITS = {{
    // att  def  trade loss spell module unit mana skip
    {1.0, 1.0, 1.0, 1.0, 1.0, 1.0, 1.0, 1.0, 0.3, AIEval::WEIGHTS},  // balanced
    {1.6, 0.7, 0.9, 0.8, 0.9, 0.9, 1.0, 1.2, 0.2, AGGRESSIVE_EVAL},
    {0.7, 1.3, 1.2, 1.2, 1.35, 1.3, 1.0, 0.8, 0.35, CONTROL_EVAL},
    {1.0, 0.9, 1.0, 0.9, 1.0, 1.0, 0.6, 1.7, 0.25, TEMPO_EVAL},
}};

AIProfile AIProfile::make(std::string_view level, int64_t seed, std::string_view personality, int budget_ms) {
  AIProfile profile;
  if (contains(LEVELS, level)) profile.level = level;
  if (contains(PERSONALITIES, personality)) profile.personality = personality;
  profile.time_budget_ms = std::max(1, budget_ms);
  profile.seed_value = seed;
  profile.rng.reseed(static_cast<uint64_t>(seed));
  return profile;
}

int AIProfile::platform_budget_ms() {
  return has_feature("web") || has_feature("mobile") ? LIGHT_BUDGET_MS : DEFAULT_BUDGET_MS;
}

const AIProfile::Traits& AIProfile::traits() const {
  for (size_t i = 0; i < PERSONALITIES.size(); ++i)
    if (PERSONALITIES[i] == personality) return TRAITS[i];
  return TRAITS[0];
}

EvalWeights AIProfile::eval_weights() const {
  EvalWeights weights = traits().eval;
  if (level == MASTER) {  // fitted to the results of matches
    weights.life += 0.2;
    weights.base -= 0.3;
    weights.hand += 3;
    weights.initiative -= 0.5;
  }
  return weights;
}

std::string_view AIProfile::fallback_level() const {
  if (level == MASTER) return EXPERT;
  if (level == EXPERT) return VETERAN;
  return level == NOVICE ? NOVICE : APPRENTICE;
}

void AIProfile::reseed_for(int turn, int seat) { rng.reseed(stable_hash(seed_value, int64_t{turn}, int64_t{seat})); }

// The clock

void AIProfile::start_clock() {
  _deadline = steady_ms() + time_budget_ms;
  _running = true;
}

bool AIProfile::out_of_time() const { return _running && steady_ms() >= _deadline; }

int AIProfile::remaining_ms() const {
  return _running ? static_cast<int>(std::max<int64_t>(0, _deadline - steady_ms())) : time_budget_ms;
}

}  // namespace qm
