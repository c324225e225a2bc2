// The single-player campaign map: one region a faction, each a chain of nodes that ends with a boss. A node is a
// computer deck to beat. The player's wins are part of the collection, which the server keeps.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/catalogue/card_def.h"

namespace qm {

struct ConquestNode {
  std::string challenge;  // also the id of the computer deck
  std::string portrait;   // a card of that deck
  int fast_turns = 10;    // turn limit of the fast star
  bool boss = false;      // the last of its region
  int index = 0;          // in the whole path
  std::string region;     // its faction
};
struct ConquestRegion {
  std::string faction;
  std::vector<ConquestNode> nodes;
};
struct NodeResult {
  bool won = false;
  int lives_lost = 99, turns = 9999;
};
using WonMap = std::map<std::string, int, std::less<>>;  // challenge -> stars, 1 to 3

class ConquestPath {
 public:
  static constexpr std::string_view DATA_PATH = "data/progression/conquest_path.json";
  static constexpr std::string_view WON = "won", CURRENT = "current", LOCKED = "locked";
  static constexpr std::string_view STAR_WIN = "win", STAR_FLAWLESS = "flawless", STAR_FAST = "fast";
  static constexpr int STARS_PER_NODE = 3;
  static constexpr std::array<std::string_view, 3> TEXT_PARTS = {"name", "title", "intro"};
  // The nodes and regions that have texts
  static constexpr std::array<std::string_view, 14> NODE_TEXTS = {
      "ember_rush",  "stone_wall",   "plague_garden", "blitz_blades", "curve_out",   "disruptors", "steady_hand",
      "all_rounder", "death_rattle", "deploy_blitz",  "battle_march", "storm_surge", "bedrock",    "night_hunt"};
  static constexpr std::array<std::string_view, 5> REGION_TEXTS = {"primordials", "empire", "wild", "forge", "veil"};

  // The map
  static const std::vector<ConquestRegion>& regions();
  static std::vector<ConquestNode> nodes();                     // in path order
  static const ConquestNode* node(std::string_view challenge);  // null when there is none

  // The player's progress
  static WonMap won_from(const Json& collection);
  static bool is_unlocked(std::string_view challenge, const WonMap& won);
  static std::string_view state_of(std::string_view challenge, const WonMap& won);
  static std::string current(const WonMap& won);  // the first node that is not won, or an empty text
  static bool region_complete(std::string_view faction, const WonMap& won);

  // Stars
  struct Objective {
    std::string_view id;
    int turns = 0;  // of the fast star
  };
  static std::array<Objective, 3> objectives(const ConquestNode& node);
  static std::array<bool, 3> met(const ConquestNode& node, const NodeResult& result);
  static int stars_for(const ConquestNode& node, const NodeResult& result);
  static int total_stars(const WonMap& won);
  static int max_stars();

  // What a node shows
  static std::string text_key(const ConquestNode& node, std::string_view part);
  static std::string region_key(std::string_view faction);
  static CardRef portrait_card(const ConquestNode& node);
  static std::string personality(const ConquestNode& node);
  static std::string level(const ConquestNode& node);
  static const Json& reward();  // of a first win
  static std::vector<std::string> fixed_items(std::string_view challenge);
  static std::vector<std::string> reward_items(std::string_view challenge);  // the cards of the beaten deck

  // For authors of the data. `has_art` tells whether a card has a picture; without it pictures are not checked.
  static std::vector<std::string> validate(const std::function<bool(CardRef)>& has_art = nullptr);
};

}  // namespace qm
