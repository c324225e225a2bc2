/*
 * Inks a card by setting parameters on the canvas material of each face, or greys the whole card
 * with a tint where that way is not open. ink_card chooses between the two and passes each face on
 * to ink_face, and tint_inks sets one more parameter on the materials this leaves in place.
 */
#include "ui/cards/card_ink.h"

#include "cardkit/kit_card_view.h"
#include "ui/toolkit/fx.h"

namespace qm {

void ink_card(CardView& card, InkedPart part, InkedSize size, float share) {
  constexpr Color DIM{0.4f, 0.4f, 0.46f};  // without shaders, and on thumbnails
  const bool by_tint = !Fx::shaders_on() || card.faces().empty();
  card.tint = by_tint && share > 0 ? DIM : Color(1, 1, 1);
  if (by_tint) return;
  card.at_end_of_step([&card, share] {  // the card's keyword effects exist by then
    if (KeywordLayer* effects = card.keyword_layer()) effects->set_visible(share <= 0);
  });
  for (const CardFaceLab* face : card.faces()) ink_face(*face, part, size, share);
}

void ink_face(const CardFaceLab& face, InkedPart part, InkedSize size, float share) {
  if (!face.view()) return;
  MaterialRef material = face.view()->canvas_material();
  // Values set on the shared material would show on other cards too. A later call finds the copy
  // in place and changes it directly.
  if (material == CardFaceLab::premultiplied()) material = material->copy();  // all cards share that one
  material->set("inked", share);
  material->set("frame_inked", part == InkedPart::all ? 1.0f : 0.0f);
  material->set("ink_light", size == InkedSize::large ? 1.0f : 0.0f);
  face.view()->set_canvas_material(material);
}

void tint_inks(CardView& card, Color tint) {
  for (const CardFaceLab* face : card.faces())
    if (face->view()) face->view()->canvas_material()->set("ink_tint", tint);
}

}  // namespace qm
