/*
 * Makes and measures polygons and cuts them into triangles. Growing, clipping and untangling go
 * through the Clipper library, with points turned into whole numbers on the way in and back on the
 * way out. The other functions work on the float points directly. An outline is not closed by
 * repeating its first point.
 */
#include <polyclipping/clipper.hpp>

#include "scene/canvas.h"

namespace qm::shapes {

namespace {

// Points are thus rounded to 1/1024: 0.3 goes in as 307 and comes back as about 0.2998.
constexpr double UNITS = 1024;  // the clipping library counts in whole numbers

ClipperLib::Path to_library(const Polygon& polygon) {
  ClipperLib::Path path;
  path.reserve(polygon.size());
  for (Vec2 p : polygon) path.emplace_back(std::llround(p.x * UNITS), std::llround(p.y * UNITS));
  return path;
}

Polygon from_library(const ClipperLib::Path& path) {
  Polygon polygon;
  polygon.reserve(path.size());
  for (const auto& p : path) polygon.emplace_back(static_cast<float>(p.X / UNITS), static_cast<float>(p.Y / UNITS));
  return polygon;
}

// Twice the signed area of the triangle; its sign tells which way the corner turns, and 0 means a
// straight line.
float turn(Vec2 a, Vec2 b, Vec2 c) { return (b - a).cross(c - a); }

}  // namespace

// The sign gives the direction. (0, 0), (2, 0), (2, 1), (0, 1) sums to 4 and gives 2; the reverse
// order gives -2.
float signed_area(const Polygon& polygon) {
  float sum = 0;
  for (size_t i = 0; i < polygon.size(); ++i) sum += polygon[i].cross(polygon[(i + 1) % polygon.size()]);
  return sum / 2;
}

bool contains(const Polygon& polygon, Vec2 point) {
  bool inside = false;
  for (size_t i = 0, last = polygon.size() - 1; i < polygon.size(); last = i++) {
    const Vec2 a = polygon[i], b = polygon[last];
    // Counts the edges to the right of the point; an odd number means inside. The first test takes
    // a corner shared by two edges for one of them only, and keeps level edges from dividing by
    // zero.
    if ((a.y > point.y) != (b.y > point.y) && point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x)
      inside = !inside;
  }
  return inside;
}

// A negative `by` shrinks. The outline may then fall apart or vanish, hence a list.
std::vector<Polygon> grown(const Polygon& polygon, float by, bool round_joins) {
  if (polygon.size() < 3) return {};
  ClipperLib::Path path = to_library(polygon);
  if (!ClipperLib::Orientation(path)) ClipperLib::ReversePath(path);
  ClipperLib::ClipperOffset offset(4.0, 0.05 * UNITS);
  offset.AddPath(path, round_joins ? ClipperLib::jtRound : ClipperLib::jtMiter, ClipperLib::etClosedPolygon);
  ClipperLib::Paths result;
  offset.Execute(result, by * UNITS);
  std::vector<Polygon> all;
  for (const auto& grown_path : result) {
    all.push_back(from_library(grown_path));
    // The path may have been reversed for the library, so results are turned back to the direction
    // of the input.
    if ((signed_area(all.back()) < 0) != (signed_area(polygon) < 0)) std::reverse(all.back().begin(), all.back().end());
  }
  return all;
}

Polygon clipped_band(const Polygon& band, const Polygon& outline) {
  ClipperLib::Clipper clipper;
  ClipperLib::Paths result;
  if (band.size() < 3 || outline.size() < 3) return {};
  clipper.AddPath(to_library(outline), ClipperLib::ptSubject, true);
  clipper.AddPath(to_library(band), ClipperLib::ptClip, true);
  clipper.Execute(ClipperLib::ctIntersection, result, ClipperLib::pftNonZero, ClipperLib::pftNonZero);
  Polygon largest;
  for (const auto& path : result) {
    Polygon piece = from_library(path);
    // Only the largest piece is kept. The area is compared without its sign, which depends on
    // direction.
    if (largest.empty() || std::abs(signed_area(piece)) > std::abs(signed_area(largest))) largest = std::move(piece);
  }
  return largest;
}

Polygon ellipse(const Rect& box, int points) {
  Polygon polygon;
  for (int i = 0; i < points; ++i) {
    const float angle = 2 * PI * i / points;
    polygon.push_back(box.center() + Vec2{std::cos(angle), std::sin(angle)} * box.size * 0.5f);
  }
  return polygon;
}

Polygon rounded(const Rect& box, const Sides& radii, int points_a_corner) {
  // Keeps the arcs from overlapping: in a box of 100 x 20 a radius of 30 becomes 10.
  const float most = std::min(box.size.x, box.size.y) / 2;
  // The sides stand for corners here: left is top left, top is top right, right is bottom right,
  // bottom is bottom left.
  const float r[4] = {std::min(radii.left, most), std::min(radii.top, most), std::min(radii.right, most),
                      std::min(radii.bottom, most)};
  const Vec2 middles[4] = {{box.left() + r[0], box.top() + r[0]},
                           {box.right() - r[1], box.top() + r[1]},
                           {box.right() - r[2], box.bottom() - r[2]},
                           {box.left() + r[3], box.bottom() - r[3]}};
  Polygon polygon;
  for (int corner = 0; corner < 4; ++corner) {
    // An arc needs two points, as the angle divides by points - 1. A sharp corner is one point.
    const int points = r[corner] > 0 ? std::max(points_a_corner, 2) : 1;
    for (int i = 0; i < points; ++i) {
      const float angle = PI + PI / 2 * (corner + (points > 1 ? float(i) / (points - 1) : 0));
      polygon.push_back(middles[corner] + Vec2{std::cos(angle), std::sin(angle)} * r[corner]);
    }
  }
  return polygon;
}

// Cuts off one ear after the other: a corner that turns outward and holds no other corner.
bool triangulate(const Polygon& polygon, std::vector<uint32_t>& indices) {
  // Lets the same tests serve outlines of either direction.
  const float side = signed_area(polygon) < 0 ? -1.0f : 1.0f;
  // Triangles are appended; on failure only those added here are taken away again.
  const size_t first = indices.size();
  std::vector<uint32_t> left(polygon.size());
  for (uint32_t i = 0; i < left.size(); ++i) left[i] = i;

  const auto is_ear = [&](size_t at) {
    const Vec2 a = polygon[left[(at + left.size() - 1) % left.size()]], b = polygon[left[at]];
    const Vec2 c = polygon[left[(at + 1) % left.size()]];
    if (side * turn(a, b, c) < 0) return false;
    for (uint32_t other : left) {
      const Vec2 p = polygon[other];
      // Compared by value, so that a repeated point does not block the ear it touches.
      if (p == a || p == b || p == c) continue;
      if (side * turn(a, b, p) >= 0 && side * turn(b, c, p) >= 0 && side * turn(c, a, p) >= 0) return false;
    }
    return true;
  };

  size_t at = 0, tried = 0;
  while (left.size() > 3) {
    // Every corner left has been tried since the last cut and none is an ear.
    if (tried > left.size()) {
      indices.resize(first);
      return false;
    }
    if (!is_ear(at)) {
      at = (at + 1) % left.size(), ++tried;
      continue;
    }
    const size_t size = left.size();
    indices.insert(indices.end(), {left[(at + size - 1) % size], left[at], left[(at + 1) % size]});
    left.erase(left.begin() + at);
    // With corners 0 to 5 of a hexagon this cuts 0, 2 and 4, and leaves the triangle 1, 3, 5.
    at = (at + 1) % left.size(), tried = 0;  // leaves a corner out, so that a round shape gives no needles
  }
  if (left.size() == 3) indices.insert(indices.end(), {left[0], left[1], left[2]});

  // An outline that crosses itself encloses less than its triangles cover.
  float covered = 0;
  for (size_t i = first; i < indices.size(); i += 3)
    covered += std::abs(turn(polygon[indices[i]], polygon[indices[i + 1]], polygon[indices[i + 2]])) / 2;
  // The margin allows for rounding. The halves of a bow tie cancel out to area 0, so its triangles
  // exceed the limit and it is refused.
  if (covered <= std::abs(signed_area(polygon)) * 1.01f + 0.01f) return true;
  indices.resize(first);
  return false;
}

// Splits an outline where it crosses itself. Unlike grown(), it leaves the pieces in the direction
// the library gives them.
std::vector<Polygon> untangled(const Polygon& polygon) {
  ClipperLib::Paths result;
  ClipperLib::SimplifyPolygon(to_library(polygon), result, ClipperLib::pftNonZero);
  std::vector<Polygon> pieces;
  for (const auto& path : result) pieces.push_back(from_library(path));
  return pieces;
}

}  // namespace qm::shapes
