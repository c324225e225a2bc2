/*
 * Paints the ink picture of a seat as a fan of triangles around its middle, so that any share of a
 * turn can be shown. The tweens only change fields and ask for a redraw; draw turns these into a
 * plain cover, an added glow and a streak that runs round. flow_in does not empty the ink at once,
 * so drain comes before it when a delay must pass unfilled.
 */
#include "ui/table/seat_ink3d.h"

#include <algorithm>
#include <cmath>

#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr Vec2 INK_SIZE{1.1f, 1.56f};

Color times(Color color, float strength) {
  return {color.r * strength, color.g * strength, color.b * strength, color.a};
}

// A point of the picture's edge, by shares of a turn from the top, clockwise
Vec2 edge_at(float turn) {
  const float angle = turn * 6.2831853f;
  const Vec2 way{std::sin(angle), -std::cos(angle)};
  // Stretches the circle to a square: an eighth of a turn, about (0.71, -0.71), becomes the corner
  // (1, -1).
  return way / std::max(std::abs(way.x), std::abs(way.y));
}

}  // namespace

SeatInk3D::SeatInk3D(const TableEye& eye, Vec3 middle) : _eye(eye), _middle(middle) {
  pointer = Pointer::ignore;
  cover();
}

void SeatInk3D::glow_to(Color color, float strength, double seconds, float cover) {
  if (_changing) _changing->stop();
  if (!Fx::tweens_on() || seconds <= 0 || !in_tree()) {
    _color = color, _strength = strength, _cover = cover;
    return redraw();
  }
  // The change starts from the values shown now, so stopping an unfinished one makes no jump.
  const Color from = _color;
  const float weak = _strength, bare = _cover;
  _changing = make_tween(*this);
  _changing->each(seconds, [this, from, weak, bare, color, strength, cover](float t) {
    _color = from.mixed(color, t);
    _strength = weak + (strength - weak) * t, _cover = bare + (cover - bare) * t;
    redraw();
  });
}

void SeatInk3D::run_around(Color color, double seconds) {
  if (!Fx::flights_on() || !in_tree()) return;
  if (_running) _running->stop();
  _runner = color;
  _running = make_tween(*this);
  // Going 0.35 past the full turn lets the tail, which is as long, run out: at 1.2 the streak
  // covers 0.85 to 1.
  _running->each(seconds, 0, 1.35f, [this](float t) { _run = t, redraw(); }).call([this] { _run = 0, redraw(); });
}

void SeatInk3D::drain() { _filled = 0, redraw(); }

void SeatInk3D::flow_in(double delay, double seconds) {
  if (!Fx::flights_on()) {
    _filled = 1;
    return redraw();
  }
  Tween& flow = tween(*this);
  if (delay > 0) flow.wait(delay);
  flow.each(seconds, [this](float t) { _filled = t, redraw(); }).curve(Curve::quad_out);
}

void SeatInk3D::_add_ink(std::vector<Vertex>& corners, Color light, float from, float to) const {
  constexpr float STEP = 0.125f;  // the corners of the picture lie on whole steps
  const auto at = [&](Vec2 way) {
    return _eye.see(_middle + Vec3(way.x * INK_SIZE.x, 0, way.y * INK_SIZE.y) / 2.0f, (way + Vec2{1, 1}) / 2, light);
  };
  for (float turn = from; turn < to - 0.0001f;) {
    // Goes to the next multiple of 0.125, so from 0.3 to 0.375. The small addend keeps rounding
    // from yielding a wedge of almost no width.
    const float next = std::min((std::floor(turn / STEP + 0.001f) + 1) * STEP, to);
    for (const Vec2 way : {Vec2{0, 0}, edge_at(turn), edge_at(next)}) corners.push_back(at(way));
    turn = next;
  }
}

void SeatInk3D::draw(Canvas& canvas) {
  constexpr float TAIL = 0.35f;  // of a turn
  const TextureRef ink = Texture::load("assets/ui/table/ink.webp");
  std::vector<Vertex> corners;
  if (_cover > 0) {
    _add_ink(corners, _color.with_alpha(_cover), 0, _filled);
    // Drawn apart, and the list emptied, since the light that follows uses another blend.
    canvas.triangles(std::exchange(corners, {}), ink);
  }
  if (_strength > 0 && _filled > 0) _add_ink(corners, times(_color, _strength), 0, _filled);
  if (_run > 0) _add_ink(corners, times(_runner, 1.4f), std::max(_run - TAIL, 0.0f), std::min(_run, 1.0f));
  if (!corners.empty()) canvas.triangles(corners, ink, Blend::add);
}

}  // namespace qm
