/*
 * Paints the cloth from two sets of measures, one from show_stones() and one from show_place(),
 * and draws nothing itself before the first has given a radius. Line widths and studs grow with
 * these measures. The light and the shadows are child controls with their own drawing:
 * show_stones() places them, and press() moves one shadow without a redraw of the brass.
 */
#include "ui/menu/table_cloth.h"

#include <cmath>

#include "cardkit/livery.h"
#include "cardkit/stones.h"
#include "scene/tween.h"
#include "ui/menu/menu_table.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

namespace {

constexpr float USUAL_RADIUS = 182,
                USUAL_PLACE = 382;  // radius of a stone and half the width of the hand's place, in a wide window
constexpr float STUD = 9;

void draw_stud(Canvas& canvas, Vec2 at, float half) {
  Facets facets(canvas);
  Stones::diamond(facets, at, half, Livery::gold());
}

}  // namespace

// A stone's soft shadow, on the side away from Play
class TableCloth::Shadow : public Control {
 public:
  Shadow() { pointer = Pointer::ignore; }
  // `way` is the unit vector from Play to the stone. For a radius of 182 the middle of the shadow
  // lies 30 units further out, and its square reaches 205 to each side, just enough for the soft
  // rim in draw().
  void fall(Vec2 stone, Vec2 way, float radius) {
    _way = way, _radius = radius;
    const float reach = radius + _soft() * 1.5f;
    set_rect({stone + way * (radius * FAR) - Vec2(reach, reach), Vec2(reach, reach) * 2});
    redraw();
  }
  void sink(bool down) {
    constexpr float NEAR = 0.066f;
    // The shift is relative to the place set by fall(): pressed, a stone of radius 182 pulls its
    // shadow back by 0.099 radii, or 18 units, and letting go returns it to zero.
    const Vec2 nearer = down ? _way * (_radius * (NEAR - FAR)) : Vec2();
    if (UIMotion::enabled()) tween(*this).to(UIMotion::PRESS_TIME, shift_of(*this), nearer);
  }
  void draw(Canvas& canvas) override {
    constexpr Color DARK = Color::hex("010605").with_alpha(0.78f);
    // Full darkness ends a little inside the stone's edge and fades out over a ring of six quads,
    // each made of two triangles.
    const Polygon inner = MenuTable::hex_points(size() / 2, _radius - _soft()),
                  outer = MenuTable::hex_points(size() / 2, _radius + _soft() * 1.5f);
    std::vector<Vertex> rim;
    const Color gone = DARK.with_alpha(0);
    for (int i = 0; i < 6; ++i) {
      const Vertex a{inner[i], {}, DARK}, b{inner[(i + 1) % 6], {}, DARK}, c{outer[(i + 1) % 6], {}, gone},
          d{outer[i], {}, gone};
      for (const Vertex& corner : {a, b, c, a, c, d}) rim.push_back(corner);
    }
    Facets(canvas).fill(inner, DARK);
    canvas.triangles(rim);
  }

 private:
  static constexpr float FAR = 0.165f;  // in radii of the stone
  float _soft() const { return _radius / 12; }
  Vec2 _way;
  float _radius = 0;
};

TableCloth::TableCloth() {
  constexpr float REACH = 1.8f;  // in radii of a stone
  name = "TableCloth";
  pointer = Pointer::ignore;
  cover();
  glow = &add<Control>();
  glow->pointer = Pointer::ignore;
  // Keeps the light below the brass and the printed place, which the cloth itself draws.
  glow->behind_parent = true;
  glow->cover();
  // Reads the members at the time of drawing, so new stones need a redraw of `glow` as well as of
  // the cloth.
  glow->on_draw.connect([this](Canvas& canvas) { draw_light(canvas, _play, _radius * REACH, 0.8f, Blend::normal); });
}

void TableCloth::show_stones(Vec2 play, float radius, const std::vector<Vec2>& around) {
  _play = play, _radius = radius;
  while (_shadows.size() < around.size()) _shadows.push_back(&add<Shadow>());
  // Shadow i belongs to stone i of `around`. Shadows are kept and placed anew at the next call.
  for (size_t i = 0; i < around.size(); ++i) _shadows[i]->fall(around[i], (around[i] - play).normalized(), radius);
  glow->redraw();
  redraw();
}

