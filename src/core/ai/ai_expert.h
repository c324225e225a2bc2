// The "expert": takes the best plans of the veteran, imagines what the rival may hold, and plays each plan out on
// copies of the match, first for this turn only, then the best few for some more turns. It works on a copy that is
// rebuilt from what its seat may see, so it knows no more than a player would. The "master" shares all but the last
// step.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "core/ai/ai_profile.h"
#include "core/ai/ai_veteran.h"
#include "core/ai/planned_order.h"
#include "core/battle/battle_state.h"

namespace qm {

class AIExpert {
 public:
  static std::optional<Plan> plan(const BattleState& match, int seat, AIProfile& profile);

  // Tuning. The simulator's fast mode halves the samples.
  static inline int samples = 8;                   // of the screening
  static inline int max_candidates = 8;            // taken from the veteran, also by the master
  static inline int variants = 6;                  // at most
  static inline double veteran_weight = 0.15;      // of the veteran's opinion in the ranking
  static inline double rival_veteran_share = 0.6;  // how often the imagined rival plans as a veteran
  static inline int finalists = 4;                 // plans that get the deeper look
  static inline int deep_samples = 20;
  static inline int depth = 3;                 // further turns of the deeper look
  static inline bool rollout_veteran = false;  // the veteran plans these turns, not the apprentice
  static constexpr double WIN = 60.0;          // the value of a match won in a simulation

  // ----- Preparation
  struct Choices {  // plans to choose from, each with the veteran's opinion of it
    std::vector<Plan> plans;
    std::vector<double> priors;
  };
  static std::unique_ptr<BattleState> _client_state(const BattleState& match, int seat);
  static Choices _choices(const BattleState& base, int seat, const std::vector<AIVeteran::Candidate>& candidates,
                          Rng& rng);
  static std::vector<Plan> _variants(const BattleState& base, int seat, const std::vector<Plan>& sources, Rng& rng);
  static Cards _unseen_cards(const BattleState& base, int rival);  // that the rival may hold

  // ----- Simulation
  // One sample imagines the hidden cards and the rival's plan, then plays the turn once with every plan to be compared.
  // `finish` takes each match on from there and gives the plan's value. A sample that runs out of time gives no values.
  using Finish = std::function<double(BattleState& match, int mana_left)>;
  struct Sampling {
    Sampling(const BattleState& base, int seat, const Choices& choices, const Cards& unseen, AIProfile& profile);
    bool sample(const std::vector<int>& plans, const Finish& finish, std::vector<double>& values);

    const BattleState& base;
    const int seat;
    const Choices& choices;
    const Cards& unseen;
    AIProfile& profile;
    BattleState world, trial;  // copies that every sample writes over
  };
  static void _fill_hidden(BattleState& world, int seat, const Cards& unseen, Rng& rng);
  static Plan _rival_plan(const BattleState& world, int rival, Rng& rng);
  static void _play_turn(BattleState& match, bool as_veteran);  // the next turn, both seats planned by simple opponents

  // ----- Choice
  struct Result {
    int rounds = 0;  // completed samples
    std::vector<double> means;
  };
  static Result _search(Sampling& sampling, const std::vector<int>& plans, int samples, int turns);
  static double _value(const BattleState& match, int seat, int mana_left, const EvalWeights& weights);
  // Positions in the searched list, best first.
  static std::vector<int> _rank(const Result& result, const Choices& choices, const std::vector<int>& plans);
  // Highest first. Values within a hair of each other count as equal and keep their order.
  static std::vector<int> _ranked(const std::vector<double>& values);
};

}  // namespace qm
