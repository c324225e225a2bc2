// The background of a card's art, without the figure: the land that the card comes from. A control that draws it keeps
// one of these, which updates itself when a missing picture arrives.
#pragma once

#include <functional>

#include "core/catalogue/card_def.h"
#include "scene/control.h"
#include "scene/picture.h"

namespace qm {

class CardLand {
 public:
  void show_card(CardRef card, Control& drawn_by, std::function<void()> arrived = nullptr);
  const TextureRef& picture() const { return _picture; }  // null while there is none
  Color tint() const;  // to draw the picture with; without a picture, the plain color to show

 private:
  void _load(Control& drawn_by);
  CardRef _card = nullptr;
  TextureRef _picture;
};

}  // namespace qm
