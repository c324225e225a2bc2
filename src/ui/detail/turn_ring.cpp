/*
 * Draws a flat ellipse with a bright band from the viewer's side to the current yaw. follow takes
 * the yaw and the time passed, fades the ring in or out and stores the angle; draw only reads that
 * angle.
 */
#include "ui/detail/turn_ring.h"

#include <cmath>

namespace qm {

namespace {

constexpr float HALF_TURN = 3.14159265f;
constexpr double COMES = 0.15, STAYS = 0.4, GOES = 0.3;
constexpr Color GOLD = Color::hex("d9ab4e"), BRIGHT = Color::hex("ffdf9a"), NIB = Color::hex("fff6dc");

}  // namespace

TurnRing::TurnRing() {
  name = "TurnRing";
  pointer = Pointer::ignore;
  set_size(RADII * 2);
  set_alpha(0);
}

void TurnRing::follow(float yaw, bool turning, double dt) {
  // The start value of 1e9 keeps the ring hidden until the first turn.
  _rested = turning ? 0 : _rested + dt;
  const bool shown = _rested < STAYS;
  // The step is a share of the whole fade: a dt of 0.03 adds 0.2 while shown and takes 0.1 while
  // fading.
  const float step = static_cast<float>(dt / (shown ? COMES : GOES));
  set_alpha(std::clamp(tint.a + (shown ? step : -step), 0.0f, 1.0f));
  // Wrapped to half a turn either way, so the band takes the shorter side: 270 degrees become -90.
  const float turned = std::remainder(yaw, 2 * HALF_TURN);
  if (tint.a > 0 && std::abs(turned - _yaw) > 0.002f) _yaw = turned, redraw();
}

Vec2 TurnRing::_at(float angle, float reach) const {
  // Angle 0 gives (216, 76), the bottom middle of the ellipse.
  return RADII + Vec2{std::sin(angle), std::cos(angle)} * RADII * reach;
}

void TurnRing::draw(Canvas& canvas) {
  constexpr int PIECES = 72, TICKS = 36;
  constexpr float INNER = 0.92f;
  Polygon outer, inner;
  for (int i = 0; i < PIECES; ++i) {
    const float angle = 2 * HALF_TURN * static_cast<float>(i) / PIECES;
    outer.push_back(_at(angle)), inner.push_back(_at(angle, INNER));
  }
  canvas.polyline(outer, GOLD.with_alpha(0.6f), 1.6f, true);
  canvas.polyline(inner, GOLD.with_alpha(0.3f), 1, true);
  for (int i = 0; i < TICKS; ++i) {
    const float angle = 2 * HALF_TURN * static_cast<float>(i) / TICKS;
    // Each ninth tick is longer and marks a quarter turn.
    canvas.line(_at(angle, INNER), _at(angle, i % 9 ? 0.95f : 0.985f), GOLD.with_alpha(0.5f), 1.2f);
  }

  // The arc gets wider toward the side that the front faces now.
  const int steps = std::max(2, static_cast<int>(std::abs(_yaw) / 0.07f));
  for (const auto& [width, alpha] : {std::pair{9.0f, 0.16f}, {3.6f, 1.0f}}) {
    Polygon band;
    // Runs out along one edge and back along the other, to close the polygon.
    for (int i = 0; i <= 2 * steps + 1; ++i) {
      const bool back = i > steps;
      const float share = static_cast<float>(back ? 2 * steps + 1 - i : i) / static_cast<float>(steps);
      const float reach = width * (0.3f + 0.7f * std::sin(HALF_TURN * std::min(1.0f, 0.12f + share * 0.8f)));
      band.push_back(_at(_yaw * share, 1 + (back ? -1 : 1) * reach / (2 * RADII.x)));
    }
    canvas.polygon(band, BRIGHT.with_alpha(alpha));
  }

  for (float side : {_yaw, _yaw + HALF_TURN}) {
    constexpr float HALF_LENGTH = 0.1f;
    const Vec2 middle = _at(side, INNER), way = _at(side + HALF_LENGTH, INNER) - middle;
    // Ranges from 4.8 at the viewer's side to 1.6 at the far side.
    const float thick = 1.6f + 1.6f * (1 + std::cos(side));  // nearer ones are larger
    canvas.polygon({middle - way, middle + Vec2{0, -thick}, middle + way, middle + Vec2{0, thick}}, NIB);
  }
}

}  // namespace qm
