#include "ui/menu/table_cloth.h"

#include <cmath>

#include "cardkit/livery.h"
#include "cardkit/stones.h"
#include "ui/menu/menu_table.h"

namespace qm {

namespace {

constexpr float USUAL_RADIUS = 182,
                USUAL_PLACE = 382;  // of a stone, and half as wide as the place for a hand: in a wide window
constexpr float STUD = 9;

void draw_stud(Canvas& canvas, Vec2 at, float half) {
  Facets facets(canvas);
  Stones::diamond(facets, at, half, Livery::gold());
}

}  // namespace

TableCloth::TableCloth() {
  name = "TableCloth";
  pointer = Pointer::ignore;
  cover();
}

void TableCloth::show_stones(Vec2 play, float radius, std::vector<Vec2> around) {
  _play = play, _radius = radius, _around = std::move(around);
  redraw();
}

void TableCloth::show_place(Vec2 middle, Vec2 half, float bow) {
  _place = middle, _half = half, _bow = bow;
  redraw();
}

void TableCloth::draw_light(Canvas& canvas, Vec2 at, float radius, float strength, Blend blend) {
  static const TextureRef GLOW = radial_gradient({{0, {1, 1, 1, 1}},
                                                  {0.35f, {1, 1, 1, 0.85f}},
                                                  {0.6f, {1, 1, 1, 0.55f}},
                                                  {0.8f, {1, 1, 1, 0.2f}},
                                                  {1, {1, 1, 1, 0}}});
  canvas.picture(GLOW, {at - Vec2(radius, radius), Vec2(radius, radius) * 2}, LIGHT.with_alpha(strength), blend);
}

void TableCloth::draw(Canvas& canvas) {
  constexpr float REACH = 1.8f;  // of the light, in radii of a stone
  if (_radius <= 0) return;
  draw_light(canvas, _play, _radius * REACH, 0.8f, Blend::normal);
  _draw_brass(canvas);
  for (const Vec2 stone : _around) _draw_shadow(canvas, stone);
  if (_half.x > 0) _draw_place(canvas);
}

// It falls away from Play and ends softly.
void TableCloth::_draw_shadow(Canvas& canvas, Vec2 stone) const {
  constexpr Color DARK = Color::hex("010605").with_alpha(0.78f);
  const float away = _radius / 6, soft = _radius / 12;
  const Vec2 middle = stone + (stone - _play).normalized() * away;
  const Polygon inner = MenuTable::hex_points(middle, _radius - soft),
                outer = MenuTable::hex_points(middle, _radius + soft * 1.5f);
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

// Lines between the stones, away from Play
void TableCloth::_draw_brass(Canvas& canvas) const {
  constexpr float FROM = 1.12f, TO = 2.56f;
  const float zoom = _radius / USUAL_RADIUS;
  for (int i = 0; i < MenuTable::PLACES; ++i) {
    const Vec2 way = Vec2(0, -1).rotated(static_cast<float>(i) * 3.14159265f / 3);
    const Vec2 from = _play + way * (_radius * FROM), to = _play + way * (_radius * TO);
    canvas.line(from, to, Livery::CUT, 7 * zoom);
    canvas.line(from, to, Livery::GOLD, 3 * zoom);
    draw_stud(canvas, to, STUD * zoom);
  }
}

void TableCloth::_draw_place(Canvas& canvas) const {
  constexpr int LINES = 49, BRIGHT = 6;
  constexpr float NARROWER = 0.94f;  // at its foot
  const float zoom = _half.x / USUAL_PLACE, outside = 8 * zoom;
  const auto point = [this](float share, bool foot, float out = 0) {  // share: -1 to 1 from left to right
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
  field.insert(field.end(), foot.rbegin(), foot.rend());
  canvas.polygon(field, Color::hex("02100c").with_alpha(0.5f));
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
