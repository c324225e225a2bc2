/*
 * Draws a module as a dark disc with a colored ring and a tinted glyph in it. show_module copies
 * the look from ModuleBadge and asks for a redraw; draw then works from the stored kind, glyph and
 * color alone. If there is no glyph texture, it sketches a simple figure chosen by kind.
 */
#include "ui/cards/module_icon.h"

#include "ui/cards/module_badge.h"

namespace qm {

ModuleIcon::ModuleIcon(float diameter) {
  pointer = Pointer::ignore;
  set_minimum({diameter, diameter});
}

// Defence is asked first, so a module with both bonus_attack and shield counts as "shield",
// whatever the order of its abilities.
std::string_view ModuleIcon::kind_of(CardRef module) {
  const auto any = [&](std::initializer_list<Effect> effects) {
    for (AbilityRef ability : module->abilities)
      if (contains(effects, ability->effect)) return true;
    return false;
  };
  if (any({Effect::shield, Effect::reactive_armor, Effect::reduce_damage})) return "shield";
  return any({Effect::bonus_attack, Effect::consume_bonus}) ? "attack" : "chip";
}

void ModuleIcon::show_module(CardRef module) {
  const ModuleBadge::Style style = ModuleBadge::style_of(module);
  kind = kind_of(module);
  glyph = style.glyph;
  color = style.color;
  redraw();
}

void ModuleIcon::draw(Canvas& canvas) {
  const float s = std::min(size().x, size().y);
  const Vec2 c = size() / 2;
  canvas.disc(c, s / 2, {0, 0, 0, 0.55f});
  canvas.circle(c, s / 2 - 1, color, 1.5f);
  // Made at twice the drawn size for sharpness: a diameter of 26 asks for 32 pixels and shows them
  // on about 16.
  if (const TextureRef picture =
          glyph.empty() ? nullptr : ModuleBadge::glyph_texture(glyph, static_cast<int>(s * 0.62f * 2))) {
    canvas.picture(picture, {c - Vec2(s, s) * 0.31f, Vec2(s, s) * 0.62f}, color);
    return;
  }
  // Takes fractions of the diameter from the center, with y pointing down, so the figures below
  // scale with the icon.
  const auto at = [&](float x, float y) { return c + Vec2(x, y) * s; };
  if (kind == "attack") {
    canvas.line(at(-0.22f, 0.22f), at(0.24f, -0.24f), color, 3);
    canvas.line(at(-0.26f, 0.02f), at(-0.02f, 0.26f), color, 2.5f);
    canvas.line(at(-0.3f, 0.3f), at(-0.18f, 0.18f), color, 3.5f);
  } else if (kind == "shield") {
    canvas.polygon({at(-0.24f, -0.24f), at(0.24f, -0.24f), at(0.24f, 0.04f), at(0, 0.3f), at(-0.24f, 0.04f)}, color);
  } else {
    canvas.rect_outline({at(-0.2f, -0.2f), Vec2(s, s) * 0.4f}, color, 2);
    for (float x : {-0.16f, 0.0f, 0.16f}) {
      canvas.line(at(x, -0.2f), at(x, -0.32f), color, 1.5f);
      canvas.line(at(x, 0.2f), at(x, 0.32f), color, 1.5f);
    }
  }
}

}  // namespace qm
