// What a player has gained between two states of the collection, as the game server reports them.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "base/json.h"

namespace qm {

struct RewardDelta {
  static RewardDelta between(const Json& before, const Json& after);
  bool empty() const;  // gold that was spent counts as a change

  int64_t gold = 0, dust = 0, xp = 0;  // may be negative
  int64_t xp_from = 0;                 // experience before the gain
  int level_from = 1, level_to = 1;

  struct Mastery {
    std::string item;
    int64_t xp, xp_to;  // gained, and all there is now
    int level_from, level_to;
  };
  struct Stars {  // of a challenge on the conquest path
    std::string challenge;
    int from, to;
  };
  // In the order of the newer state, except mastery, where the largest gain is first
  std::vector<std::pair<std::string, int>> packs;  // by kind
  std::vector<std::string> items;                  // with more copies than before
  std::vector<Mastery> mastery;
  std::vector<Stars> campaign;
};

}  // namespace qm
