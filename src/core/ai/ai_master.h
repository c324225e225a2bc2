// The "master": prepares and screens its plans as the expert does, then plays the best ones on for many turns and drops
// the weaker half after every few samples, until its time is up.
#pragma once

#include <optional>

#include "core/ai/ai_profile.h"
#include "core/ai/planned_order.h"
#include "core/battle/battle_state.h"

namespace qm {

class AIMaster {
 public:
  static std::optional<Plan> plan(const BattleState& match, int seat, AIProfile& profile);

  // Tuning. The simulator's fast mode halves the samples.
  static inline int screen_samples = 6;
  static inline int finalists = 8;    // plans left after the screening
  static inline int batch = 4;        // samples between two cuts
  static inline int max_rounds = 24;  // samples in all
  static inline int worlds = 10;      // that a sample imagines: the rival's cards and plan, and the luck of the match
  static inline int max_turns = 14;   // played after the current one
  static inline double prior_weight = 0.02;    // of the veteran's opinion in the ranking
  static inline bool rollout_veteran = false;  // the veteran plans these turns, not the apprentice

  // A match played on: won, lost, drawn, or how it stands, between -1 and 1.
  static double _value(const BattleState& match, int seat, const EvalWeights& weights);
};

}  // namespace qm
