/*
 * Draws an emblem by name in one of two ways. Names found in polygons() are filled outlines; the
 * others have a function that draws strokes and discs. draw() asks unit_polygon() first, and an
 * empty answer sends it on to the stroked ones. Both kinds use unit coordinates with y downward,
 * which Pen turns into places on the canvas. An unknown name draws nothing.
 */
#include "ui/toolkit/cosmetic_shapes.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace qm {

namespace {

constexpr float LEAF_TURN = 0.6f;

Vec2 on_circle(float angle, float radius = 1) { return Vec2{std::cos(angle), std::sin(angle)} * radius; }

// Ten points 36 degrees apart, starting at the top: even ones are tips at radius 1, odd ones are
// notches at 0.42.
Polygon star() {
  Polygon points;
  for (int i = 0; i < 10; ++i) points.push_back(on_circle(-PI / 2 + i * PI / 5, i % 2 == 0 ? 1 : 0.42f));
  return points;
}

// The first corner is at (1, 0), so corners point left and right and the top and bottom are flat.
Polygon hex() {
  Polygon points;
  for (int i = 0; i < 6; ++i) points.push_back(on_circle(i * PI / 3));
  return points;
}

// Down the right side, then up the left one; both tips occur twice.
Polygon leaf() {
  constexpr int STEPS = 12;
  Polygon points(2 * (STEPS + 1));
  for (int i = 0; i <= STEPS; ++i) {
    // 1 - y * y closes the leaf at both tips, and the last factor makes the lower half fuller:
    // half is about 0.41 at y = -0.5 and 0.52 at y = 0.5.
    const float y = -1 + i / 6.0f, half = 0.62f * (1 - y * y) * (1 + 0.25f * y);
    points[i] = Vec2{half, y}.rotated(LEAF_TURN);
    // Filled from the back so that the outline runs on in one direction: i = 0 sets points 0 and
    // 25, i = 12 sets 12 and 13.
    points[points.size() - 1 - i] = Vec2{-half, y}.rotated(LEAF_TURN);
  }
  return points;
}

// The outer edge, then the bite taken out of it.
Polygon moon() {
  constexpr int STEPS = 24;
  constexpr float DEGREE = PI / 180;
  Polygon points;
  // Runs from 49.5 to 310.5 degrees through the left side, leaving the right side open for the
  // bite.
  for (int i = 0; i <= STEPS; ++i) points.push_back(on_circle((49.5f + 261 * i / float(STEPS)) * DEGREE));
  // Goes back the other way, from 288.2 to 71.8 degrees, on a smaller circle moved right by 0.4.
  // Its ends meet those of the outer arc near (0.65, -0.76) and (0.65, 0.76), so changing one
  // arc's angles, radius or center means changing the other's too.
  for (int i = 0; i <= STEPS; ++i)
    points.push_back(Vec2{0.4f, 0} + on_circle((288.2f - 216.4f * i / float(STEPS)) * DEGREE, 0.8f));
  return points;
}

const std::map<std::string_view, Polygon>& polygons() {
  // Built at the first call and kept, so the references that unit_polygon() returns stay valid.
  static const std::map<std::string_view, Polygon> ALL = {
      {"flame",
       {{0.05f, -1},
        {0.38f, -0.5f},
        {0.72f, 0.05f},
        {0.62f, 0.6f},
        {0.28f, 0.92f},
        {-0.28f, 0.92f},
        {-0.64f, 0.58f},
        {-0.7f, 0.1f},
        {-0.4f, -0.2f},
        {-0.3f, 0.25f},
        {-0.12f, -0.35f}}},
      {"bolt", {{0.3f, -1}, {-0.5f, 0.12f}, {-0.06f, 0.12f}, {-0.32f, 1}, {0.55f, -0.22f}, {0.06f, -0.22f}}},
      {"star", star()},
      {"hex", hex()},
      {"leaf", leaf()},
      {"moon", moon()},
  };
  return ALL;
}

// Where to draw: glyphs are made around (0, 0) with radius 1.
struct Pen {
  Canvas& canvas;
  Vec2 center;
  float radius, width;
  Color color;

