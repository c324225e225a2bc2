// A match that two computers have played up to the planning of a turn, the same one each time. Pictures of the game,
// tests and benchmarks begin with it.
#pragma once

#include "net/local_session.h"

namespace qm {

struct PlayedMatch {
  std::string board = std::string(BoardLayout::DEFAULT_ID);
  int64_t seed = 388;
  int turn = 8;             // the turn being planned; the match may be over before
  bool with_orders = true;  // some of the player's orders are programmed, and can still be changed

  std::shared_ptr<LocalSession> play(Events* told = nullptr) const;  // `told` gets every event
};

}  // namespace qm
