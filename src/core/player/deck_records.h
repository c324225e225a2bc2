// Ready-made decks from data files: those that computer opponents play, and those that show off the game's mechanics.
// Opponents, preset decks, the expedition, the daily challenge and the conquest path all name them by id.
#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/catalogue/characters.h"

namespace qm {

using Equipment = std::map<std::string, std::string, std::less<>>;  // unit name -> the module its units wear

struct DeckRecord {
  std::string id, personality, name_key;
  std::vector<std::pair<std::string, int>> cards;  // names and copies, in file order
  std::vector<std::string> names;                  // one entry for each copy
  Equipment equipment;
  Loadout loadout;  // as written: without a character the deck leaves the choice to the game

  Loadout match_loadout() const { return loadout.character.empty() ? Characters::default_loadout() : loadout; }
};

// The levels of computer opponents, weakest first.
inline constexpr std::array<std::string_view, 5> COMPUTER_LEVELS = {"novice", "apprentice", "veteran", "expert",
                                                                    "master"};

inline constexpr std::string_view COMPUTER_DECKS_PATH = "data/ai_decks.json";
inline constexpr std::string_view TEST_DECKS_PATH = "data/test_decks.json";
const std::vector<DeckRecord>& computer_decks();  // both in file order, read once
const std::vector<DeckRecord>& test_decks();
const DeckRecord& computer_deck(std::string_view id);  // an empty record when there is none

}  // namespace qm
