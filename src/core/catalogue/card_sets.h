// Expansion sets: which of them are released in this run, and what they bring to the game.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "core/catalogue/card_def.h"

namespace qm {

class CardSets {
 public:
  static constexpr std::string_view PATH = "data/sets.json";
  static constexpr std::string_view CORE = "core";
  static constexpr const char* ENVIRONMENT = "TESSARK_SETS";  // "all", or ids joined by commas
  static constexpr const char* LOCATIONS_ENVIRONMENT = "TESSARK_LOCATIONS";
  // Released sets fixed by a host; wins over the environment and the file.
  static std::optional<std::vector<std::string>> override_;

  // Sets
  static const Json& all();
  static const std::vector<std::string>& released_ids();
  static bool is_released(std::string_view id);
  static bool card_released(CardRef card);
  static std::vector<CardRef> pool(const std::vector<CardRef>& catalog);  // what released sets hold, in the same order

  // What they bring
  static std::vector<std::string> brought(std::string_view key);
  static std::vector<std::string> brought(std::string_view key, const std::vector<std::string>& ids);
  static bool has_mechanic(std::string_view mechanic);
  static ColorSet colors();  // essence colors; all four when the sets name none
  static std::vector<Faction> factions();
  static bool shows(std::string_view id);  // whether released sets have what a filter or glossary entry is about
};

}  // namespace qm
