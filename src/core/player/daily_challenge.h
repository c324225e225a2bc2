// One challenge a day, the same for every player: a rival's deck, a deck to play, a board, a twist and a seed, all
// chosen by the day's number. The player's progress is kept by the game server.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/player/prepared_match.h"

namespace qm {

struct DayChallenge {
  int64_t day = 0;                 // whole days since 1970, UTC
  std::string opponent, own_deck;  // ids of computer decks
  std::string board, twist, level;
  bool objectives = true;
  int seed = 0;
  bool operator==(const DayChallenge&) const = default;
};

struct DailyProgress {
  int played = 0, wins = 0;
  int64_t last_won_day = -10;  // long enough ago to be no streak
  int streak = 0, best_streak = 0;
  bool operator==(const DailyProgress&) const = default;
};

class DailyChallenge {
 public:
  static constexpr std::string_view DATA_PATH = "data/progression/daily_challenge.json";
  static constexpr int SECONDS_PER_DAY = 86400;
  static constexpr int NO_DAY = -10;

  // Days
  static int64_t day_of(double unix_time);
  static int64_t today();
  static int seconds_left(double unix_time);  // until the next challenge
  static std::string day_label(int64_t day);  // "2026-12-31"

  // The challenge
  static DayChallenge for_day(int64_t day) { return for_day(day, data()); }
  static DayChallenge for_day(int64_t day, const Json& data);
  static PreparedMatch prepare(const DayChallenge& challenge);

  // The player's progress
  static DailyProgress read_progress(const Json& record);
  static int streak(const DailyProgress& progress, int64_t today);
  static bool done(const DailyProgress& progress, int64_t day) { return progress.last_won_day == day; }

  // The data file, and what its authors should know about it
  static const Json& data();
  static std::vector<std::string> problems() { return problems(data()); }
  static std::vector<std::string> problems(const Json& data);
};

}  // namespace qm
