// A strip of a card's picture at the height of its eyes, fading in from the left. It ends a glossary row whose term the
// card has.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"
#include "scene/picture.h"

namespace qm {

class CardEyes : public Control {
 public:
  static constexpr float WIDTH = 282, FADE_FROM = 0.08f, FADE_TO = 0.52f;  // the latter are shares of the width
  explicit CardEyes(CardRef card, float width = WIDTH);
  bool load();  // once it is on the screen; true: it loaded the picture now, which takes a moment
  void draw(Canvas& canvas) override;

 private:
  void _show();
  const CardRef _card;
  TextureRef _picture;
  bool _asked = false;
};

}  // namespace qm
