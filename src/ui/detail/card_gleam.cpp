#include "ui/detail/card_gleam.h"

#include <cmath>
#include <numbers>

#include "ui/cards/card_frame.h"

namespace qm {

namespace {

constexpr double EVERY = 6, LASTS = 0.9, FIRST = 1.5;  // seconds

// The part of a convex outline on one side of a line: where `across` is at most `limit`.
Polygon cut(const Polygon& outline, Vec2 across, float limit) {
  Polygon rest;
  for (size_t i = 0; i < outline.size(); ++i) {
    const Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
    const float from = a.dot(across) - limit, to = b.dot(across) - limit;
    if (from <= 0) rest.push_back(a);
    if ((from < 0) != (to < 0) && from != to) rest.push_back(a + (b - a) * (from / (from - to)));
  }
  return rest;
}

}  // namespace

CardGleam::CardGleam() : _time(EVERY - FIRST) {
  name = "Gleam";
  pointer = Pointer::ignore;
  blend = Blend::add;
  updates(true);
}

void CardGleam::update(double dt) {
  _time = std::fmod(_time + dt, EVERY);
  const float way = _time < LASTS ? static_cast<float>(_time / LASTS) : 1;
  if (way == _way) return;
  _way = way;
  redraw();
}

void CardGleam::draw(Canvas& canvas) {
  if (_way >= 1) return;
  constexpr float LEANS = 28 * std::numbers::pi_v<float> / 180, WIDE = 40, APART = 20, INSET = 5;
  constexpr int STRIPS = 8;
  constexpr Color LIGHT = Color::hex("ffe8b4");
  const Vec2 across = Vec2(1, 0).rotated(LEANS), box = size() - Vec2(2 * INSET, 2 * INSET);
  Polygon outline = CardFrame::pentagon(box);
  for (Vec2& point : outline) point = point + Vec2(INSET, INSET);
  const float last = size().dot(across) + 2 * WIDE + APART, front = _way * last;
  const auto band = [&](float head, float strength) {  // brightest at its front edge
    for (int i = 0; i < STRIPS; ++i) {
      const float begins = head - WIDE * static_cast<float>(i) / STRIPS, ends = begins - WIDE / STRIPS;
      const Polygon strip = cut(cut(outline, across, begins), across * -1, -ends);
      if (strip.size() >= 3) canvas.polygon(strip, LIGHT.with_alpha(strength * (1 - static_cast<float>(i) / STRIPS)));
    }
  };
  band(front, 0.34f);
  band(front - WIDE - APART, 0.17f);
}

}  // namespace qm
