// The country that a card comes from: the background of its own art, without the figure. It lies behind a large card
// and ends softly where the screen goes on.
#pragma once

#include "ui/cards/card_land.h"

namespace qm {

class Country : public Control {
 public:
  Country() { pointer = Pointer::ignore; }
  void show_card(CardRef card) {
    _land.show_card(card, *this, [this] { arrive(); });
  }
  void set_inked(bool on);      // of a card that the player does not own
  void arrive();                // it comes nearer and out of the dark
  Vec2 shift;                   // of its picture, in pixels: a few, as if it lay far behind
  Vec2 middle{0.5f, 0.5f};      // where its picture's middle lies, as a share of its size
  Edge fades_to = Edge::right;  // right or bottom
  void draw(Canvas& canvas) override;

 private:
  struct Point {
    float alpha, light;
  };
  Point _at(Vec2 place) const;

  CardLand _land;
  float _zoom = 1;
};

}  // namespace qm
