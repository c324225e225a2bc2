/*
 * Turns keyword looks into effects with loaded pictures and fits the layer that draws them to a
 * card. of_card() collects the effects of one card, while fit() sets the outline and the areas the
 * layer has to respect. The areas depend on the layer's size and on whether the face is loaded, so
 * fit() has to run again when either changes.
 */
#include "ui/cards/keyword_layers.h"

#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_shape.h"
#include "ui/cards/module_badge.h"
#include "ui/cards/moon_mark.h"
#include "ui/toolkit/fx.h"

namespace qm {

std::unique_ptr<KeywordLayer> KeywordLayers::make() {
  auto layer = std::make_unique<KeywordLayer>();
  layer->set_motion(Fx::motion_on());
  return layer;
}

KeywordEffect KeywordLayers::effect_of(const KeywordLook& look) {
  constexpr int GLYPH_PIXELS = 96;
  const auto picture = [](const std::string& file) { return file.empty() ? nullptr : Texture::load(file); };
  KeywordEffect effect{look.id,          look.effect, look.color, picture(look.icon), get_bool(look.badge, "show"),
                       look.moment_only, {}};
  // A glyph only stands in when the look has no picture that loaded.
  if (const std::string glyph = get_text(look.badge, "glyph"); !glyph.empty() && !effect.icon)
    effect.icon = ModuleBadge::glyph_texture(glyph, GLYPH_PIXELS);
  for (const KeywordLookLayer& layer : look.layers)
    effect.layers.push_back({layer.type, layer.when, picture(layer.image), layer.record});
  return effect;
}
std::vector<KeywordEffect> KeywordLayers::effects_of(const std::vector<KeywordLook>& looks) {
  std::vector<KeywordEffect> effects;
  for (const KeywordLook& look : looks) effects.push_back(effect_of(look));
  return effects;
}

std::vector<KeywordEffect> KeywordLayers::of_card(CardRef card, bool text_face) {
  std::vector<KeywordEffect> effects =
      effects_of(KeywordLooks::on_face(KeywordLooks::for_keywords(card->keywords), text_face));
  // The moon marks are added after the filter for the text face, so it does not remove them.
  for (KeywordEffect& moon : MoonMark::looks_for(card)) effects.push_back(std::move(moon));
  return effects;
}

void KeywordLayers::fit(KeywordLayer& layer, CardRef card, const CardFaceLab* face, const std::optional<Look>& look) {
  const Vec2 box = layer.size();
  // Before layout there is no width to measure by, and the layer keeps what it had.
  if (box.x <= 1) return;
  layer.badge_height = 0.1f;
  layer.set_outline(CardFrame::silhouette(box, CardShape::style_of_card(card, look)));
  // On a box of 200 by 300 this is 120 by 27, starting at (40, 214.5).
  std::vector<Rect> clear{{box * Vec2{0.2f, 0.715f}, box * Vec2{0.6f, 0.09f}}};  // the name on full art
  if (face && face->is_loaded()) {
    layer.set_effect_zones(face->effect_zones());
  } else {  // until the face is loaded: the corners where its gems sit
    layer.set_effect_zones({});
    const float side = 0.26f * box.x;
    for (int corner : {0, 5, 3}) {
      // Scales a corner from the face's design units to the box; the square around it is 52 wide
      // on a box 200 wide.
      const Vec2 center = CardFaceLab::PANEL[corner] * box / CardFaceLab::UNITS;
      clear.push_back({center - Vec2{side, side} / 2, {side, side}});
    }
  }
  layer.set_clear_rects(std::move(clear));
}

}  // namespace qm
