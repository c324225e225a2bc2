/*
 * Loads the background part of a card's art and, where there is none yet, waits for it and loads
 * again, with a redraw each time. Until then tint gives the faction's enamel color.
 */
#include "ui/cards/card_land.h"

#include "cardkit/livery.h"
#include "ui/cards/art_variant.h"

namespace qm {

void CardLand::show_card(CardRef card, Control& drawn_by, std::function<void()> arrived) {
  _card = card;
  _load(drawn_by);
  if (_picture) return;
  ArtVariant::when_part_ready(card, ArtVariant::PART_BACKGROUND, drawn_by,
                              [this, card, &drawn_by, arrived = std::move(arrived)](const std::string&) {
                                // Another card may have been shown in the meantime; a late arrival
                                // must not reload or call back for it.
                                if (card != _card) return;
                                _load(drawn_by);
                                if (arrived) arrived();
                              });
}

void CardLand::_load(Control& drawn_by) {
  _picture = ArtVariant::load_texture(ArtVariant::part_path(_card, ArtVariant::PART_BACKGROUND));
  drawn_by.redraw();
}

Color CardLand::tint() const {
  return _picture ? Color(1, 1, 1) : Livery::of(text_of(_card ? _card->faction : Faction::neutral)).enamel;
}

}  // namespace qm
