// Shows cards that the player does not own as ink only: the same card in two inks, without its colors.
#pragma once

#include "ui/cards/card_view.h"

namespace qm {

enum class InkedPart { all, all_but_frame };  // the frame keeps its finish: for a look that the player can get
enum class InkedSize { list, large };

// After `setup`. `share`: how far down the inks reach; with 0 all colors are back.
void ink_card(CardView& card, InkedPart part = InkedPart::all, InkedSize size = InkedSize::list, float share = 1);
void ink_face(const CardFaceLab& face, InkedPart part, InkedSize size, float share = 1);  // one face, with shaders
void tint_inks(CardView& card, Color tint);  // after `ink_card`: colors the inks for another time of day

}  // namespace qm
