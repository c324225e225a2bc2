// A part of a card's picture, beginning softly on the left: what stands behind the words of a choice. Two cards share
// the room.
#pragma once

#include <vector>

#include "core/catalogue/card_db.h"
#include "scene/control.h"
#include "scene/picture.h"

namespace qm {

class CardScene : public Control {
 public:
  struct Look {
    float begins = 0.04f, full = 0.6f;  // shares of the width: there is nothing yet, all is there
    float ends = 1;                     // share of the height from which on it fades away; 1: it does not
    float middle = 0.3f;                // what of the card's height stands in the middle
    float night = 0.3f;                 // of the ink over it
    float corner = 6;                   // cut away at its right corners
  };
  CardScene();
  void set_look(const Look& look) { _look = look, redraw(); }
  void show_cards(const Cards& cards);
  void change_to(const Cards& cards, double seconds);  // one picture fades into the other
  void light_up(bool on);                              // nearer, and without its night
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
  bool _asked = true;  // for the pictures, which happens when they are first seen
  float _shown = 1;    // of the pictures, over those before
  float _light = 0;
};

}  // namespace qm
