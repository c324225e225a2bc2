// The "master": prepares and screens its plans as the expert does, then plays the best ones on for many turns and drops
// the weaker half after every few samples, until its time is up. The search goes in short steps, so that it can also be
// spread over many frames.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/ai/ai_expert.h"
#include "core/ai/ai_profile.h"
#include "core/ai/planned_order.h"
#include "core/battle/battle_state.h"

namespace qm {

class AIMaster {
 public:
  static std::optional<Plan> plan(const BattleState& match, int seat, AIProfile& profile);  // all steps at once

  // A search. It asks the match only here, and the profile for luck and time at every step.
  AIMaster(const BattleState& match, int seat, AIProfile& profile);
  AIMaster(const AIMaster&) = delete;  // its parts know each other
  bool step();                         // false: it has ended
  std::optional<Plan> best() const;    // so far; none when the veteran has no candidate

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

 private:
  void _screen();
  void _play_world();
  void _cut();

  const int _seat;
  AIProfile& _profile;
  std::unique_ptr<BattleState> _base;
  AIExpert::Choices _choices;
  Cards _unseen;
  std::optional<AIExpert::Sampling> _sampling;
  std::vector<int> _survivors;  // empty before the screening
  int _best = 0;
  bool _ended = false;

  // The samples. One world says little about a plan, since most matches end in it as won or lost.
  int _rounds = 0, _world = 0;  // complete samples, and worlds of the running one
  std::vector<double> _means;   // of each survivor in the running sample
  std::vector<double> _sums;    // of each plan; every survivor has taken part in all samples
};

}  // namespace qm
