// A brush for cut metal and stones: flat facets, colored by the direction that they face. Triangles are collected and
// reach the canvas in one batch. Their edges are not smoothed, so draw them into a smoothed target (see compose).
#pragma once

#include <array>
#include <vector>

#include "base/color.h"
#include "base/geometry.h"
#include "scene/canvas.h"

namespace qm {

// The colors of a facet, from turned away from the lamp to facing it.
class Ramp {
 public:
  constexpr Ramp(std::array<float, 6> at, std::array<Color, 6> colors) : _at(at), _colors(colors) {}
  static Ramp metal(Color color);  // for a metal that has no ramp of its own
  static Ramp stone(Color color);
  Color at(float facing) const;

 private:
  std::array<float, 6> _at;
  std::array<Color, 6> _colors;
};

class Facets {
 public:
  static constexpr Vec2 LAMP{-0.55f, -0.835f};  // up and to the left

  explicit Facets(Canvas& canvas) : _canvas(canvas) {}
  ~Facets() { flush(); }
  Canvas& canvas() { return flush(), _canvas; }  // to draw above everything so far

  // Polygons run clockwise on the screen. Every point must be visible from `middle`, or from the first point.
  void fill(const Polygon& polygon, Color color);
  void fill(const Polygon& polygon, Vec2 middle, Color color);
  void glow(const Polygon& polygon, Vec2 middle, Color color);               // fades out toward the edge
  void shade(const Polygon& convex, const std::vector<GradientStop>& by_y);  // `at` is a height
  void ring(const Polygon& outer, const Polygon& inner, Color color);
  void shade_ring(const Polygon& outer, const Polygon& inner, const std::vector<GradientStop>& by_y);
  void bevel(const Polygon& outer, const Polygon& inner, const Ramp& ramp, float sign);
  void pyramid(const Polygon& polygon, Vec2 middle, const Ramp& ramp);
  void rect(const Rect& rect, Color color);
  void line(const Polygon& points, float width, Color color);
  void disc(Vec2 center, float radius, Color color);
  // Angles in radians from the right, clockwise
  void band(Vec2 center, float outer, float inner, float from, float to, Color color);
  void bevel_band(Vec2 center, float outer, float inner, const Ramp& ramp, float sign);

  void flush();

 private:
  void _triangle(Vec2 a, Color ca, Vec2 b, Color cb, Vec2 c, Color cc);
  void _quad(Vec2 a, Vec2 b, Vec2 c, Vec2 d, Color color);
  Canvas& _canvas;
  std::vector<Vertex> _vertices;
};

// Polygon helpers for convex outlines
Polygon inset(const Polygon& convex, float by);                       // every edge moved inward; outward when below 0
Polygon placed(const Polygon& shape, Vec2 center, float half_width);  // a shape drawn around (0, 0)
Polygon between(const Polygon& convex, float top, float bottom);      // the part between two heights
std::pair<float, float> span_at(const Polygon& convex, float y);      // left and right end at a height

}  // namespace qm
