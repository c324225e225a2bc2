// Decides what a card's face shows, depending on where the card is. On a phone, a card on the board shows its picture
// and its numbers; in the hand and in lists also its name; a held or opened card shows everything.
#pragma once

#include <string_view>

namespace qm {

enum class CardPlace { alone, board, hand, list, held, shown };  // shown: for a moment, while a turn plays

// The layout of its face (cardkit/face_layout.h). `full_art`: the face that is mostly picture.
std::string_view face_layout_at(CardPlace place, bool full_art);

}  // namespace qm
