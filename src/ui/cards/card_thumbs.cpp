/*
 * Decides whether lists use ready-made pictures, and computes the key and pixel size under which
 * such a picture is made and found.
 */
#include "ui/cards/card_thumbs.h"

#include "base/digest.h"
#include "base/platform.h"
#include "cardkit/card_geometry.h"
#include "core/i18n.h"
#include "ui/cards/art_store.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_skins.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

bool CardThumbs::forced = false;

bool CardThumbs::wanted() {
  // `forced` replaces only the test of the device; an enabled art store is needed in any case.
  if (!forced && !TouchKit::is_touch() && !has_feature("web")) return false;
  const ArtStore* store = ArtStore::shared();
  return store && store->enabled();
}

std::string CardThumbs::key(CardRef card, const std::optional<Look>& look) {
  const Json* rarity = card->raw ? find(*card->raw, "rarity") : nullptr;
  // The digest covers the order as well as the values. Changing either gives new keys, and
  // pictures listed under the old ones are no longer found.
  const Json shown = {card->name,
                      I18n::card_name(card->name),
                      CardSkins::variant_for(card, look),
                      rarity && rarity->is_string() ? *rarity : Json(""),
                      ArtVariant::current(),
                      CardSkins::content_for({.card = card, .look = look})};
  return std::string(PREFIX) + md5(write_json(shown));
}

Vec2 CardThumbs::picture_size() {
  const Vec2 size = CardGeometry::CARD_SIZE * CardGeometry::WITH_MARGINS * SCALE;
  return {std::round(size.x), std::round(size.y)};
}

}  // namespace qm
