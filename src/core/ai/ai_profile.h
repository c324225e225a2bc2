// What distinguishes one computer opponent from another: its level, what it values, its random numbers and its time
// budget. A profile lives as long as its player, normally one match.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/random.h"
#include "core/ai/ai_eval.h"
#include "core/player/deck_records.h"

namespace qm {

class AIProfile {
 public:
  static constexpr std::string_view NOVICE = COMPUTER_LEVELS[0], APPRENTICE = COMPUTER_LEVELS[1],
                                    VETERAN = COMPUTER_LEVELS[2], EXPERT = COMPUTER_LEVELS[3],
                                    MASTER = COMPUTER_LEVELS[4];
  static constexpr auto& LEVELS = COMPUTER_LEVELS;  // weakest first
  static constexpr std::string_view BALANCED = "balanced", AGGRESSIVE = "aggressive", CONTROL = "control",
                                    TEMPO = "tempo";
  static constexpr std::array PERSONALITIES = {BALANCED, AGGRESSIVE, CONTROL, TEMPO};
  static constexpr int DEFAULT_BUDGET_MS = 300, LIGHT_BUDGET_MS = 150;

  // Factors on the terms of the plan scores; `skip` is the novice's chance to pass over a card.
  struct Traits {
    double att, def, trade, loss, spell, module, unit, mana, skip;
    EvalWeights eval;
  };
  static const std::array<Traits, PERSONALITIES.size()> TRAITS;

  // An unknown level becomes "apprentice", an unknown personality "balanced".
  static AIProfile make(std::string_view level = APPRENTICE, int64_t seed = 0, std::string_view personality = BALANCED,
                        int budget_ms = DEFAULT_BUDGET_MS);
  static int platform_budget_ms();  // of a free match on this device

  const Traits& traits() const;
  EvalWeights eval_weights() const;         // of the personality, adjusted for the "master"
  std::string_view fallback_level() const;  // the next weaker one, but never below "apprentice"

  // The random numbers of a turn depend only on the seed, the turn and the seat.
  void reseed_for(int turn, int seat);

  // The time budget of a turn. A profile whose clock was never started never runs out of time.
  void start_clock();
  void stop_clock() { _running = false; }
  bool out_of_time() const;
  int remaining_ms() const;

  std::string level = std::string(APPRENTICE), personality = std::string(BALANCED);
  int time_budget_ms = DEFAULT_BUDGET_MS;
  int64_t seed_value = 0;
  Rng rng;
  bool values_evolutions = false;  // counts evolution prices among its needs of essence

 private:
  int64_t _deadline = 0;
  bool _running = false;
};

}  // namespace qm
