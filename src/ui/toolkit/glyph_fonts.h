// The fonts of every text: the display font at a chosen weight, and the symbol fonts that stand behind all others, so
// that arrows, stars, suits and other signs show whatever the text is set in.
#pragma once

#include <string_view>
#include <vector>

#include "scene/font.h"

namespace qm {

class GlyphFonts {
 public:
  // In the order in which a sign is looked for
  static constexpr std::string_view PATHS[] = {"assets/fonts/glyphs_symbols2.ttf", "assets/fonts/glyphs_symbols.ttf",
                                               "assets/fonts/glyphs_math.ttf", "assets/fonts/glyphs_emoji.ttf"};
  static constexpr std::string_view DISPLAY_PATH = "assets/fonts/Exo2-Variable.ttf";
  static constexpr int BUTTON_WEIGHT = 700, TITLE_WEIGHT = 800;

  static void install();                                          // once; every function here does it by itself
  static FontRef display_font(int weight = BUTTON_WEIGHT);        // one object a weight; null when the font is missing
  static int patch_lab_fonts(const std::vector<FontRef>& fonts);  // gives those without fallbacks ours; how many
};

}  // namespace qm
