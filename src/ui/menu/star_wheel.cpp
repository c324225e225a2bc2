/*
 * Draws the whole wheel around one middle point: rings and strokes, then the stars, then the moons
 * between the long strokes. The picture itself stays the same; ready() turns the control in small
 * steps, and where flights are off it stands still.
 */
#include "ui/menu/star_wheel.h"

#include <cmath>

#include "scene/tween.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr float ROUND = 6.2831853f;
constexpr Color STAR_LIGHT = Color::hex("d9c2ff");
constexpr Vec2 MIDDLE{StarWheel::RADIUS, StarWheel::RADIUS};

// A share of 0 is at the top and grows clockwise: 0.25 lies to the right, 0.5 at the bottom.
Vec2 on_ring(float share, float radius) {
  return MIDDLE + Vec2(std::sin(ROUND * share), -std::cos(ROUND * share)) * radius;
}

void draw_rings(Canvas& canvas) {
  // Every twelfth stroke is a long one, eight in all. The moons sit half an eighth further, so
  // they fall between these.
  constexpr int STROKES = 96, A_MOON = STROKES / 8;
  for (const auto& [radius, width] : {std::pair(398.0f, 4.0f), std::pair(318.0f, 3.0f), std::pair(308.0f, 1.5f)})
    canvas.circle(MIDDLE, radius, STAR_LIGHT.with_alpha(0.9f), width);
  for (int i = 0; i < STROKES; ++i) {
    const float share = static_cast<float>(i) / STROKES;
    const bool main = i % A_MOON == 0;
    canvas.line(on_ring(share, main         ? 366
                               : i % 4 == 0 ? 378
                                            : 385),
                on_ring(share, 394), STAR_LIGHT.with_alpha(main ? 0.95f : 0.8f), main ? 4 : 2);
  }
}

// From new to full and back: the lit side lies between its rim and the shadow's edge, a narrower ellipse.
void draw_moon(Canvas& canvas, int phase) {
  constexpr float SIZE = 21;
  constexpr int STEPS = 20;
  const Vec2 at = on_ring((static_cast<float>(phase) + 0.5f) / 8, 354);
  // `bulge` bends the shadow's edge: 0.71 in phase 1 leaves a crescent, 0 in phase 2 a straight
  // edge and half a moon, -1 in phase 4 the full disc. After that `side` mirrors the shape to wane
  // on the left.
  const float bulge = std::cos(ROUND * static_cast<float>(phase) / 8), side = phase <= 4 ? 1.0f : -1.0f;
  Polygon lit;
  for (int i = 0; i <= STEPS; ++i) {
    const float angle = ROUND / 2 * static_cast<float>(i) / STEPS;
    lit.push_back(at + Vec2(std::sin(angle) * side, -std::cos(angle)) * SIZE);
  }
  // Back along the shadow's edge without both poles, which the rim has already given.
  for (int i = STEPS - 1; i > 0; --i) {
    const float angle = ROUND / 2 * static_cast<float>(i) / STEPS;
    lit.push_back(at + Vec2(std::sin(angle) * bulge * side, -std::cos(angle)) * SIZE);
  }
  // At new moon both edges are the same curve and enclose nothing, so the outline alone is drawn.
  if (phase != 0) canvas.polygon(lit, STAR_LIGHT.with_alpha(0.75f));
  canvas.circle(at, SIZE, STAR_LIGHT.with_alpha(0.75f), 2);
}

void draw_stars(Canvas& canvas) {
  constexpr float RADII[] = {230, 176, 262, 205, 284, 190, 246, 214, 272, 168, 236, 290, 198, 258, 182, 276};
  Polygon chain;
  for (size_t i = 0; i < std::size(RADII); ++i)
    chain.push_back(on_ring(static_cast<float>(i) / std::size(RADII), RADII[i]));
  canvas.polyline(chain, STAR_LIGHT.with_alpha(0.5f), 1.5f, true);
  for (const Vec2 star : chain) canvas.disc(star, 5, STAR_LIGHT.with_alpha(0.7f));
}

}  // namespace

StarWheel::StarWheel() {
  name = "StarWheel";
  pointer = Pointer::ignore;
  blend = Blend::add;
  one_piece = true;
  // The outer ring of radius 398 and width 4 just reaches the border of this square.
  set_size({2 * RADIUS, 2 * RADIUS});
}

void StarWheel::ready() {
  constexpr double TURN = 240;
  constexpr float STEPS = 2400;  // ten a second: its rim moves by a pixel then
  if (!Fx::flights_on()) return;
  // Rounding down holds the angle between two steps: 600.7 still gives 600 / 2400, a quarter turn.
  // The last step is a full turn and looks like the first, so the loop has no jump.
  tween(*this)
      .each(TURN, 0, STEPS, [this](float step) { turn_of(*this).set(std::floor(step) / STEPS * ROUND); })
      .loops();
}

void StarWheel::draw(Canvas& canvas) {
  draw_rings(canvas);
  draw_stars(canvas);
  for (int phase = 0; phase < 8; ++phase) draw_moon(canvas, phase);
}

}  // namespace qm