  Vec2 at(Vec2 point) const { return center + point * radius; }
  void disc(float size, Vec2 middle = {}) const { canvas.disc(at(middle), size * radius, color); }
  void ring(float size) const { canvas.circle(center, size * radius, color, width); }
  void rays(int count, float first_angle, float from, float to) const {
    for (int i = 0; i < count; ++i) {
      const float angle = first_angle + 2 * PI * i / static_cast<float>(count);
      canvas.line(at(on_circle(angle, from)), at(on_circle(angle, to)), color, width);
    }
  }
};

void draw_core(const Pen& pen) {
  pen.ring(1);
  pen.disc(0.4f);
  // The rays point diagonally and fit between the disc, which ends at 0.4, and the ring at 1.
  pen.rays(4, PI / 4, 0.55f, 0.95f);
}
void draw_ring(const Pen& pen) {
  pen.ring(1);
  pen.ring(0.62f);
  pen.disc(0.22f);
}
void draw_sun(const Pen& pen) {
  pen.disc(0.5f);
  pen.rays(8, 0, 0.68f, 1);
}
void draw_wave(const Pen& pen) {
  constexpr int STEPS = 16;
  for (float row : {-0.5f, 0.0f, 0.5f}) {
    Polygon line;
    for (int i = 0; i <= STEPS; ++i) {
      const float t = i / float(STEPS);
      // One and a half waves from left to right. Rows are 0.5 apart and swing by 0.16, so they
      // don't touch.
      line.push_back(pen.at({2 * t - 1, row + std::sin(2 * PI * 1.5f * t) * 0.16f}));
    }
    pen.canvas.polyline(line, pen.color, pen.width);
  }
}
void draw_bust(const Pen& pen) {
  constexpr int STEPS = 12;
  pen.disc(0.36f, {0, -0.3f});
  Polygon shoulders;
  for (int i = 0; i <= STEPS; ++i) {
    // From PI to 2 * PI the sine is negative, which gives the upper half of an ellipse. Its top is
    // at 0.95 - 0.72 = 0.23, below the head, which ends at 0.06.
    const float angle = PI + PI * i / STEPS;
    shoulders.push_back(pen.at({std::cos(angle) * 0.82f, 0.95f + std::sin(angle) * 0.72f}));
  }
  pen.canvas.polygon(shoulders, pen.color);
}

}  // namespace

const Polygon& CosmeticShapes::unit_polygon(std::string_view glyph) {
  // Lets a miss return a reference too, without a temporary that would dangle.
  static const Polygon NONE;
  const auto found = polygons().find(glyph);
  return found == polygons().end() ? NONE : found->second;
}

void CosmeticShapes::draw(Canvas& canvas, std::string_view glyph, Vec2 center, float radius, Color color) {
  // Strokes are 12% of the radius but at least 1, so that a radius of 5 gives 1 instead of 0.6.
  const Pen pen{canvas, center, radius, std::max(0.12f * radius, 1.0f), color};
  if (const Polygon& outline = unit_polygon(glyph); !outline.empty()) {
    Polygon points;
    for (Vec2 point : outline) points.push_back(pen.at(point));
    canvas.polygon(points, color);
    // The vein needs the same turn as the outline; at 0.8 it stops short of both tips.
    const Vec2 tip = Vec2{0, 0.8f}.rotated(LEAF_TURN);
    if (glyph == "leaf") canvas.line(pen.at(tip), pen.at(-tip), color.darkened(0.45f), 0.7f * pen.width);
    if (glyph == "hex") canvas.disc(center, 0.35f * radius, color.darkened(0.5f));
    return;
  }
  if (glyph == "core") draw_core(pen);
  if (glyph == "ring") draw_ring(pen);
  if (glyph == "sun") draw_sun(pen);
  if (glyph == "wave") draw_wave(pen);
  if (glyph == "bust") draw_bust(pen);
}

}  // namespace qm
