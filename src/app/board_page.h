// A page for developers: the board of a match with every state that a slot can show, and its effects beside each other.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

class BattleBoard;

std::unique_ptr<Control> make_board_page();
void fill_board(BattleBoard& board);  // a classic one, in the middle of a match

}  // namespace qm
