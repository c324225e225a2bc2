// The country that a card comes from: the background of its art, without the figure. It lies behind a large card and
// fades out toward the rest of the screen.
#pragma once

#include "ui/cards/card_land.h"

namespace qm {

class Country : public Control {
 public:
  Country() { pointer = Pointer::ignore; }
  void show_card(CardRef card) {
    _land.show_card(card, *this, [this] { arrive(); });
  }
  void set_inked(bool on);      // for a card that the player doesn't own
  void arrive();                // animates: zooms and brightens
  Vec2 shift;                   // moves the picture by a few pixels, for depth
  Vec2 middle{0.5f, 0.5f};      // where the picture's middle lies, as a share of the control's size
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
