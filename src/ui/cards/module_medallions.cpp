/*
 * Lays up to two medallions over a card face, at places that CardFaceLab gives in its own units
 * and that are scaled here to the present size. A null module leaves its place empty, and with
 * both null the whole control hides.
 */
#include "ui/cards/module_medallions.h"

#include "ui/cards/card_face_lab.h"
#include "ui/cards/module_badge.h"

namespace qm {

ModuleMedallions::ModuleMedallions() {
  pointer = Pointer::ignore;
  cover();
  hide();
}

void ModuleMedallions::show_modules(CardRef permanent_, ModuleState permanent_state_, CardRef tactical_,
                                    ModuleState tactical_state_) {
  permanent = permanent_;
  permanent_state = permanent_state_;
  tactical = tactical_;
  tactical_state = tactical_state_;
  set_visible(permanent || tactical);
  redraw();
}

Vec2 ModuleMedallions::center_of(bool is_permanent) const {
  return CardFaceLab::module_center(is_permanent) * size() / CardFaceLab::UNITS;
}

void ModuleMedallions::draw(Canvas& canvas) {
  // Scaled by the horizontal size alone, so a medallion keeps its proportions even if the face is
  // stretched.
  const float width = CardFaceLab::MODULE_WIDTH * size().x / CardFaceLab::UNITS.x;
  if (permanent) ModuleBadge::draw(canvas, permanent, true, center_of(true), width, permanent_state);
  if (tactical) ModuleBadge::draw(canvas, tactical, false, center_of(false), width, tactical_state);
}

}  // namespace qm
