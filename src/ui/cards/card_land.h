// The land that a card comes from: the background of its art, without the figure. Whoever draws it keeps one of these,
// which looks again once a picture is there that is still on its way.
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
  Color tint() const;                                     // what it is drawn with; a plain one when there is no picture

 private:
  void _load(Control& drawn_by);
  CardRef _card = nullptr;
  TextureRef _picture;
};

}  // namespace qm
