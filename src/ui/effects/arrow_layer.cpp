/*
 * Keeps a list of arrows by key and draws them as animated curves. Setting a key again replaces
 * its arrow; update moves the clock and asks for a redraw while the list has entries. draw finds
 * the ends anew from the controls, the snap rectangle or the pointer, so nobody has to report a
 * movement. Ends are found in stage coordinates and converted to the layer's own just before
 * drawing.
 */
#include "ui/effects/arrow_layer.h"

#include <algorithm>

#include "scene/stage.h"
#include "ui/toolkit/fx.h"

namespace qm {

ArrowLayer::ArrowLayer() {
  pointer = Pointer::ignore;
  cover();
  updates(true);
}

// Finds the arrow or adds an empty one. The reference holds only until the list changes, so it
// must be used at once.
ArrowLayer::Arrow& ArrowLayer::_arrow(const std::string& key) {
  for (Arrow& arrow : _arrows)
    if (arrow.key == key) return arrow;
  _arrows.push_back({});
  _arrows.back().key = key;
  return _arrows.back();
}

void ArrowLayer::set_arrow(const std::string& key, Control& from, Control& to, Color color) {
  _arrow(key) = {key, from, to, false, nullptr, color};
}

void ArrowLayer::set_arrow_to_pointer(const std::string& key, Control& from, Color color, std::function<Rect()> snap) {
  _arrow(key) = {key, from, nullptr, true, std::move(snap), color};
}

void ArrowLayer::clear_arrow(std::string_view key) {
  // update asks for no redraw once the list is empty, so the removal of the last arrow has to do
  // it here.
  if (std::erase_if(_arrows, [&](const Arrow& arrow) { return arrow.key == key; })) redraw();
}

void ArrowLayer::clear_all() {
  _arrows.clear();
  redraw();
}

bool ArrowLayer::has_arrow(std::string_view key) const {
  return std::any_of(_arrows.begin(), _arrows.end(), [&](const Arrow& arrow) { return arrow.key == key; });
}

// Scales the way to the nearest edge. In a rectangle of 100 by 60, a point 200 to the right gives
// 50 / 200 = 0.25, which ends 50 from the center. The limit of 1 returns an inner point unchanged,
// and TINY prevents a division by zero on straight ways.
Vec2 ArrowLayer::edge_point(const Rect& rect, Vec2 toward) {
  constexpr float TINY = 0.001f;
  const Vec2 center = rect.center(), way = toward - center;
  if (way == Vec2()) return center;
  const float out =
      std::min(rect.size.x / 2 / std::max(std::abs(way.x), TINY), rect.size.y / 2 / std::max(std::abs(way.y), TINY));
  return center + way * std::min(out, 1.0f);
}

Vec2 ArrowLayer::bezier(Vec2 from, Vec2 control, Vec2 to, float t) {
  return from.lerp(control, t).lerp(control.lerp(to, t), t);
}

void ArrowLayer::update(double dt) {
  _time += dt;
  if (!_arrows.empty()) redraw();
}

void ArrowLayer::draw(Canvas& canvas) {
  const Transform2D to_own = global_transform().inverse();
  for (const Arrow& arrow : _arrows) {
    // An arrow with a hidden control is skipped but stays in the list, so it returns when the
    // control does.
    if (!arrow.from.shown() || (!arrow.to_pointer && !arrow.to.shown())) continue;
    const Rect from = Fx::rect_of(*arrow.from);
    Rect end;
    if (!arrow.to_pointer)
      end = Fx::rect_of(*arrow.to);
    else if (arrow.snap)
      end = arrow.snap();
    // The tail aims at the middle of the target, though the head stops at its edge. Without a
    // rectangle, a dragging finger goes before the pointer.
    const Vec2 target =
        !end.empty() || !arrow.to_pointer ? end.center() : pointer_override.value_or(Stage::get().pointer());
    const Vec2 head = end.empty() ? target : edge_point(end, from.center());
    _draw_arrow(canvas, to_own * edge_point(from, target), to_own * head, arrow.color, _time);
  }
}

// Drawn bottom to top: a glow, a dark edge, the body and its light; dots that run along; where it starts; its head.
void ArrowLayer::_draw_arrow(Canvas& canvas, Vec2 from, Vec2 to, Color color, double time) {
  constexpr float SHORTEST = 8, BEND = 0.22f, MOST_BEND = 110, HEAD = 26, WING = 13;
  constexpr int STEPS = 32, DOTS = 5;
  constexpr Color DARK{0.04f, 0.04f, 0.08f, 0.9f};
  const Vec2 way = to - from;
  const float length = way.length();
  // Also keeps the division by the length below from meeting zero.
  if (length < SHORTEST) return;
  Vec2 normal = Vec2(-way.y, way.x) / length;
  // Makes arrows bulge upward in both directions. One of 100 to the right has its control point 22
  // above the middle; the bend stops growing at a length of 500.
  if (normal.y > 0) normal = -normal;
  const Vec2 control = from.lerp(to, 0.5f) + normal * std::min(length * BEND, MOST_BEND);
  Polygon curve;
  for (int i = 0; i <= STEPS; ++i) curve.push_back(bezier(from, control, to, static_cast<float>(i) / STEPS));
  const Vec2 ahead = (to - control).normalized(), wing{-ahead.y, ahead.x}, base = to - ahead * HEAD;
  // The body ends inside the head: its wide strokes would stand out beside the tip.
  while (curve.size() > 2 && (to - curve.back()).length() < HEAD) curve.pop_back();
  // Reaches 2 into the head, so that no gap shows between them.
  if (length > HEAD) curve.push_back(base + ahead * 2);

  const std::pair<Color, float> strokes[] = {{color.with_alpha(0.16f), 16},
                                             {color.with_alpha(0.32f), 9},
                                             {DARK, 6.5f},
                                             {color, 4},
                                             {Color(1, 1, 1, 0.55f), 1.5f}};
  for (const auto& [tone, width] : strokes) canvas.polyline(curve, tone, width);
  for (int i = 0; i < DOTS; ++i) {
    // The dots run a fifth of the curve apart. The sine below fades them at both ends, which hides
    // the jump from 1 back to 0.
    const float t = static_cast<float>(std::fmod(time * 0.7 + static_cast<double>(i) / DOTS, 1.0));
    canvas.disc(bezier(from, control, to, t), 3.2f, Color(1, 1, 1, 0.95f * std::sin(t * PI)));
  }
  canvas.circle(from, 7, color, 3);
  canvas.disc(from, 3, Color(1, 1, 1, 0.9f));

  // The larger dark triangle goes first and leaves an edge around the colored one.
  canvas.polygon({to + ahead * 3, base + wing * (WING + 3) - ahead * 3, base - wing * (WING + 3) - ahead * 3}, DARK);
  canvas.polygon({to, base + wing * WING, base - wing * WING}, color);
}

}  // namespace qm
