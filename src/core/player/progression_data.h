// The progression rules that the game shares with its server: every item that can be collected, and the configuration
// of prices, rewards, levels, campaign and tutorial. Both files are read on first use and kept.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/catalogue/card_def.h"
#include "core/catalogue/characters.h"
#include "core/player/deck_records.h"

namespace qm {

struct CollectionItem {
  std::string id;  // "card:", "module:", "character:" or "reprisal:" and the local id
  std::string kind, rarity = "common", faction, family, set = "core";
  bool free = false;  // usable without owning it
};

struct RewardSource {  // where an item that cannot be bought comes from
  enum Kind { none, campaign, level } kind = none;
  std::string challenge;
  int account_level = 0;
};

struct CampaignOpponent {
  std::vector<std::string> names;
  std::optional<Loadout> loadout;  // none: the server chooses
  std::string level;
};

class ProgressionData {
 public:
  static constexpr std::string_view CATALOG_PATH = "data/progression/catalog.json";
  static constexpr std::string_view CONFIG_PATH = "data/progression/config.json";

  static const Json& config();  // see get_record and its like for members that may be missing
  static const Json& config(std::string_view section);

  // Items
  static const std::vector<CollectionItem>& items();
  static std::vector<std::string> published_items();       // ids of those whose set is released
  static const CollectionItem* item(std::string_view id);  // null when there is none
  static bool has_item(std::string_view id) { return item(id) != nullptr; }
  static std::string rarity_of(std::string_view id);
  static std::string faction_of(std::string_view id);
  static std::string family_of(std::string_view id);
  static std::string kind_of(std::string_view id);
  static int deck_limit(std::string_view id);  // copies of it that a deck may use
  static bool is_free(std::string_view id);

  // Item ids
  static std::string card_item(std::string_view name) { return "card:" + std::string(name); }
  static std::string module_item(std::string_view name) { return "module:" + std::string(name); }
  static std::string character_item(std::string_view id) { return "character:" + std::string(id); }
  static std::string reprisal_item(std::string_view id) { return "reprisal:" + std::string(id); }
  static std::string item_of(CardRef card);
  static std::string_view local_id(std::string_view item);

  // Rewards
  static std::vector<std::string> fixed_items(std::string_view challenge);
  static RewardSource reward_source(std::string_view item);
  static bool reward_only(std::string_view item) { return reward_source(item).kind != RewardSource::none; }

  // Decks and opponents
  static std::map<std::string, int> deck_items(const std::vector<std::string>& cards, const Equipment& equipment,
                                               const Loadout& loadout);
  static std::vector<std::string> challenges();
  static const Json& tutorial() { return config("tutorial"); }
  static std::vector<std::string> tutorial_deck_names();
  static int64_t tutorial_seed();
  static Json tutorial_seat(Json seat);  // a seat's record with the tutorial's deck in place of its own
  // The computer's side of a match: `challenge` counts in the mode "pve" only.
  static std::optional<CampaignOpponent> opponent(std::string_view mode, std::string_view challenge);
};

}  // namespace qm
