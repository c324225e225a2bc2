#include "ui/cards/hero_card.h"

#include "core/player/deck_store.h"
#include "ui/toolkit/fx.h"

namespace qm {

HeroCard::HeroCard(const std::vector<std::string>& names, const Cards& catalog) {
  name = "HeroCard";
  pointer = Pointer::ignore;
  expand(true, true);
  DeckData deck;
  deck.decks.push_back({.cards = names});
  const std::string best = DeckStore::featured_of(deck, "", catalog);
  const auto card = std::find_if(catalog.begin(), catalog.end(), [&](CardRef one) { return one->name == best; });
  if (best.empty() || card == catalog.end()) return;
  view = &add<CardView>();
  view->defer_faces = Fx::tweens_on();
  view->face_sway = CardFaceLab::SWAY_CALM;
  view->picture = true;
  view->setup(*card, {0, true, false, true});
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
