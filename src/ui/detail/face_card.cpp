/*
 * Maps a collection item to a card: the prefix of its id picks the catalogue, and the local id is
 * the name that is looked up there.
 */
#include "ui/detail/face_card.h"

#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/player/progression_data.h"
#include "ui/cards/card_view.h"

namespace qm {

CardRef face_card(std::string_view item) {
  const std::string_view id = ProgressionData::local_id(item);
  if (starts_with(item, "character:")) return Characters::card(id);
  if (starts_with(item, "reprisal:")) return Characters::playable(id);
  if (!starts_with(item, "module:")) return CardDB::card_named(id);  // includes modules that are played from the hand
  // Names are compared on the catalogue entry, but CardView's card for it is returned.
  for (CardRef module : CardDB::load_equipment())
    if (module->name == id) return CardView::equipment_card(module);
  return no_card();
}

}  // namespace qm
