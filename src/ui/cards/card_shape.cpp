/*
 * Keeps the frame styles read from skins, and a copy of one for each side of the match. set_deck
 * takes a side's style from the first card of its deck, and style falls back to the kit's default.
 * All of it lives in one static record.
 */
#include "ui/cards/card_shape.h"

#include <map>

#include "base/files.h"
#include "base/platform.h"
#include "cardkit/card_kit.h"
#include "ui/cards/card_skins.h"

namespace qm {

namespace {

struct KnownShapes {
  std::array<Json, CardShape::SIDES> sides;  // null or empty: none
  std::map<std::string, Json, std::less<>> by_skin;
};
KnownShapes& known_shapes() {
  static KnownShapes one;
  // The initializer runs once, so the hook is registered a single time.
  static const bool registered = (on_reset([] { CardShape::reset(true); }), true);
  (void)registered;
  return one;
}

bool is_side(int side) { return side >= 0 && side < CardShape::SIDES; }

Json read_style(const std::string& folder) {
  const Json manifest = CardKit::read_manifest(folder);
  const Json* own = find(manifest, "frame_style");
  if (!own || !own->is_object()) return Json::object();
  Json style = *own;
  const Json& detail = get_record(get_record(manifest, "layout_styles"), CardSkins::LAYOUT_DETAIL);
  // Members of the detail layout replace those of the same name and leave the rest: {a: 1, b: 2}
  // with {b: 3} gives {a: 1, b: 3}.
  for (const auto& member : get_record(detail, "frame_style").items()) style[member.key()] = member.value();
  return style;
}

}  // namespace

const Json& CardShape::style_of_card(CardRef card, const std::optional<Look>& look) {
  const std::string id = CardSkins::card_id(card), variant = CardSkins::variant_for(card, look);
  const std::string key = id + "/" + variant;
  const auto known = known_shapes().by_skin.find(key);
  if (known != known_shapes().by_skin.end()) return known->second;
  // A skin without a style is kept as an empty object, so its manifest is not read again. The
  // returned reference survives later insertions, but not reset(true).
  return known_shapes().by_skin.emplace(key, read_style(CardSkins::skin_dir(id, variant))).first->second;
}

const Json& CardShape::style(int side) {
  if (is_side(side) && !known_shapes().sides[side].empty()) return known_shapes().sides[side];
  return CardKit::default_frame_style();
}

void CardShape::reset(bool all) {
  known_shapes().sides = {};
  if (all) known_shapes().by_skin.clear();
}
void CardShape::set_deck(int side, const Cards& deck) {
  if (is_side(side)) known_shapes().sides[side] = deck.empty() ? Json() : style_of_card(deck.front());
}
void CardShape::copy_side(int side, int other) {
  if (is_side(side) && is_side(other)) known_shapes().sides[side] = known_shapes().sides[other];
}

}  // namespace qm
