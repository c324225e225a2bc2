// A match against the computer that a run has prepared down to its seed. LocalSession::prepared makes the session that
// plays it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/battle/board_layout.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"

namespace qm {

struct PreparedMatch {
  std::string board = std::string(BoardLayout::DEFAULT_ID);
  Cards deck, rival_deck;
  Loadout loadout, rival_loadout;
  std::string rival_level, rival_personality;  // of the computer, which plans with its default budget
  int64_t seed = 0;                            // of the match and of the computer; below 0: a random match
  std::optional<bool> objectives;              // in place of the player's own setting
};

}  // namespace qm
