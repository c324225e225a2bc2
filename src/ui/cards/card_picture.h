// A card that is only its picture in its frame: what phones show where print would be too small to read. A press sends
// the button's signal; where nobody hears it the finger goes through.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class CardPicture : public Button {
 public:
  CardPicture(CardRef card, float scale, std::function<void()> pressed = nullptr);  // of CardView::SIZE
  void set_card_scale(float scale);
  void draw(Canvas& canvas) override;

 private:
  void _load();
  const CardRef _card;
  TextureRef _texture;
};

}  // namespace qm
