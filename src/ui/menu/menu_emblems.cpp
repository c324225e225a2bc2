/*
 * Draws a line emblem for each menu entry. The figures are written in units around a center, and
 * Pen turns them into canvas positions, so one figure serves any size. draw_emblem picks the
 * figure by the entry's name; the Emblem control calls it with a unit taken from its own size.
 */
#include "ui/menu/menu_table.h"

#include <algorithm>
#include <utility>

namespace qm {

namespace {

constexpr float LEAST_LINE = 2;

// Draws in units around a point.
class Pen {
 public:
  // The line width grows with the unit but not below LEAST_LINE, so small emblems stay visible.
  Pen(Canvas& canvas, Vec2 at, float unit, Color ink, float line)
      : _canvas(canvas), _at(at), _unit(unit), _width(std::max(LEAST_LINE, line * unit)), _ink(ink) {}

  // Takes the points by value, as they are converted in place.
  void line(Polygon points) {
    for (Vec2& point : points) point = _at + point * _unit;
    _canvas.polyline(points, _ink, _width, false, true);
  }
  void box(float x, float y, float width, float height) {
    line({{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}, {x, y}});
  }
  // `width` is a factor on the pen's line width, applied after the lower limit.
  void arc(Vec2 middle, float radius, int segments, float from = 0, float to = 2 * PI, float width = 1) {
    _canvas.arc(_at + middle * _unit, radius * _unit, from, to, _ink, _width * width, segments);
  }

 private:
  Canvas& _canvas;
  Vec2 _at;
  float _unit, _width;
  Color _ink;
};

void swords(Pen& pen) {
  // The second sword is the first with x negated.
  for (const float side : {-1.0f, 1.0f}) {
    pen.line({{0.9f * side, -0.9f}, {-0.55f * side, 0.55f}});
    pen.line({{-0.75f * side, 0.2f}, {-0.2f * side, 0.75f}});
    pen.line({{-0.55f * side, 0.55f}, {-0.85f * side, 0.85f}});
  }
}

void four_cards(Pen& pen) {
  // The gaps are equal both ways: the left cards end at -0.85 + 0.75 = -0.1 and the right ones
  // start at 0.1.
  for (const Vec2 corner : {Vec2(-0.85f, -0.9f), Vec2(-0.85f, 0.1f), Vec2(0.1f, -0.9f), Vec2(0.1f, 0.1f)})
    pen.box(corner.x, corner.y, 0.75f, 0.8f);
}

void coin(Pen& pen) {
  pen.arc({}, 0.9f, 40);
  pen.arc({}, 0.55f, 32, 0, 2 * PI, 0.7f);
  pen.line({{0, -0.3f}, {0.26f, 0}, {0, 0.3f}, {-0.26f, 0}, {0, -0.3f}});
}

void flag(Pen& pen) {
  pen.line({{-0.7f, 1}, {-0.7f, -0.95f}});
  pen.line({{-0.7f, -0.9f}, {0.8f, -0.9f}, {0.45f, -0.4f}, {0.8f, 0.1f}, {-0.7f, 0.1f}});
}

// After closing the outline at the top middle, the stroke runs down to draw the spine.
void book(Pen& pen) {
  pen.line({{0, -0.55f},
            {-0.95f, -0.8f},
            {-0.95f, 0.65f},
            {0, 0.9f},
            {0.95f, 0.65f},
            {0.95f, -0.8f},
            {0, -0.55f},
            {0, 0.9f}});
}

void bust(Pen& pen) {
  pen.arc({0, -0.4f}, 0.42f, 32);
  // With y pointing down, PI to 2 PI is the upper half of the circle: the shoulders.
  pen.arc({0, 0.95f}, 0.82f, 32, PI, 2 * PI);
}

void two_cards(Pen& pen) {
  pen.line({{-0.95f, -0.55f}, {-0.2f, -0.8f}, {0.2f, 0.55f}, {-0.55f, 0.8f}, {-0.95f, -0.55f}});
  pen.box(0, -0.9f, 0.8f, 1.5f);
}

constexpr std::pair<std::string_view, void (*)(Pen&)> EMBLEMS[] = {
    {"PlayButton", swords},   {"CollectionButton", four_cards}, {"ShopButton", coin},
    {"MissionsButton", flag}, {"GlossaryButton", book},         {"ProfileButton", bust}};

}  // namespace

void MenuTable::draw_emblem(Canvas& canvas, std::string_view entry, Vec2 at, float unit, Color ink, float line) {
  Pen pen(canvas, at, unit, ink, line);
  for (const auto& [name, draw] : EMBLEMS)
    if (name == entry) return draw(pen);
  // Any entry without a row in EMBLEMS gets this figure.
  two_cards(pen);
}

MenuTable::Emblem::Emblem(std::string of_entry, Color in_ink) : entry(std::move(of_entry)), ink(in_ink) {
  pointer = Pointer::ignore;
}

void MenuTable::Emblem::draw(Canvas& canvas) {
  // A little under half the shorter side, which leaves room for the line's width: 100 by 60 gives
  // a unit of 27.6.
  draw_emblem(canvas, entry, size() / 2, 0.46f * std::min(size().x, size().y), ink);
}

}  // namespace qm
