/*
 * Paints the bar from back to front: glow, light rim, darker base, three bands, a cap at the top
 * and a thin inner line. All shades derive from the one color.
 */
#include "ui/battle/lock_style.h"

#include "base/text.h"
#include "scene/canvas.h"

namespace qm {

LockStyle::LockStyle(Color color) : color(color) { content = Sides(8); }

void LockStyle::draw(Canvas& canvas, const Rect& rect) const {
  constexpr float RADIUS = 10, GLOW = 26, GLOW_ALPHA = 0.42f;
  FlatStyle glow;
  glow.draw_center = false;
  glow.radius = RADIUS;
  glow.shadow_color = color.with_alpha(GLOW_ALPHA);
  glow.shadow_size = GLOW;
  // The glow is added to what lies behind it; the mode must return to normal before the bar itself
  // is drawn.
  canvas.blend(Blend::add);
  glow.draw(canvas, rect);
  canvas.blend(Blend::normal);
  canvas.rounded_rect(rect, RADIUS, color.lightened(0.4f));

  // The light falls on the upper half; the lower one begins a little darker.
  const Rect inside = rect.grown(-2);
  // Two units smaller on each side, which leaves the lighter shape as a rim.
  canvas.rounded_rect(inside, RADIUS - 2, color.darkened(0.24f));
  struct Band {
    float from, to;
    Color top, bottom;
  };
  // Each band ends in the shade with which the next begins, so no seam shows.
  const Band bands[] = {{0, 0.46f, color.lightened(0.2f), color},
                        {0.46f, 0.54f, color, color.darkened(0.12f)},
                        {0.54f, 1, color.darkened(0.12f), color.darkened(0.24f)}};
  const float round = RADIUS - 2;  // the ends of the bands keep clear of the corners
  // With an inside 100 high the bands cover 8 to 46, 46 to 54 and 54 to 92. Below them the base
  // shows, in the last band's end color.
  for (const Band& band : bands) {
    const float top = std::max(inside.top() + inside.size.y * band.from, inside.top() + (band.from == 0 ? round : 0));
    const float bottom = std::min(inside.top() + inside.size.y * band.to, inside.bottom() - (band.to == 1 ? round : 0));
    canvas.polygon({{inside.left(), top}, {inside.right(), top}, {inside.right(), bottom}, {inside.left(), bottom}},
                   std::vector<Color>{band.top, band.top, band.bottom, band.bottom});
  }
  canvas.rounded_rect({inside.left(), inside.top(), inside.size.x, round * 2}, Sides(round, round, 0, 0),
                      color.lightened(0.2f));
  FlatStyle line;
  line.draw_center = false;
  line.radius = RADIUS - 4;
  line.border = 3;
  line.border_color = color.darkened(0.5f).with_alpha(0.32f);
  line.draw(canvas, rect.grown(-6));
}

TextureRef LockStyle::nib(Color ink) {
  // Made on the first call, in the ink given then, and kept.
  static const TextureRef NIB = Texture::from_image(Image::from_svg(
      fill(
          R"(<svg viewBox="0 0 24 24" xmlns="http://www.w3.org/2000/svg"><path fill="#%s" fill-rule="evenodd" )"
          R"(d="M12 1 16.5 9.5 12 23 7.5 9.5ZM12 10.5a1.4 1.4 0 1 0 0 2.8 1.4 1.4 0 0 0 0-2.8zM11.5 13.5h1V20h-1z"/></svg>)",
          {ink.to_hex()}),
      4));
  return NIB;
}

}  // namespace qm
