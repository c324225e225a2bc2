// What the match server and the game agree on about a player's belongings.
#pragma once

#include <string>
#include <vector>

#include "base/json.h"
#include "core/catalogue/characters.h"
#include "core/player/deck_records.h"

namespace qm {

class ProgressionLink {
 public:
  // The first thing of which the player owns too few copies for a deck, as a translated refusal; empty: none.
  // `belongings`: {"items": {item id: copies}}.
  static std::string ownership_problem(const Json& belongings, const std::vector<std::string>& cards,
                                       const Equipment& equipment, const Loadout& loadout);
};

}  // namespace qm
