// A board with every state that a slot can show, for pages that show it in another way.
#pragma once

namespace qm {

class BattleBoard;

void fill_board(BattleBoard& board);  // a classic one, in the middle of a match

}  // namespace qm
