// A classic board in the middle of a match, for several pages.
#pragma once

namespace qm {

class BattleBoard;
void fill_board(BattleBoard& board);

}  // namespace qm
