// The weakest opponent: random legal plays, with some cards passed over.
#pragma once

#include "core/ai/ai_profile.h"
#include "core/battle/battle_state.h"

namespace qm {

class AINovice {
 public:
  static int play(BattleState& match, int seat, AIProfile& profile);  // programs its orders; gives the refusal count
};

}  // namespace qm
