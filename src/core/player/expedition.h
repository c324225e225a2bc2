// A gauntlet for one player: a starter deck, up to eight fights against rising opponents, a new card after each win, an
// end after three losses. The run is saved after every step.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/catalogue/card_db.h"
#include "core/catalogue/vocab.h"
#include "core/player/prepared_match.h"

namespace qm {

QM_WORDS(RunPhase, fight, reward, over)
QM_WORDS(RunResult, none, won, lost)

struct ExpeditionRun {
  int64_t seed = 0;
  std::string starter;  // id of a computer deck
  std::vector<std::string> deck;
  std::vector<std::string> rivals;  // ids of computer decks, one a fight
  int fight = 0, wins = 0, losses = 0;
  RunPhase phase = RunPhase::fight;
  std::vector<std::string> options;  // the cards offered in the phase `reward`
  RunResult result = RunResult::none;

  bool empty() const { return deck.empty(); }  // no run
  bool operator==(const ExpeditionRun&) const = default;
};

class Expedition {
 public:
  static constexpr int FIGHTS = 8;
  static constexpr int MAX_LOSSES = 3;
  static constexpr int REWARD_CHOICES = 3;
  static constexpr int STARTER_CHOICES = 3;
  static constexpr int COPY_LIMIT = 2;  // a card that the deck holds this often is not offered
  static constexpr std::array<std::string_view, FIGHTS> LEVELS = {"novice",  "novice",  "apprentice", "apprentice",
                                                                  "veteran", "veteran", "expert",     "master"};

  // Starting
  static std::vector<std::string> deck_ids();  // computer decks that keep the deck rules, ascending
  static std::vector<std::string> starters(int64_t seed);
  static std::vector<std::string> deck_of(std::string_view id);
  static ExpeditionRun new_run(int64_t seed, const std::string& starter);

  // The current fight
  static bool is_over(const ExpeditionRun& run) { return run.phase == RunPhase::over; }
  static std::string_view level(const ExpeditionRun& run);
  static std::string rival(const ExpeditionRun& run);
  static int losses_left(const ExpeditionRun& run);
  static int64_t match_seed(const ExpeditionRun& run);
  static PreparedMatch prepare(const ExpeditionRun& run);

  // Its result, and the reward
  static void record(ExpeditionRun& run, bool won, const Cards& cards = CardDB::load_cards());
  static std::vector<std::string> reward_options(const ExpeditionRun& run, const Cards& cards = CardDB::load_cards());
  static bool pick_reward(ExpeditionRun& run, const std::string& card);

  // The run file
  static std::string path();
  static void save(const ExpeditionRun& run);
  static ExpeditionRun load_run();  // an empty run when there is none
  static void clear();
};

}  // namespace qm
