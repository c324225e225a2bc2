/*
 * Picks the layout by a chain of early returns, each relying on the cases taken above it.
 */
#include "ui/cards/card_place.h"

#include "cardkit/face_layout.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

std::string_view face_layout_at(CardPlace place, bool full_art) {
  const bool phone = TouchKit::is_phone();
  if (!full_art && phone && place == CardPlace::held) return FaceLayout::HELD;
  if (!full_art && phone && place == CardPlace::shown) return FaceLayout::SHOWN;
  if (!full_art) return FaceLayout::DETAIL;
  // Past this line only phones are left, with board, list, hand and shown; shown falls through to
  // the hand's layouts.
  if (place == CardPlace::alone || place == CardPlace::held || !phone) return FaceLayout::FULL_ART;
  if (place == CardPlace::board) return FaceLayout::ON_BOARD;
  if (place == CardPlace::list) return FaceLayout::IN_LIST;
  return TouchKit::is_upright_phone() ? FaceLayout::IN_HAND : FaceLayout::IN_WIDE_HAND;
}

}  // namespace qm
