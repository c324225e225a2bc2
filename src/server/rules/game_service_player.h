// Everything that the service keeps of one player. Its JSON form is what the store holds; the part of it that the
// player's own game sees is the collection record, which Economy reads.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/json.h"
#include "core/player/conquest_path.h"
#include "core/player/daily_challenge.h"

namespace qm {

struct OwnedFinish {
  std::string id;
  std::string origin;  // "mastery", "pack", "reward" or "bought"
  bool operator==(const OwnedFinish&) const = default;
};

struct OwnedItem {
  int copies = 0, invested = 0;
  std::vector<OwnedFinish> finishes;
  std::string worn;  // the finish put on; empty: none
  int mastery_xp = 0, mastery_level = 0;

  bool owned() const { return copies + invested > 0; }
  bool has_finish(std::string_view id) const;
  bool operator==(const OwnedItem&) const = default;
};

// Rewards that were claimed for the player, to be shown later.
struct Granted {
  int gold = 0, dust = 0;
  std::map<std::string, int> packs;
  Granted& operator+=(const Granted& other);
  Json record() const { return {{"gold", gold}, {"dust", dust}, {"packs", packs}}; }
  bool operator==(const Granted&) const = default;
};

struct Mission {
  enum State { assigned, completed, claimed };
  std::string campaign;  // its entry in the configuration
  int stage = 1;
  State state = assigned;
  std::vector<int> progress;  // of each objective; permanent missions take it along to their next stage
  int64_t expires = 0;        // the first day on which it is gone; 0: never

  std::string id() const { return campaign + "." + std::to_string(expires ? expires : stage); }
  bool operator==(const Mission&) const = default;
};

struct SeasonReward {
  int season = 0;
  std::string tier;
  Granted granted;
  int64_t listed_until = 0;  // unix seconds
  bool operator==(const SeasonReward&) const = default;
};

struct RankedStanding {
  int rating = 0;  // all points, counted from the lowest rank
  int best = 0;    // the highest rating of this season
  int wins = 0, losses = 0, streak = 0;
  std::vector<std::string> badges;  // "badge:ranked_s3_gold"
  std::vector<SeasonReward> rewards;
  bool operator==(const RankedStanding&) const = default;
};

struct MatchEnd {
  std::string match;   // its id; empty once the player's game was told how it ended
  std::string result;  // "win", "loss" or "draw"
  bool gave_up = false;
  int turn = 0;
  std::vector<int> ratings;  // before and after, where it moved the rank
  bool operator==(const MatchEnd&) const = default;
};

struct GamePlayer {
  // The collection
  int gold = 0, dust = 0, xp = 0, level = 1;
  bool tutorial_done = false, name_confirmed = true;
  std::map<std::string, int, std::less<>> packs;        // unopened, by kind
  std::map<std::string, OwnedItem, std::less<>> items;  // an item that was owned once keeps its entry
  DailyProgress daily;
  WonMap campaign;
  std::vector<std::string> unlocks;  // "avatar:ember"

  // Missions, season pass, ranks
  std::vector<Mission> missions;
  int64_t swap_day = 0;  // of the last swap
  int swaps = 0;         // on that day
  std::vector<Granted> auto_claimed;
  int season = 0, pass_points = 0;
  RankedStanding ranked;

  MatchEnd last_match;

  const OwnedItem& item(std::string_view id) const;  // an empty one when there is none
  Json collection() const;                           // what the player's own game sees
  Json record() const;                               // all of it
  static GamePlayer read(const Json& record);
  bool operator==(const GamePlayer&) const = default;
};

}  // namespace qm
