// Part of a card's picture, fading in from the left, as the background of a choice's text. Two cards share the space.
#pragma once

#include <vector>

#include "core/catalogue/card_db.h"
#include "scene/control.h"
#include "scene/picture.h"

namespace qm {

class CardScene : public Control {
 public:
  struct Look {
    float begins = 0.04f, full = 0.6f;  // shares of the width where the fade starts and ends
    float ends = 1;                     // share of the height where the picture starts to fade out; 1: never
    float middle = 0.3f;                // the point of the picture's height that is centered
    float night = 0.3f;                 // opacity of the ink over the picture
    float corner = 6;                   // size of the cut right corners
  };
  CardScene();
  void set_look(const Look& look) { _look = look, redraw(); }
  void show_cards(const Cards& cards);
  void change_to(const Cards& cards, double seconds);  // one picture fades into the other
  void light_up(bool on);                              // zooms in and removes the ink
  void draw(Canvas& canvas) override;

 private:
  struct Picture {
    CardRef card;
    TextureRef texture;
  };
  void _load(CardRef card);
  void _draw_picture(Canvas& canvas, const TextureRef& texture, const Rect& place, float alpha) const;
  float _strength(Vec2 at) const;

  Look _look;
  std::vector<Picture> _pictures, _before;
  bool _asked = true;  // the pictures have been requested, which happens when they are first seen
  float _shown = 1;    // opacity of the pictures over the previous ones
  float _light = 0;
};

}  // namespace qm
