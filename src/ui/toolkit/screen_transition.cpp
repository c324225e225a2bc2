#include "ui/toolkit/screen_transition.h"

#include <algorithm>

#include "scene/widgets.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

void add_pattern(Control& card, Color accent) {
  constexpr int PATTERN = 3;
  auto& pattern = card.add<ColorBox>();
  pattern.name = "TitleCardPattern";
  pattern.cover();
  pattern.pointer = Pointer::ignore;
  if (!Fx::shader("board_pattern")) return;
  const MaterialRef material = Fx::material("board_pattern");
  material->set("pattern", PATTERN);
  material->set("colour_a", accent);
  material->set("colour_b", Color(0, 0, 0, 0));
  material->set("opacity", 0.12f);
  material->set("cell_px", ScreenTransition::TITLE_PATTERN_CELL);
  material->set("corner_px", 0.0f);
  material->set("rect_size", Vec2(1280, 720));
  pattern.material = material;
  pattern.on_resized.connect([&pattern] { pattern.material->set("rect_size", pattern.size()); });
}

}  // namespace

MaterialRef ScreenTransition::material() {
  if (!Fx::shader(SHADER)) return nullptr;
  const MaterialRef made = Fx::material(SHADER);
  made->set("color_dark", Color(0.025f, 0.02f, 0.06f));
  made->set("color_accent", UITheme::HIGHLIGHT);
  made->set("progress", START);
  return made;
}

void ScreenTransition::apply(const MaterialRef& material, float progress) {
  if (material) material->set("progress", std::clamp(progress, 0.0f, 1.0f));
}

std::unique_ptr<Control> ScreenTransition::title_card(const std::string& text, std::optional<Color> accent,
                                                      const std::string& subtitle) {
  constexpr Color BACK{0.04f, 0.035f, 0.085f, 0.94f};
  constexpr float SUB_TOP = 62, SUB_BOTTOM = 102;  // below the middle
  const Color color = accent.value_or(UITheme::ACCENT);
  auto card = std::make_unique<Control>();
  card->name = "TitleCard";
  card->cover();

  auto& back = card->add<ColorBox>(BACK);
  back.name = "TitleCardBack";
  back.cover();
  add_pattern(*card, color);

  Node& title = card->adopt(DisplayName::make(text, TITLE_TEXT_SIZE, Color(1, 1, 1)));
  title.name = "TitleCardText";
  title.as_control()->cover();
  if (!subtitle.empty()) {
    Node& sub = card->adopt(DisplayName::make(subtitle, TITLE_SUB_SIZE, color));
    sub.name = "TitleCardSub";
    sub.as_control()->set_anchors(0, 0.5f, 1, 0.5f);
    sub.as_control()->set_offsets(0, SUB_TOP, 0, SUB_BOTTOM);
  }
  card->set_pointer_below(Pointer::ignore);
  return card;
}

}  // namespace qm
