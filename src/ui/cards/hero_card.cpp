#include "ui/cards/hero_card.h"

#include "ui/toolkit/fx.h"

namespace qm {

HeroCard::HeroCard(const std::vector<std::string>& names, const Cards& catalog) {
  name = "HeroCard";
  pointer = Pointer::ignore;
  expand(true, true);
  CardRef best = no_card();
  for (CardRef card : catalog)
    if (contains(names, card->name) && (best->empty() || card->cost > best->cost)) best = card;
  if (best->empty()) return;
  view = &add<CardView>();
  view->defer_faces = Fx::tweens_on();
  view->face_sway = CardFaceLab::SWAY_CALM;
  view->picture = true;
  view->setup(best, {0, true, false, true});
  view->draggable = false;
  view->set_pointer_below(Pointer::ignore);
}

void HeroCard::resized() {
  if (!view) return;
  const float factor = std::min(size().x / CardView::SIZE.x, size().y / CardView::SIZE.y);
  view->set_pivot({});
  view->set_scale({factor, factor});
  view->set_position((size() - CardView::SIZE * factor) / 2);
}

}  // namespace qm
