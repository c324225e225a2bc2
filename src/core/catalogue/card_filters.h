// What a player picks to narrow the cards of the collection and of the deck editor: stats, family, rarity, ownership,
// mastery, keywords and mechanics. The screens hold one, change its fields and ask it about every card.
#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/catalogue/card_def.h"

namespace qm {

// What the player's account knows about an item ("card:Pyromancer"). The filter drawer sets these functions; until then
// everything is common, owned and without mastery.
struct ItemFacts {
  std::function<std::string(const std::string&)> rarity = [](const std::string&) { return "common"; };
  std::function<bool(const std::string&)> owned = [](const std::string&) { return true; };
  std::function<int(const std::string&)> mastery = [](const std::string&) { return 0; };
};

class CardFilters {
 public:
  static constexpr int STAT_MAX = 6;  // the top bucket: 6 or more
  enum class Ownership { all, owned, locked };
  using Ids = std::set<std::string>;

  // The choices; the screens change them directly
  int attack = -1, health = -1;  // a bucket from 0 to STAT_MAX; -1: any
  Ids families, rarities;        // a card has one of these; empty: any
  Ids keywords, mechanics;       // a card has all of these
  Ownership ownership = Ownership::all;
  int mastery_min = 0;

  void clear() { *this = {}; }
  int active_count() const;
  bool matches(CardRef card, const std::string& item_id = "") const;

  // What there is to choose from
  static std::vector<std::string> all_mechanics();
  static Ids mechanics_of(CardRef card);
  static Ids keywords_of(CardRef card);

  static ItemFacts facts;
};

}  // namespace qm
