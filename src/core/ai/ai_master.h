// The "master": prepares and screens its plans as the expert does, then also tries changed copies of the best ones:
// units in other places, spells at other targets, a card more or less. Then it plays the best plans on for some turns,
// and drops the weaker half after every few samples, until its time is up. The search goes in short steps, one sample
// each, so that it can also be spread over many frames.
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

  // Prepares a search. It reads `match` only here. Every step takes random numbers and time from `profile`, which must
  // outlive the search.
  AIMaster(const BattleState& match, int seat, AIProfile& profile);
  AIMaster(const AIMaster&) = delete;  // its members refer to each other
  bool step();                         // false: it has ended
  std::optional<Plan> best() const;    // so far; none when the veteran has no candidate

  // Tuning. The simulator's fast mode halves the samples.
  static inline int screen_samples = 12;
  static inline int widenings = 4;             // screenings that also take changed copies of the best plans
  static inline int parents = 3;               // plans that are changed
  static inline int changes = 32;              // most changed copies in one screening
  static inline int finalists = 12;            // plans left after a screening
  static inline int batch = 24;                // samples between two cuts
  static inline int max_rounds = 144;          // samples in all
  static inline int max_turns = 2;             // played after the current one
  static inline double prior_weight = 0.02;    // of the veteran's opinion in the ranking
  static inline bool rollout_veteran = false;  // the veteran plans these turns, not the apprentice

  // The value of a match after a playout, from -1 (lost) to 1 (won).
  static double _value(const BattleState& match, int seat, const EvalWeights& weights);

 private:
  void _screen();
  void _widen();
  std::optional<Plan> _changed(const Plan& source);
  void _play_on();
  bool _sample(const AIExpert::Finish& finish);  // false: the time is up
  void _cut(double prior_weight, size_t count);

  const int _seat;
  AIProfile& _profile;
  std::unique_ptr<BattleState> _base;
  AIExpert::Choices _choices;
  Cards _unseen;
  std::optional<AIExpert::Sampling> _sampling;
  std::vector<int> _survivors;  // indices of plans: the best first, then the new ones of this screening
  int _screenings = 0;          // complete ones
  bool _ended = false;

  // The samples of this screening, or of all playouts. Every survivor has taken part in each.
  int _rounds = 0;
  std::vector<double> _sums;  // of each plan
};

}  // namespace qm
