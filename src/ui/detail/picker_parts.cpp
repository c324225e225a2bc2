/*
 * Builds the parts that choice dialogs share: a toggle button, a button filled with controls, and
 * a title over a fading line. The filled button follows its content, since signals of the content
 * set the height again whenever its needs or its size change.
 */
#include "ui/detail/picker_parts.h"

#include <cmath>

#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

std::unique_ptr<Button> choice_button(std::string text) {
  const Vec2 room = TouchKit::scaled_size({14, 7});
  const StyleRef lit = PanelArt::style("button", "secondary", "hover", {room.x, room.y});
  auto button = UITheme::button(std::move(text));
  button->set_toggle(true);
  button->override_style("pressed", lit);
  // A chosen button looks the same with and without the pointer over it, so hovering does not hide
  // the choice.
  button->override_style("hover_pressed", lit);
  return button;
}

void fill_button(Button& button, Control& content, const Sides& margin, float least_height) {
  content.cover(margin);
  content.set_pointer_below(Pointer::ignore);
  const auto fit = [&button, &content, margin, least_height] {
    // The height is measured at the current width, because wrapped text grows taller as it
    // narrows. Content of 61.2 with margins of 8 above and below needs 77.2, rounded up to 78. The
    // button's own least width is kept.
    const float needed = content.minimum_height(content.size().x) + margin.top + margin.bottom;
    button.set_minimum({button.custom_minimum().x, std::max(least_height, std::ceil(needed))});
  };
  content.on_needs_changed.connect(fit);
  content.on_resized.connect(fit);
  // The signals report only later changes, so the first height is set here.
  fit();
}

std::unique_ptr<Column> part_title(std::string text) {
  auto part = std::make_unique<Column>(2.0f);
  part->adopt(UITheme::title_label(std::move(text), static_cast<float>(UITheme::SECTION_TITLE_SIZE)));
  const Color gold = UITheme::ACCENT.darkened(0.2f);
  const TextureRef fading = linear_gradient({{0, gold.with_alpha(0.8f)}, {1, gold.with_alpha(0)}}, false);
  part->add<PictureBox>(fading, PictureBox::Mode::stretch).set_minimum({0, 1.5f});
  return part;
}

}  // namespace qm
