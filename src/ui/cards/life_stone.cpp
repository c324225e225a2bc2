/*
 * Draws a health stone with its number in the middle, both scaled by the control's current width.
 */
#include "ui/cards/life_stone.h"

#include "cardkit/stones.h"

namespace qm {

LifeStone::LifeStone(int health, float width) : _health(health) {
  name = "LifeStone";
  pointer = Pointer::ignore;
  set_minimum({width, width});
}

void LifeStone::draw(Canvas& canvas) {
  Facets facets(canvas);
  Stones::draw(facets, StoneCut::health, size() / 2, size().x);
  Stones::number(facets, std::to_string(_health), size() / 2, size().x);
}

}  // namespace qm
