// A card reduced to its picture in its frame, for phones, where print would be too small to read. A press sends the
// button's signal; without a listener, the touch goes to what is behind.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class CardPicture : public Button {
 public:
  CardPicture(CardRef card, float scale, std::function<void()> pressed = nullptr);  // `scale`: of CardView::SIZE
  void set_card_scale(float scale);
  void draw(Canvas& canvas) override;

 private:
  void _load();
  const CardRef _card;
  TextureRef _texture;
};

}  // namespace qm