// `stone` is an index into the last `around`, so show_stones() has to come first.
void TableCloth::press(size_t stone, bool down) { _shadows[stone]->sink(down); }

void TableCloth::show_place(Vec2 middle, Vec2 half, float bow) {
  _place = middle, _half = half, _bow = bow;
  redraw();
}

void TableCloth::draw_light(Canvas& canvas, Vec2 at, float radius, float strength, Blend blend) {
  // Made once in white; LIGHT and `strength` tint it at each use.
  static const TextureRef GLOW = radial_gradient({{0, {1, 1, 1, 1}},
                                                  {0.35f, {1, 1, 1, 0.85f}},
                                                  {0.6f, {1, 1, 1, 0.55f}},
                                                  {0.8f, {1, 1, 1, 0.2f}},
                                                  {1, {1, 1, 1, 0}}});
  canvas.picture(GLOW, {at - Vec2(radius, radius), Vec2(radius, radius) * 2}, LIGHT.with_alpha(strength), blend);
}

void TableCloth::draw(Canvas& canvas) {
  if (_radius <= 0) return;
  _draw_brass(canvas);
  if (_half.x > 0) _draw_place(canvas);
}

// Lines between the stones, away from Play
void TableCloth::_draw_brass(Canvas& canvas) const {
  constexpr float FROM = 1.12f, TO = 2.45f;
  const float zoom = _radius / USUAL_RADIUS;
  for (int i = 0; i < 6; ++i) {
    // Starts straight up and goes on by 60 degrees. With a radius of 182 each line runs from 204
    // to 446 units from Play, with a wider dark line below as its edge.
    const Vec2 way = Vec2(0, -1).rotated(static_cast<float>(i) * 3.14159265f / 3);
    const Vec2 from = _play + way * (_radius * FROM), to = _play + way * (_radius * TO);
    canvas.line(from, to, Livery::CUT, 7 * zoom);
    canvas.line(from, to, Livery::GOLD, 3 * zoom);
    draw_stud(canvas, to, STUD * zoom);
  }
}

void TableCloth::_draw_place(Canvas& canvas) const {
  // An odd number, so that arc[24] has a share of exactly 0 and the middle stud sits on the
  // middle.
  constexpr int LINES = 49, BRIGHT = 6;
  constexpr float NARROWER = 0.94f;  // at its foot
  const float zoom = _half.x / USUAL_PLACE, outside = 8 * zoom;
  const auto point = [this](float share, bool foot, float out = 0) {  // share: -1 to 1 from left to right
    // The bow is added toward the ends, since y grows downward: with half.y 100 and a bow of 30,
    // the top edge is at -100 in the middle and -70 at its corners.
    const float y = (foot ? _half.y + out : -_half.y - out) + _bow * share * share;
    return _place + Vec2(_half.x * share * (foot ? NARROWER : 1), y);
  };
  Polygon top, foot, above, below;
  for (int i = 0; i < LINES; ++i) {
    const float share = 2 * static_cast<float>(i) / (LINES - 1) - 1;
    top.push_back(point(share, false)), foot.push_back(point(share, true));
    above.push_back(point(share, false, outside)), below.push_back(point(share, true, outside));
  }
  Polygon field = top;
  // The foot is appended from right to left; in its own order the outline would cross itself.
  field.insert(field.end(), foot.rbegin(), foot.rend());
  canvas.polygon(field, Color::hex("02100c").with_alpha(0.5f));
  // Leaves out both ends, where the outline is drawn.
  for (int i = 1; i + 1 < LINES; ++i)
    canvas.line(top[i], foot[i], Livery::GOLD.with_alpha(i % BRIGHT == 0 ? 0.34f : 0.17f), 1);
  canvas.polyline(field, Livery::GOLD, 2.8f * zoom, true);
  canvas.polyline(above, Livery::GOLD.with_alpha(0.6f), 1.2f);
  canvas.polyline(below, Livery::GOLD.with_alpha(0.6f), 1.2f);
  for (const Polygon& arc : {top, foot}) {
    for (const Vec2 end : {arc.front(), arc.back()}) draw_stud(canvas, end, 7 * zoom);
    draw_stud(canvas, arc[LINES / 2], STUD * zoom);
  }
}

}  // namespace qm
