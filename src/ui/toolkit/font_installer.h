// Lives for the whole run and gives the symbol fonts to the fonts that card faces make for themselves.
#pragma once

#include <functional>

#include "scene/node.h"
#include "ui/toolkit/glyph_fonts.h"

namespace qm {

class FontInstaller : public Node {
 public:
  FontInstaller() {
    GlyphFonts::install();
    updates(true);
    run_while_paused(true);
  }
  static inline const std::vector<FontRef>& (*card_fonts)() = nullptr;  // those made so far; the card faces' own list

  void update(double) override {
    if (!card_fonts || card_fonts().size() == _seen) return;
    _seen = card_fonts().size();
    GlyphFonts::patch_lab_fonts(card_fonts());
  }

 private:
  size_t _seen = 0;
};

}  // namespace qm
