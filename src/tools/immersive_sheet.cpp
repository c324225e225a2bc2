/*
 * Draws each card's immersive view twice, at the start and at the end of its camera move, and
 * pastes the screenshots side by side into one PNG. A single hidden stage of one tile's size
 * serves all cards: a view is added, run for some frames, captured and then released before the
 * next one. Missing pictures and names wider than the tile are printed and counted, and they
 * decide the exit code.
 */
#include "tools/immersive_sheet.h"

#include <cstdlib>

#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "tools/card_sheet.h"
#include "ui/cards/card_immersive.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/metal_text.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Copies row by row, four bytes a pixel. Nothing is clipped, so the tile must fit inside the
// target at x, y.
void paste(Image& to, const Image& from, int x, int y) {
  for (int row = 0; row < from.height; ++row)
    std::copy_n(&from.rgba[size_t(row) * from.width * 4], size_t(from.width) * 4,
                &to.rgba[(size_t(y + row) * to.width + x) * 4]);
}

}  // namespace

// The first pose has its name in the first language, the last one in the second.
int immersive_sheet_command(const std::vector<std::string>& args) {
  const std::string file = args.empty() || starts_with(args.front(), "--") ? "immersive.png" : args.front();
  const std::string size = option("--tile", "320x180");
  // "320x180" gives 320, as atoi stops at the x, and 180 from the text behind it. Without an x,
  // find returns npos, npos + 1 wraps to 0 and the whole text is read again: "200" means 200 by
  // 200.
  const int width = std::atoi(size.c_str()), height = std::atoi(size.substr(size.find('x') + 1).c_str());
  WindowOptions window;
  window.hidden = true;
  Stage stage(window);
  I18n::start();
  GlyphFonts::install();
  stage.set_pixels({static_cast<float>(width), static_cast<float>(height)});
  stage.root().set_theme(UITheme::make());

  const std::vector<CardRef> cards = every_card();
  // At least one column, because the next line divides by it. The division rounds up: 17 cards in
  // 8 columns take (17 + 7) / 8 = 3 rows.
  const int columns = std::max(1, std::atoi(option("--columns", "8").c_str()));
  const int rows = (static_cast<int>(cards.size()) + columns - 1) / columns;
  Image sheet(width * 2 * columns, height * rows);
  int place = 0, problems = 0;
  for (CardRef card : cards) {
    for (int last = 0; last < 2; ++last) {
      I18n::use_language(last ? "es" : "en");
      auto& view = stage.root().add<CardImmersive>(card, false);
      for (int frame = 0; frame < 3; ++frame) stage.frame();
      view.seek_move(static_cast<float>(last));
      stage.frame();
      // The picture is tested first. Each pose is checked by itself, so one card can add two
      // problems.
      if (!view.lab() || view.title()->size().x > stage.size().x) {
        print_line(card->name + (view.lab() ? ": its name is too wide" : ": no picture"));
        ++problems;
      }
      // Each card takes two tiles. Card 9 in 8 columns of 320x180 tiles puts its last pose at x =
      // (1 * 2 + 1) * 320 = 960, y = 180.
      paste(sheet, stage.screenshot(), (place % columns * 2 + last) * width, place / columns * height);
      view.free_later();
    }
    ++place;
  }
  print_line(fill("%d cards, %d problems", {place, problems}));
  if (!sheet.save_png(file)) {
    QM_ERROR("The picture could not be written: " + file);
    return 1;
  }
  return problems > 0;
}

}  // namespace qm
