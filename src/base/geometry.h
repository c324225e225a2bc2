// Points, rectangles and 2D transforms. y grows downward, angles are radians and turn clockwise on screen.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

namespace qm {

inline constexpr float PI = 3.14159265f;

struct Vec2 {
  float x = 0, y = 0;
  constexpr Vec2() = default;
  constexpr Vec2(float x_, float y_) : x(x_), y(y_) {}
  constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
  constexpr Vec2 operator/(Vec2 o) const { return {x / o.x, y / o.y}; }
  constexpr Vec2 operator*(float s) const { return {x * s, y * s}; }
  constexpr Vec2 operator/(float s) const { return {x / s, y / s}; }
  constexpr Vec2 operator-() const { return {-x, -y}; }
  Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  Vec2& operator-=(Vec2 o) { return *this = *this - o; }
  constexpr bool operator==(const Vec2&) const = default;
  float length() const { return std::hypot(x, y); }
  Vec2 normalized() const {
    const float l = length();
    return l > 0 ? *this / l : Vec2{};
  }
  constexpr float dot(Vec2 o) const { return x * o.x + y * o.y; }
  constexpr float cross(Vec2 o) const { return x * o.y - y * o.x; }
  float angle() const { return std::atan2(y, x); }
  Vec2 rotated(float a) const {
    const float c = std::cos(a), s = std::sin(a);
    return {x * c - y * s, x * s + y * c};
  }
  constexpr Vec2 lerp(Vec2 to, float t) const { return *this + (to - *this) * t; }
};
constexpr Vec2 operator*(float s, Vec2 v) { return v * s; }

struct Rect {
  Vec2 position, size;
  constexpr Rect() = default;
  constexpr Rect(Vec2 p, Vec2 s) : position(p), size(s) {}
  constexpr Rect(float x, float y, float w, float h) : position(x, y), size(w, h) {}
  constexpr Vec2 end() const { return position + size; }
  constexpr Vec2 center() const { return position + size * 0.5f; }
  constexpr float left() const { return position.x; }
  constexpr float top() const { return position.y; }
  constexpr float right() const { return position.x + size.x; }
  constexpr float bottom() const { return position.y + size.y; }
  constexpr bool contains(Vec2 p) const { return p.x >= left() && p.y >= top() && p.x < right() && p.y < bottom(); }
  constexpr bool overlaps(const Rect& o) const {
    return left() < o.right() && o.left() < right() && top() < o.bottom() && o.top() < bottom();
  }
  constexpr Rect grown(float by) const { return {position - Vec2{by, by}, size + Vec2{2 * by, 2 * by}}; }
  constexpr Rect moved(Vec2 by) const { return {position + by, size}; }
  constexpr bool empty() const { return size.x <= 0 || size.y <= 0; }
  Rect merged(const Rect& o) const {
    const Vec2 a{std::min(left(), o.left()), std::min(top(), o.top())};
    return {a, Vec2{std::max(right(), o.right()), std::max(bottom(), o.bottom())} - a};
  }
  Rect clipped(const Rect& o) const {
    const Vec2 a{std::max(left(), o.left()), std::max(top(), o.top())};
    const Vec2 b{std::min(right(), o.right()), std::min(bottom(), o.bottom())};
    return {a, {std::max(0.0f, b.x - a.x), std::max(0.0f, b.y - a.y)}};
  }
  constexpr bool operator==(const Rect&) const = default;
};

// x' = x * axis_x + y * axis_y + origin
struct Transform2D {
  Vec2 axis_x{1, 0}, axis_y{0, 1}, origin;
  static Transform2D moved(Vec2 by) { return {{1, 0}, {0, 1}, by}; }
  static Transform2D scaled(Vec2 by) { return {{by.x, 0}, {0, by.y}, {}}; }
  static Transform2D rotated(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    return {{c, s}, {-s, c}, {}};
  }
  Vec2 operator*(Vec2 p) const { return axis_x * p.x + axis_y * p.y + origin; }
  Vec2 turn(Vec2 v) const { return axis_x * v.x + axis_y * v.y; }  // without the shift
  Transform2D operator*(const Transform2D& o) const { return {turn(o.axis_x), turn(o.axis_y), *this * o.origin}; }
  Transform2D inverse() const {
    const float det = axis_x.cross(axis_y);
    if (det == 0) return {{0, 0}, {0, 0}, {}};
    const Vec2 ax{axis_y.y / det, -axis_x.y / det}, ay{-axis_y.x / det, axis_x.x / det};
    return {ax, ay, -(ax * origin.x + ay * origin.y)};
  }
  Vec2 scale() const { return {axis_x.length(), axis_y.length()}; }
  bool axis_aligned() const { return axis_x.y == 0 && axis_y.x == 0; }
  // The smallest upright rectangle around a transformed one.
  Rect bounds(const Rect& r) const {
    const Vec2 a = *this * r.position, b = *this * Vec2{r.right(), r.top()};
    const Vec2 c = *this * r.end(), d = *this * Vec2{r.left(), r.bottom()};
    const Vec2 low{std::min({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y})};
    return {low, Vec2{std::max({a.x, b.x, c.x, d.x}), std::max({a.y, b.y, c.y, d.y})} - low};
  }
  constexpr bool operator==(const Transform2D&) const = default;
};

// Distances to the four sides: margins, borders, corner radii (left top, right top, right bottom, left bottom).
struct Sides {
  float left = 0, top = 0, right = 0, bottom = 0;
  constexpr Sides() = default;
  constexpr Sides(float all) : left(all), top(all), right(all), bottom(all) {}
  constexpr Sides(float x, float y) : left(x), top(y), right(x), bottom(y) {}
  constexpr Sides(float l, float t, float r, float b) : left(l), top(t), right(r), bottom(b) {}
  constexpr Vec2 total() const { return {left + right, top + bottom}; }
  constexpr bool operator==(const Sides&) const = default;
};

using Polygon = std::vector<Vec2>;

// The nearest whole number, halves away from zero.
inline float round_half_away(float value) { return std::round(value); }

}  // namespace qm
