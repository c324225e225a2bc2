// The "master": prepares and screens its plans as the expert does, then also tries changed copies of the best ones:
// units in other places, spells at other targets, a card more or less. Those that are left it plays on for some turns,
// dropping the weaker half after every few samples. The search goes in short steps, so that it can also be spread over
// many frames.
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
  static inline int screen_samples = 16;
  static inline int finalists = 12;   // plans left after each screening
  static inline int widenings = 4;    // screenings with changed copies of the best plans
  static inline int parents = 3;      // plans that are changed
  static inline int changes = 32;     // changed copies a screening, at most
  static inline int batch = 4;        // samples between two cuts
  static inline int max_rounds = 24;  // samples in all
  static inline int worlds = 12;      // that a sample imagines: the rival's cards and plan, and the luck of the match
  static inline int max_turns = 2;    // played after the current one

 private:
  void _screen();
  void _widen();
  std::optional<Plan> _changed(const Plan& source);
  void _play_on();
  void _keep(const AIExpert::Result& result, size_t count);

  const int _seat;
  AIProfile& _profile;
  std::unique_ptr<BattleState> _base;
  AIExpert::Choices _choices;
  Cards _unseen;
  std::optional<AIExpert::Sampling> _sampling;
  std::vector<int> _survivors;  // the best first
  bool _ended = false;
  int _screenings = 0, _rounds = 0;
  std::vector<double> _sums;  // of each plan; every survivor has taken part in all samples
};

}  // namespace qm
