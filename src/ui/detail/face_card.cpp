#include "ui/detail/face_card.h"

#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/player/progression_data.h"
#include "ui/cards/card_view.h"

namespace qm {

CardRef face_card(std::string_view item) {
  const std::string kind = ProgressionData::kind_of(item);
  const std::string_view id = ProgressionData::local_id(item);
  if (kind == "character") return Characters::card(id);
  if (kind == "reprisal") return Characters::playable(id);
  if (kind != "module") return CardDB::card_named(id);
  for (CardRef module : CardDB::load_equipment())
    if (module->name == id) return CardView::equipment_card(module);
  return no_card();
}

}  // namespace qm
