// The land that a card comes from, behind a place where that card stands: it comes out of the dark above and ends on
// the rail below. Neighbours are parted by slanting lines. The lamp shines on the one that is chosen.
#pragma once

#include "ui/cards/card_land.h"

namespace qm {

class Land : public Control {
 public:
  explicit Land(CardRef card);
  void set_lit(bool on);
  bool open_left = true, open_right = true;  // no neighbour there
  void draw(Canvas& canvas) override;

 private:
  void _draw_rays(Canvas& canvas) const;
  CardLand _land;
  float _light = 0;
  bool _lit = false;
};

}  // namespace qm
