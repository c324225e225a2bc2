// The land that a card comes from, as the background of the card's stand: dark at the top, down to the rail at the
// foot. Slanting lines separate neighbours. The chosen one is lit by the lamp.
#pragma once

#include "ui/cards/card_land.h"

namespace qm {

class Land : public Control {
 public:
  explicit Land(CardRef card);
  void set_lit(bool on);
  bool open_left = true, open_right = true;  // no neighbour on that side
  void draw(Canvas& canvas) override;

 private:
  void _draw_rays(Canvas& canvas) const;
  CardLand _land;
  float _light = 0;
  bool _lit = false;
};

}  // namespace qm
