// The computer seat of a match with alternating turns. It plays its whole turn at once: cards one at a time, then an
// attack with every unit that can, then the end of the turn. It has no levels and draws no random numbers.
#pragma once

#include "core/battle/battle_state.h"

namespace qm {

class AITurn {
 public:
  static constexpr int MAX_PLAYS = 30;  // cards tried in a turn
  static constexpr int MAX_ATTACKS_PER_UNIT = 4;

  static void take_turn(BattleState& match, int seat);  // does nothing when it is not the seat's turn
};

}  // namespace qm
