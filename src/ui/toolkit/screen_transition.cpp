/*
 * Supplies the wipe's material, sets its progress, and builds a title card as a tree of controls.
 * The wipe is driven from outside: material() starts it at START, and repeated calls of apply()
 * move it on.
 */
#include "ui/toolkit/screen_transition.h"

#include <algorithm>

#include "scene/widgets.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

MaterialRef ScreenTransition::material() {
  // Checked before the material is made, so the caller gets null and can go without a wipe.
  if (!Fx::shader(SHADER)) return nullptr;
  const MaterialRef made = Fx::material(SHADER);
  made->set("color_dark", Color(0.025f, 0.02f, 0.06f));
  made->set("color_accent", UITheme::HIGHLIGHT);
  made->set("progress", START);
  return made;
}

void ScreenTransition::apply(const MaterialRef& material, float progress) {
  // A null material is accepted, so the result of material() can be passed on unchecked; progress
  // outside 0 to 1 is held at the nearer end.
  if (material) material->set("progress", std::clamp(progress, 0.0f, 1.0f));
}

std::unique_ptr<Control> ScreenTransition::title_card(const std::string& text, std::optional<Color> accent,
                                                      const std::string& subtitle) {
  constexpr Color BACK{0.04f, 0.035f, 0.085f, 0.94f};
  constexpr float STRIPES = 0.12f;                 // their opacity
  constexpr float SUB_TOP = 62, SUB_BOTTOM = 102;  // below the middle
  const Color color = accent.value_or(UITheme::ACCENT);
  auto card = std::make_unique<Control>();
  card->name = "TitleCard";
  card->cover();

  auto& back = card->add<ColorBox>(BACK);
  back.name = "TitleCardBack";
  back.cover();
  PanelArt::add_stripes(*card, "TitleCardPattern", color, STRIPES, TITLE_PATTERN_CELL);

  Label& title = card->adopt(DisplayName::make(text, TITLE_TEXT_SIZE, Color(1, 1, 1)));
  title.name = "TitleCardText";
  title.cover();
  if (!subtitle.empty()) {
    Label& sub = card->adopt(DisplayName::make(subtitle, TITLE_SUB_SIZE, color));
    sub.name = "TitleCardSub";
    sub.set_anchors(0, 0.5f, 1, 0.5f);
    // Both vertical anchors lie on the middle line, so the subtitle keeps a strip 40 units high
    // (62 to 102 below the middle) at any card height.
    sub.set_offsets(0, SUB_TOP, 0, SUB_BOTTOM);
  }
  card->set_pointer_below(Pointer::ignore);
  return card;
}

}  // namespace qm
