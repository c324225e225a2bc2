/*
 * Draws a row of numbered coins joined by a road, centered in the control. Everything follows from
 * the three values given at construction, which never change, so a new state needs a new track.
 * The painting order makes the layers: road first, then the star, then the coins that cover the
 * road's ends and the star's middle.
 */
#include "ui/progress/run_track.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "ui/progress/compass_star.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float TRACK_HEIGHT = 128, STEP = 118, RADIUS = 28, TRACK_STAR = 62;

}  // namespace

RunTrack::RunTrack(int fights, int won, bool over) : _fights(fights), _won(won), _over(over) {
  name = "Track";
  pointer = Pointer::ignore;
  set_minimum({0, TRACK_HEIGHT});
}

void RunTrack::draw(Canvas& canvas) {
  // The coins move closer when the width is short, with a star's width kept free at both sides:
  // five fights in 400 give (400 - 124) / 4 = 69, while 600 would give 119 and is held to 118.
  const float step = std::min(STEP, (size().x - 2 * TRACK_STAR) / static_cast<float>(_fights - 1));
  const Vec2 first(size().x / 2 - step * static_cast<float>(_fights - 1) / 2, TRACK_HEIGHT / 2);
  const auto at = [&](int index) { return first + Vec2(step * static_cast<float>(index), 0); };
  for (int i = 1; i < _fights; ++i) {
    // Stretch i joins coins i - 1 and i. With two fights won, stretches 1 and 2 are solid, so the
    // gold reaches the coin of the next fight. Later ones are dashes of 7 with gaps of 6, starting
    // 8 beyond the coin's rim.
    if (i > _won) {
      for (float x = at(i - 1).x + RADIUS + 8; x < at(i).x - RADIUS - 8; x += 13)
        canvas.line({x, first.y}, {x + 7, first.y}, Palette::IRON, 3);
      continue;
    }
    canvas.line(at(i - 1), at(i), Livery::CUT, 10);
    canvas.line(at(i - 1), at(i), Livery::GOLD, 5);
    canvas.line(at(i - 1) - Vec2(0, 1.5f), at(i) - Vec2(0, 1.5f), Color::hex("faefd9"), 1.4f);
  }
  // With all fights won, the index would lie one step past the last coin.
  if (!_over && _won < _fights) draw_compass_star(canvas, at(_won), TRACK_STAR);
  for (int i = 0; i < _fights; ++i) _draw_coin(canvas, at(i), i);
}

void RunTrack::_draw_coin(Canvas& canvas, Vec2 center, int index) const {
  const bool won = index < _won, next = index == _won && !_over;
  const float radius = next ? RADIUS + 6 : RADIUS;
  {
    Facets facets(canvas);
    facets.disc(center, radius + 2.5f, Livery::CUT);
    const Ramp iron = Ramp::metal(Palette::IRON);
    const Ramp& metal = won || next ? Livery::gold() : iron;
    facets.bevel_band(center, radius, radius - 4, metal, 1);
    facets.disc(center, radius - 4, won ? UITheme::GOOD.darkened(0.12f) : Color::hex("1a172f"));
    if (won) facets.band(center, radius - 5, radius - 9, 3.4f, 5.0f, Color(1, 1, 1, 0.35f));
  }
  const TextStyle style{.font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT),
                        .size = next ? 30.0f : 23.0f,
                        .color = won    ? UITheme::INK
                                 : next ? UITheme::ACCENT
                                        : UITheme::MUTED.darkened(0.1f)};
  const TextLayout number(std::to_string(index + 1), style, {});
  canvas.text(number, center - number.size() / 2, style);
}

}  // namespace qm
