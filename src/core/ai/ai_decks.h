// Chooses the deck of a computer opponent: a ready-made one from the data file, or a random one.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/random.h"
#include "core/catalogue/card_db.h"
#include "core/player/deck_records.h"
#include "core/player/match_config.h"

namespace qm {

class AIDecks {
 public:
  static constexpr std::string_view RANDOM_ID = "random", RANDOM_NAME_KEY = "ai_deck.random";
  static constexpr double NOVICE_RANDOM_SHARE = 0.6;  // how often a novice brings a random deck

  struct Pick {
    std::string id, name_key;
    std::vector<std::string> names;
    Loadout loadout;
  };

  static const std::vector<DeckRecord>& all() { return computer_decks(); }
  static std::vector<const DeckRecord*> for_personality(std::string_view personality);
  static std::string resolve_personality(std::string_view choice, int64_t seed);  // "random" is never "balanced"
  static std::vector<std::string> random_names(const Cards& catalog, Rng& rng);
  static Pick pick(std::string_view level, std::string_view personality, int64_t seed, const Cards& catalog = {});

  // The opponent of a free match.
  static ComputerOpponent opponent(const std::string& level, const std::string& personality, int64_t seed);
};

}  // namespace qm
