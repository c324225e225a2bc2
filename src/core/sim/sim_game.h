// Plays whole matches between two computer opponents without a screen and gives one result record for each: the tool
// with which the cards are balanced. A driver turns deck specifications into decks, then plays match after match.
//
//   SimMatch match;
//   match.decks[0] = SimGame::resolve_deck("ember_rush", "veteran", 1, 0);
//   match.decks[1] = SimGame::resolve_deck("random", "veteran", 1, 1);
//   Json record = SimGame::play(match);
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/battle/battle_state.h"
#include "core/battle/event.h"
#include "core/catalogue/card_db.h"

namespace qm {

struct SimDeck {
  std::string id;
  std::vector<std::string> names;  // ascending
  Loadout loadout;                 // may be empty
  std::string error;               // why these settings give no deck
};

// Arrays of two are by side: a, then b. `seat_a` is the seat of side a.
struct SimMatch {
  int64_t seed = 0;
  int seat_a = 0;
  int turn_limit = 120;
  int budget_ms = 0;  // of each opponent a turn; 0: only its samples end a search, so the seed alone decides the match
  bool events = false;  // adds fingerprints of the match's course and end
  bool fast = false;    // half the samples
  std::array<SimDeck, 2> decks;
  std::array<std::string, 2> levels = {"veteran", "veteran"}, personalities = {"balanced", "balanced"};
  bool evolve = false;  // the opponents evolve their units
  std::string board = "classic";
  bool objectives = false;
  std::array<std::map<std::string, std::string>, 2> equipment;  // unit name -> module name
  bool mulligan_pass = false;
  bool trace = false;  // adds a row for each turn
};

class SimGame {
 public:
  static constexpr int TURN_LIMIT = 120;
  static constexpr int NO_CLOCK_MS = 3600000;
  static constexpr int RECORD_VERSION = 1;
  static constexpr std::array CARD_FIELDS = {"copies",   "drawn",    "played",   "played_turns",
                                             "deck_end", "hand_end", "grave_end"};

  static const Cards& catalog() { return CardDB::load_cards(); }
  static Json versions();  // of the build, the balance and the card file

  // "random", "random:7", "catalog", "essence:bi", the id of an opponent deck, or the path of a deck file.
  static SimDeck resolve_deck(std::string_view spec, std::string_view level, int64_t seed, int side);
  static std::map<std::string, int> counts_of(const std::vector<std::string>& names);

  static void fast(bool on);  // the setting stays until the next call
  static Json play(const SimMatch& match);

  // Fingerprints
  static Json event_rows(const Events& events);
  static uint32_t events_digest(const Json& rows);
  static uint32_t state_digest(const BattleState& match);
};

}  // namespace qm
