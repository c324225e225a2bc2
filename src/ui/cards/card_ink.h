// What the player does not own is only ink: the same card in two inks, without its colours.
#pragma once

#include "ui/cards/card_view.h"

namespace qm {

enum class InkedPart { all, all_but_frame };  // the frame keeps its finish: a look that can be had
enum class InkedSize { list, large };

// After `setup`. `share`: how far down the inks reach; with 0 all colours are back.
void ink_card(CardView& card, InkedPart part = InkedPart::all, InkedSize size = InkedSize::list, float share = 1);
void ink_face(const CardFaceLab& face, InkedPart part, InkedSize size, float share = 1);  // one face, with shaders
void tint_inks(CardView& card, Color tint);  // after it: inks of another hour

}  // namespace qm
