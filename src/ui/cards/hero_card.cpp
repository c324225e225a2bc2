/*
 * Picks the featured card out of a list of names and shows it in a cell that covers the control.
 * The constructor does all of it: the names become a deck for DeckStore, and the name that comes
 * back is looked up in the catalog.
 */
#include "ui/cards/hero_card.h"

#include "core/player/deck_store.h"
#include "ui/cards/card_cell.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

HeroCard::HeroCard(const std::vector<std::string>& names, const Cards& catalog) {
  name = "HeroCard";
  pointer = Pointer::ignore;
  expand(true, true);
  DeckData deck;
  deck.decks.push_back({.cards = names});
  const std::string best = DeckStore::featured_of(deck, "", catalog);
  const auto card = std::find_if(catalog.begin(), catalog.end(), [&](CardRef one) { return one->name == best; });
  // Without a featured card, or with a name the catalog lacks, the control stays empty and `view`
  // stays null.
  if (best.empty() || card == catalog.end()) return;
  CardCell& cell = add<CardCell>(0.0f);
  cell.cover();
  view = &cell.card();
  view->setup(*card, {.hand_index = 0,
                      .place = CardPlace::list,
                      .art_only = TouchKit::is_phone(),  // its rules would be too small to read
                      .picture = true,
                      .defer_faces = Fx::tweens_on(),
                      .face_sway = CardFaceLab::SWAY_CALM});
  cell.set_pointer_below(Pointer::ignore);
}

}  // namespace qm
