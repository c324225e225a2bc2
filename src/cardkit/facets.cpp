/*
 * Breaks shapes into triangles with a color at each corner and gathers them in one list, which
 * flush hands to the canvas and empties. Shapes therefore cover each other in the order of the
 * calls. Bevels take one flat color for each piece from a ramp, by how directly it faces the lamp,
 * while gradients are cut at their stops. The polygon helpers at the end make the outlines that
 * these methods take; inset and the bevels need corners that run clockwise on the screen, with y
 * pointing down.
 */
#include "cardkit/facets.h"

#include <cmath>

namespace qm {

namespace {

constexpr Color LIGHT_OF_LAMPS = Color::hex("fff4dc"), NIGHT_TINT = Color::hex("0a0418");

}  // namespace

// Needs at least two stops in rising order. In the metal ramp, 0.25 lies between the stops 0 and
// 0.5 and mixes their colors half and half; values beyond either end take the end's color.
Color Ramp::at(float facing) const {
  size_t i = 1;
  while (i + 1 < _at.size() && facing > _at[i]) ++i;
  const float share = std::clamp((facing - _at[i - 1]) / (_at[i] - _at[i - 1]), 0.0f, 1.0f);
  return _colors[i - 1].mixed(_colors[i], share);
}

Ramp Ramp::metal(Color c) {
  return {{-1, -0.5f, 0, 0.5f, 0.85f, 1},
          {c.darkened(0.79f), c.darkened(0.61f), c.darkened(0.3f), c.mixed(LIGHT_OF_LAMPS, 0.19f),
           c.mixed(LIGHT_OF_LAMPS, 0.56f), c.mixed(LIGHT_OF_LAMPS, 0.9f)}};
}
// The last two colors are equal, so a facet that faces the lamp almost directly is no brighter
// than one that does so fully.
Ramp Ramp::stone(Color c) {
  return {{-1, -0.4f, 0.2f, 0.7f, 0.99f, 1},
          {c.mixed(NIGHT_TINT, 0.66f), c.mixed(NIGHT_TINT, 0.4f), c, c.lightened(0.34f), c.lightened(0.68f),
           c.lightened(0.68f)}};
}

// Emptying the list keeps the next flush from drawing the same triangles twice.
void Facets::flush() {
  if (_vertices.empty()) return;
  _canvas.triangles(_vertices);
  _vertices.clear();
}

void Facets::_triangle(Vec2 a, Color ca, Vec2 b, Color cb, Vec2 c, Color cc) {
  _vertices.push_back({a, {}, ca}), _vertices.push_back({b, {}, cb}), _vertices.push_back({c, {}, cc});
}
void Facets::_quad(Vec2 a, Vec2 b, Vec2 c, Vec2 d, Color color) {
  _triangle(a, color, b, color, c, color), _triangle(a, color, c, color, d, color);
}

void Facets::fill(const Polygon& polygon, Color color) {
  for (size_t i = 2; i < polygon.size(); ++i) _triangle(polygon[0], color, polygon[i - 1], color, polygon[i], color);
}
// Fans out from `middle`, so the polygon may be concave as long as each corner can be seen from
// there.
void Facets::fill(const Polygon& polygon, Vec2 middle, Color color) {
  for (size_t i = 0; i < polygon.size(); ++i)
    _triangle(middle, color, polygon[i], color, polygon[(i + 1) % polygon.size()], color);
}
void Facets::glow(const Polygon& polygon, Vec2 middle, Color color) {
  // The rim keeps the hue and loses only its alpha, so the glow doesn't turn dark on its way out.
  const Color none = color.with_alpha(0);
  for (size_t i = 0; i < polygon.size(); ++i)
    _triangle(middle, color, polygon[i], none, polygon[(i + 1) % polygon.size()], none);
}

// Colors change evenly across a triangle, so one that spanned a stop would miss it; cutting at
// each stop makes the gradient exact. Fewer than two stops draw nothing.
void Facets::shade(const Polygon& convex, const std::vector<GradientStop>& by_y) {
  for (size_t i = 1; i < by_y.size(); ++i) {
    const Polygon part = between(convex, by_y[i - 1].at, by_y[i].at);
    for (size_t k = 2; k < part.size(); ++k)
      _triangle(part[0], color_at(by_y, part[0].y), part[k - 1], color_at(by_y, part[k - 1].y), part[k],
                color_at(by_y, part[k].y));
  }
}

// Corners are joined by index, so both polygons need the same number in the same order, as two
// insets of one outline have.
void Facets::ring(const Polygon& outer, const Polygon& inner, Color color) {
  for (size_t i = 0, n = outer.size(); i < n; ++i)
    _quad(outer[i], outer[(i + 1) % n], inner[(i + 1) % n], inner[i], color);
}
void Facets::shade_ring(const Polygon& outer, const Polygon& inner, const std::vector<GradientStop>& by_y) {
  for (size_t i = 0, n = outer.size(); i < n; ++i)
    shade({outer[i], outer[(i + 1) % n], inner[(i + 1) % n], inner[i]}, by_y);
}
void Facets::bevel(const Polygon& outer, const Polygon& inner, const Ramp& ramp, float sign) {
  for (size_t i = 0, n = outer.size(); i < n; ++i) {
    const Vec2 along = (outer[(i + 1) % n] - outer[i]).normalized();
    // The vector is the edge's outward normal: an upper edge running right, 1, 0, gives 0, -1,
    // which points up. A sign of -1 turns it inward, for a slope that falls toward the middle.
    _quad(outer[i], outer[(i + 1) % n], inner[(i + 1) % n], inner[i],
          ramp.at(sign * Vec2{along.y, -along.x}.dot(LAMP)));
  }
}
void Facets::pyramid(const Polygon& polygon, Vec2 middle, const Ramp& ramp) {
  bevel(polygon, Polygon(polygon.size(), middle), ramp, 1);
}

void Facets::rect(const Rect& r, Color color) {
  _quad(r.position, {r.right(), r.top()}, r.end(), {r.left(), r.bottom()}, color);
}

void Facets::line(const Polygon& points, float width, Color color) {
  std::vector<Vec2> side(points.size());
  for (size_t i = 0; i < points.size(); ++i) {
    // Each point takes its direction from its two neighbors, so adjoining pieces share their
    // corners and leave no gap at a bend. The first and last point have only one neighbor and use
    // themselves as the other.
    const Vec2 along = (points[std::min(i + 1, points.size() - 1)] - points[i > 0 ? i - 1 : 0]).normalized();
    side[i] = Vec2{along.y, -along.x} * (width / 2);
  }
  for (size_t i = 1; i < points.size(); ++i)
    _quad(points[i - 1] + side[i - 1], points[i] + side[i], points[i] - side[i], points[i - 1] - side[i - 1], color);
}

void Facets::disc(Vec2 center, float radius, Color color) { band(center, radius, 0, 0, 2 * PI, color); }

void Facets::band(Vec2 center, float outer, float inner, float from, float to, Color color) {
  // A full circle gets 32 pieces up to a radius of 6 and 64 above it; shorter arcs get their
  // share, but at least 3.
  const int pieces = std::max(3, static_cast<int>((to - from) / (2 * PI) * (outer > 6 ? 64 : 32)));
  for (int i = 0; i < pieces; ++i) {
    const Vec2 a = Vec2{1, 0}.rotated(from + (to - from) * i / pieces);
    const Vec2 b = Vec2{1, 0}.rotated(from + (to - from) * (i + 1) / pieces);
    if (inner > 0)
      _quad(center + a * outer, center + b * outer, center + b * inner, center + a * inner, color);
    else
      _triangle(center, color, center + a * outer, color, center + b * outer, color);
  }
}
void Facets::bevel_band(Vec2 center, float outer, float inner, const Ramp& ramp, float sign) {
  constexpr int PIECES = 48;
  for (int i = 0; i < PIECES; ++i) {
    const float from = 2 * PI * i / PIECES, to = 2 * PI * (i + 1) / PIECES;
    const Vec2 a = Vec2{1, 0}.rotated(from), b = Vec2{1, 0}.rotated(to);
    _quad(center + a * outer, center + b * outer, center + b * inner, center + a * inner,
          ramp.at(sign * Vec2{1, 0}.rotated((from + to) / 2).dot(LAMP)));
  }
}

// ---- Polygons ----

Polygon inset(const Polygon& convex, float by) {
  const size_t n = convex.size();
  Polygon moved(n);
  for (size_t i = 0; i < n; ++i) {
    const Vec2 before = (convex[i] - convex[(i + n - 1) % n]).normalized();
    const Vec2 after = (convex[(i + 1) % n] - convex[i]).normalized();
    const Vec2 a{-before.y, before.x}, b{-after.y, after.x};  // inward
    // Moves the corner so that both its edges shift by `by`. For a square's corner at 0, 0 the
    // normals are 1, 0 and 0, 1, their dot product is 0, and by = 2 gives 2, 2. On a straight run
    // the divisor is 2 and the shift stays `by`. A negative value grows the polygon.
    moved[i] = convex[i] + (a + b) * (by / (1 + a.dot(b)));
  }
  return moved;
}

Polygon placed(const Polygon& shape, Vec2 center, float half_width) {
  Polygon moved;
  moved.reserve(shape.size());
  for (Vec2 p : shape) moved.push_back(center + p * half_width);
  return moved;
}

// Cuts away what lies above `top`, then what lies below `bottom`; a polygon wholly outside comes
// back empty.
Polygon between(const Polygon& convex, float top, float bottom) {
  const auto cut = [](const Polygon& polygon, float y, float side) {
    Polygon kept;
    for (size_t i = 0; i < polygon.size(); ++i) {
      const Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
      const float da = (a.y - y) * side, db = (b.y - y) * side;
      if (da >= 0) kept.push_back(a);
      // Both tests are strict because a corner exactly on the line is already kept above and would
      // be added twice. An edge from y = 10 to 20 cut at 14 has da = -4 and db = 6, so the new
      // point lies 0.4 along it.
      if ((da > 0 && db < 0) || (da < 0 && db > 0)) kept.push_back(a.lerp(b, da / (da - db)));
    }
    return kept;
  };
  return cut(cut(convex, top, 1), bottom, -1);
}

// If no edge crosses y, left stays at 1e9 and right at -1e9, an empty span that no x falls into.
std::pair<float, float> span_at(const Polygon& convex, float y) {
  float left = 1e9f, right = -1e9f;
  for (size_t i = 0; i < convex.size(); ++i) {
    const Vec2 a = convex[i], b = convex[(i + 1) % convex.size()];
    // Level edges are skipped because they would divide by zero; their ends are found through the
    // edges next to them.
    if ((a.y - y) * (b.y - y) > 0 || a.y == b.y) continue;
    const float x = a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y);
    left = std::min(left, x), right = std::max(right, x);
  }
  return {left, right};
}

}  // namespace qm
