/*
 * Paints enamel-like grounds from vertical gradients with wavy lines over them. The style's own
 * draw adds the faction's emblem and two hairlines, looking the livery up by name each time; the
 * framed variant takes its colors from the caller and cuts the corners. Both share draw_waves.
 */
#include "ui/scenery/card_ground.h"

#include <cmath>

#include "cardkit/livery.h"
#include "scene/canvas.h"

namespace qm {

namespace {

constexpr Color DAY = Color::hex("1e1838"), DEEP = Color::hex("0b0817");
constexpr float WAVE_STEP = 19, WAVE_HEIGHT = 5, MARK = 150;

// The colors go clockwise from the top left, like the points.
void gradient(Canvas& canvas, const Rect& box, const std::array<Color, 4>& corners) {
  canvas.polygon({box.position, {box.right(), box.top()}, box.end(), {box.left(), box.bottom()}},
                 {corners[0], corners[1], corners[2], corners[3]});
}

}  // namespace

void CardGround::draw_waves(Canvas& canvas, const Rect& box, Color color) {
  // Only whole steps count, so a box of 118 gets six waves and one below 19 none. Each wave swings
  // at most 5 around the middle of its step of 19 and thus stays inside the box.
  const int count = static_cast<int>(box.size.y / WAVE_STEP);
  for (int k = 0; k < count; ++k) {
    Polygon wave;
    for (float x = 0; x <= box.size.x; x += 16)
      wave.push_back({box.left() + x, box.top() + WAVE_STEP * (static_cast<float>(k) + 0.5f) +
                                          WAVE_HEIGHT * std::sin(0.014f * x + 0.52f * static_cast<float>(k)) *
                                              std::cos(0.0035f * x + 0.2f * static_cast<float>(k))});
    canvas.polyline(wave, color, 1.1f);
  }
}

void CardGround::draw_in_frame(Canvas& canvas, Vec2 panel, Color top, Color foot, Color lines) {
  constexpr float EDGE = 4, CORNER = 22;
  const Rect box = Rect({}, panel).grown(-EDGE);
  // Points and colors must stay in the same order: clockwise from the top edge's left end, with
  // the last point back on the upper left side and so in the top color.
  canvas.polygon({{box.left() + CORNER, box.top()},
                  {box.right() - CORNER, box.top()},
                  {box.right(), box.top() + CORNER},
                  {box.right(), box.bottom() - CORNER},
                  {box.right() - CORNER, box.bottom()},
                  {box.left() + CORNER, box.bottom()},
                  {box.left(), box.bottom() - CORNER},
                  {box.left(), box.top() + CORNER}},
                 {top, top, top, foot, foot, foot, foot, top});
  draw_waves(canvas, box, lines);
}

void CardGround::draw(Canvas& canvas, const Rect& box) const {
  const Livery& livery = Livery::of(_faction);
  const Color top = DAY.mixed(livery.enamel, 0.34f), foot = DEEP.mixed(livery.enamel, 0.1f);
  gradient(canvas, box, {top, top, foot, foot});
  draw_waves(canvas, box, livery.metal.with_alpha(0.11f));
  if (livery.mark) {
    // The emblem takes 82% of the height, 82 in a box of 100, and stops growing at 150.
    const float size = std::min(MARK, box.size.y * 0.82f);
    canvas.picture(livery.mark, {{box.right() - size - 32, box.center().y - size / 2}, {size, size}},
                   livery.metal.with_alpha(0.1f));
  }
  constexpr float HAIR = 2;
  const Color bright = Livery::HAIRLINE, gone = bright.with_alpha(0.1f);
  // Both lines lie inside the box and fade from left to right.
  for (float y : {box.top(), box.bottom() - HAIR})
    gradient(canvas, {{box.left(), y}, {box.size.x, HAIR}}, {bright, gone, gone, bright});
}

}  // namespace qm
