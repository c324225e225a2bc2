/*
 * Styles a label as a large title, with outline and shadow growing with the font size. make() only
 * creates the label and leaves the rest to configure(), which also restyles an existing one.
 * fit_size() is a separate estimate from the number of letters, for choosing the size beforehand.
 */
#include "ui/toolkit/display_name.h"

#include <algorithm>

#include "base/text.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

std::unique_ptr<Label> DisplayName::make(std::string text, float size, std::optional<Color> color) {
  auto label = std::make_unique<Label>();
  configure(label.get(), std::move(text), size, color);
  return label;
}

void DisplayName::configure(Label* label, std::string text, float size, std::optional<Color> color) {
  if (!label) return;
  if (const FontRef font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT)) label->override_font("font", font);
  label->set_text(std::move(text));
  label->override_font_size("font_size", size);
  label->override_color("font_color", color.value_or(UITheme::TEXT));
  label->override_color("outline_color", OUTLINE_COLOR);
  // At size 72 the outline is 12 and the shadow lies 4 right and 5 down; the minimums keep them
  // visible on small text.
  label->override_number("outline_size", std::max(2.0f, round_half_away(size * 0.16f)));
  label->override_color("shadow_color", SHADOW_COLOR);
  label->override_number("shadow_offset_x", std::max(1.0f, round_half_away(size * 0.05f)));
  label->override_number("shadow_offset_y", std::max(2.0f, round_half_away(size * 0.07f)));
  label->pointer = Pointer::ignore;
  label->set_align(Align::center, Align::center);
}

int DisplayName::fit_size(std::string_view text, float room, int base, int minimum) {
  constexpr float LETTER = 0.62f;  // its width as a share of the size
  const auto letters = static_cast<float>(length(text));
  // 20 letters in a room of 600 give 600 / 12.4, so 48. The inner 1 avoids dividing by zero for
  // empty text. The minimum wins over everything, so a long text can still exceed its room.
  return std::max(minimum, std::min(base, static_cast<int>(room / std::max(letters * LETTER, 1.0f))));
}

}  // namespace qm
