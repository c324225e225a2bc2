// Names and colors of what a player collects: cards, modules, characters and reprisals, each known by its item id
// ("card:Pyromancer"). The collection, the shop and the rewards all take them from here.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>

#include "base/color.h"
#include "core/player/progression_data.h"

namespace qm {

class ItemTexts {
 public:
  using Keyed = std::pair<std::string_view, std::string_view>;  // a word of the data and its translation key

  // Rarities, lowest first
  static constexpr std::array<Keyed, 4> RARITY_KEYS = {{{"common", "collection.rarity_common"},
                                                        {"rare", "collection.rarity_rare"},
                                                        {"epic", "collection.rarity_epic"},
                                                        {"legendary", "collection.rarity_legendary"}}};
  static constexpr std::array<Color, 4> RARITY_COLORS = {
      {{0.78f, 0.8f, 0.86f}, {0.4f, 0.7f, 1}, {0.78f, 0.5f, 1}, {1, 0.72f, 0.3f}}};
  static int rarity_rank(std::string_view rarity);  // index into both tables; unknown ones count as common
  static std::string rarity_text(std::string_view rarity);
  static Color rarity_color(std::string_view rarity) { return RARITY_COLORS[rarity_rank(rarity)]; }

  // Kinds, in the order in which they are listed
  static constexpr std::array<Keyed, 6> KIND_KEYS = {{{"all", "collection.kind_all"},
                                                      {"unit", "collection.kind_unit"},
                                                      {"spell", "collection.kind_spell"},
                                                      {"module", "collection.kind_module"},
                                                      {"character", "collection.kind_character"},
                                                      {"reprisal", "collection.kind_reprisal"}}};
  static std::string kind_text(std::string_view kind);

  // One item
  static std::string display_name(std::string_view item);
  static std::string classification(std::string_view item);  // "Empire · Sentinel"
  static std::string source_text(const RewardSource& source);

  // The text for a refused request: `code` is the server's, `fallback` the server's own text.
  static std::string message_for(std::string_view code, const std::string& fallback = "");
};

}  // namespace qm
