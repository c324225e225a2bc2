// Where a card lies decides what its face shows: this is the one place that knows. On a phone a card on the board is
// its picture and its numbers; in the hand and in lists its name stands there too; what is held or opened shows
// everything.
#pragma once

#include <string_view>

namespace qm {

enum class CardPlace { alone, board, hand, list, held, shown };  // shown: for a moment, while a turn plays

// The layout of its face (cardkit/face_layout.h). `full_art`: the face of which most is picture.
std::string_view face_layout_at(CardPlace place, bool full_art);

}  // namespace qm
