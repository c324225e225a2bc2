#include "ui/toolkit/lit_style.h"

#include <algorithm>

#include "scene/canvas.h"

namespace qm {

namespace {

constexpr Color CUT_INK{0.027f, 0.016f, 0.059f};  // between all metal
constexpr float DISC_EDGE = 0.2f;                 // how much darker a disc is at its edge

// A band across a box with round corners, from one color at its top to another at its foot.
void band(Canvas& canvas, const Rect& box, float radius, float from, float to, Color top, Color foot) {
  constexpr int SLICES = 6;
  const float corner = std::min({radius, box.size.x / 2, box.size.y / 2});
  const auto edge = [&](int slice) {  // its left end; the right one mirrors it
    const float y = box.size.y * (from + (to - from) * static_cast<float>(slice) / SLICES);
    const float into = std::max({corner - y, corner - (box.size.y - y), 0.0f});
    return Vec2{corner - std::sqrt(std::max(0.0f, corner * corner - into * into)), y};
  };
  std::vector<Vertex> corners;
  corners.reserve(SLICES * 6);
  for (int i = 0; i < SLICES; ++i) {
    const Vec2 upper = edge(i), lower = edge(i + 1);
    const Color above = top.mixed(foot, static_cast<float>(i) / SLICES),
                below = top.mixed(foot, static_cast<float>(i + 1) / SLICES);
    const Vertex a{box.position + upper, {}, above}, b{{box.right() - upper.x, box.top() + upper.y}, {}, above};
    const Vertex c{box.position + lower, {}, below}, d{{box.right() - lower.x, box.top() + lower.y}, {}, below};
    corners.insert(corners.end(), {a, b, d, a, d, c});
  }
  canvas.triangles(corners);
}

// From the lamp's side to the far edge, as a fan around a point up and to the left.
void shade_disc(Canvas& canvas, const Rect& box, Color color) {
  constexpr int PIECES = 32;
  const Vec2 middle = box.center(), light = middle + box.size * Vec2{-0.14f, -0.18f};
  const float radius = std::min(box.size.x, box.size.y) / 2;
  const Color bright = color.lightened(0.3f), dark = color.darkened(DISC_EDGE);
  std::vector<Vertex> corners;
  corners.reserve(PIECES * 9);
  const auto at = [&](int piece, float share) {
    const float angle = 2 * PI * static_cast<float>(piece) / PIECES;
    return light.lerp(middle + Vec2{std::cos(angle), std::sin(angle)} * radius, share);
  };
  constexpr float HALF = 0.55f;
  for (int i = 0; i < PIECES; ++i) {
    const Vertex center{light, {}, bright}, a{at(i, HALF), {}, color}, b{at(i + 1, HALF), {}, color};
    const Vertex far_a{at(i, 1), {}, dark}, far_b{at(i + 1, 1), {}, dark};
    corners.insert(corners.end(), {center, a, b, a, far_a, far_b, a, far_b, b});
  }
  canvas.triangles(corners);
}

}  // namespace

void LitStyle::draw(Canvas& canvas, const Rect& rect) const {
  if (shape == Shape::groove) {  // the cut around it, with a fine light along the cut
    canvas.rounded_rect(rect.grown(2.5f), {radius.left + 2.5f}, Color(1, 1, 1, 0.13f));
    canvas.rounded_rect(rect.grown(1.5f), {radius.left + 1.5f}, CUT_INK);
  }
  const bool shaded = shape == Shape::disc && fill.a == 1;
  FlatStyle flat = *this;
  if (shaded) flat.fill = fill.darkened(DISC_EDGE);
  flat.FlatStyle::draw(canvas, rect);
  const Rect inside{rect.position + Vec2{border.left, border.top}, rect.size - border.total()};
  if (inside.size.x < 1 || inside.size.y < 1) return;
  if (shaded) shade_disc(canvas, inside.grown(-0.5f), fill);
  if (shape != Shape::bar) return;
  band(canvas, inside, radius.left, 0, 0.45f, Color(1, 1, 1, 0.4f * fill.a), Color(1, 1, 1, 0));
  band(canvas, inside, radius.left, 0.6f, 1, Color(0, 0, 0, 0), Color(0, 0, 0, 0.3f * fill.a));
}

}  // namespace qm
