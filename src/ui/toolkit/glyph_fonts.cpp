#include "ui/toolkit/glyph_fonts.h"

#include <map>

#include "base/platform.h"

namespace qm {

namespace {

struct Installed {
  bool done = false;
  std::vector<FontRef> fallbacks;
  std::map<int, FontRef> display;
};
Installed& installed() {
  static Installed fonts;
  static const bool registered = (on_reset([] { installed() = {}; }), true);
  (void)registered;
  return fonts;
}

}  // namespace

void GlyphFonts::install() {
  Installed& fonts = installed();
  if (fonts.done) return;
  fonts.done = true;
  for (std::string_view path : PATHS)
    if (FontRef font = Font::load(std::string(path))) fonts.fallbacks.push_back(std::move(font));
  if (const FontRef usual = Font::default_font(); usual && usual->fallbacks().empty())
    usual->set_fallbacks(fonts.fallbacks);
}

FontRef GlyphFonts::display_font(int weight) {
  install();
  auto& made = installed().display;
  if (const auto known = made.find(weight); known != made.end()) return known->second;
  FontRef font = Font::variation(Font::load(std::string(DISPLAY_PATH)), static_cast<float>(weight));
  if (const FontRef usual = Font::default_font(); font && usual) font->set_fallbacks({usual});
  return made[weight] = font;
}

int GlyphFonts::patch_lab_fonts(const std::vector<FontRef>& fonts) {
  install();
  const std::vector<FontRef>& fallbacks = installed().fallbacks;
  int patched = 0;
  for (const FontRef& font : fonts) {
    if (!font || !font->is_variation() || !font->fallbacks().empty() || fallbacks.empty()) continue;
    font->set_fallbacks(fallbacks);
    ++patched;
  }
  return patched;
}

}  // namespace qm
