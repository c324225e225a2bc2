// A line of text in one call:
//
//   add_line(column, tr("shop.title"), 22, UITheme::ACCENT, {.weight = 800, .wrap = true});
#pragma once

#include <memory>
#include <string>

#include "scene/widgets.h"
#include "ui/toolkit/palette.h"

namespace qm {

struct LineLook {
  int weight = 0;  // of the display font; 0: the theme's font
  Align align = Align::begin, across = Align::begin;
  bool wrap = false, clip = false;  // what does not fit begins a new line, or is left out
  float outline = 0;                // with it, letters can be read on a picture
  Color outline_color = Palette::OUTLINE;
  const char* name = "";
};
std::unique_ptr<Label> text_line(std::string text, float size, Color color, const LineLook& look = {});
Label& add_line(Node& parent, std::string text, float size, Color color, const LineLook& look = {});

}  // namespace qm
