/*
 * Paints horizontal metal rails as stacks of flat bars, from a table of heights and colors read
 * top to bottom. The start is rounded to a whole pixel once and the heights are whole numbers, so
 * the thin lines stay sharp.
 */
#include "ui/cards/rail.h"

#include "ui/toolkit/palette.h"

namespace qm {

void draw_rail(Canvas& canvas, Vec2 from, float width, const RailLook& look) {
  constexpr float SHADOW = 5;
  const std::pair<float, Color> lines[] = {{1, look.edge},    {1, Palette::SHINE},
                                           {2, Livery::GOLD}, {2, Palette::BRONZE},
                                           {1, look.edge},    {SHADOW, Color(0, 0, 0, look.shadow)}};
  float y = std::round(from.y);
  for (const auto& [height, color] : lines) {
    // This also skips the step down at the end of the loop: a fully transparent edge takes no
    // height and the lines below it move up a pixel.
    if (color.a == 0) continue;
    canvas.rect({from.x + look.fade, y, width - 2 * look.fade, height}, color);
    const Color gone = color.with_alpha(0);
    // Each end is a quad from clear to full color. With a width of 200 and a fade of 20, the solid
    // part runs from 20 to 180; a fade above half the width would turn it inside out.
    for (const auto& [end, inner] :
         {std::pair(from.x, from.x + look.fade), std::pair(from.x + width, from.x + width - look.fade)})
      if (look.fade > 0)
        canvas.polygon({{end, y}, {inner, y}, {inner, y + height}, {end, y + height}}, {gone, color, color, gone});
    y += height;
  }
}

void draw_quiet_rail(Canvas& canvas, Vec2 from, float width, bool closed) {
  const std::pair<float, Color> lines[] = {{1, Livery::CUT},
                                           {1, Palette::SHINE.with_alpha(0.5f)},
                                           {2, Palette::BRASS.with_alpha(0.5f)},
                                           {closed ? 1.0f : 0.0f, Livery::CUT}};
  float y = std::round(from.y);
  for (const auto& [height, color] : lines) {
    if (height > 0) canvas.rect({from.x, y, width, height}, color);
    y += height;
  }
}

}  // namespace qm
