// A player who wants a match: account, connection, deck and looks. All of it is checked here, before the lobby hears of
// the player.
#pragma once

#include <string>
#include <string_view>

#include "base/door.h"
#include "base/json.h"
#include "core/player/card_look.h"
#include "core/player/conquest_path.h"
#include "core/player/cosmetics.h"
#include "core/player/deck_records.h"
#include "net/match_session.h"
#include "server/accounts.h"

namespace qm {

struct HelloProblem {  // the answer to a hello that is not accepted
  std::string code;    // of the protocol; empty: it is accepted
  std::string text;    // a translation key or a finished text
  explicit operator bool() const { return !code.empty(); }
};

struct Contender {
  Account account;
  std::string token;      // from signing in; even expired, it is enough to return to the match
  Door::Guest guest = 0;  // its connection; 0: lost, or a computer

  std::string mode, code, board;
  std::vector<std::string> deck_names;
  Equipment equipment_names;
  WonMap won;               // campaign challenges
  MatchSession::Side side;  // deck, equipment, loadout
  WornCosmetics cosmetics;
  std::vector<std::string> unlocks;  // of cosmetics
  SharedLooks looks;
  std::string board_skin;

  // The checks of a hello, in their order. The player is identified between them.
  static HelloProblem check_version(const Json& hello);
  HelloProblem bring(const Json& hello);
};

}  // namespace qm
