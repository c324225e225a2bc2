/*
 * Paints the tutorial's pointers from flat shapes toned like cut gold, where `facing` picks the
 * tone by how far an edge turns toward one shared lamp direction. The pen is the one mark with a
 * clock: `update` advances it, but the pen moves only inside `point_at`, so that has to be called
 * again and again for the flight and the bob to show. `fly` comes before the `point_at` that names
 * the new place.
 */
#include "ui/coach/coach_marks.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "core/catalogue/card_db.h"
#include "scene/tween.h"
#include "ui/cards/card_figure.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glow_overlay.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color LINE = Color::hex("ffd36b"), INK = Livery::CUT;

Color facing(Vec2 normal) { return Livery::gold().at(normal.dot(Facets::LAMP)); }

// Two arms of cut metal that meet in a corner of a frame; `side` tells which, seen from its middle.
void draw_corner(Facets& facets, Vec2 corner, Vec2 side, float arm) {
  constexpr float THICK = 6, OUT = 2, CUT = 1.5f;  // as far as they reach beyond the frame; the ink around them
  // A short arm gets thinner metal: an arm of 28 keeps the full 6, one of 12 gets 4.
  const float width = std::min(THICK, arm / 3);
  const auto draw = [&](float grown, Color across, Color down) {
    const float from = -OUT - grown, to = width - OUT + grown, end = arm + grown;
    // Multiplying by `side` mirrors one shape into all four corners; positive x and y lead from
    // the corner into the frame.
    const auto at = [&](float x, float y) { return corner - Vec2(x, y) * side; };
    facets.fill({at(from, from), at(end, from), at(end - width, to), at(to, to)}, across);
    facets.fill({at(from, from), at(from, end), at(to, end - width), at(to, to)}, down);
  };
  // The ink goes first and 1.5 larger on each side, so that the metal drawn over it leaves a dark
  // rim.
  draw(CUT, INK, INK);
  draw(0, facing({0, side.y}), facing({side.x, 0}));
}

}  // namespace

// ----- The frame

CoachTarget::CoachTarget() : _glow(&add<GlowOverlay>()) {
  name = "CoachFrame";
  _glow->cover();
  set_pointer_below(Pointer::ignore);
  hide();
}

void CoachTarget::light(bool on) {
  set_visible(on);
  // Only lighting up fades in. Going out snaps to 0, since the frame is hidden by then anyway.
  if (on && Fx::tweens_on())
    _glow->glow_to(UITheme::ACCENT, 1, 0.2);
  else
    _glow->snap_to(UITheme::ACCENT, on ? 1 : 0);
}

float CoachTarget::level() const { return _glow->level(); }

void CoachTarget::draw(Canvas& canvas) {
  constexpr float WIDTH = 2.5f, ARM = 28;
  canvas.rect_outline({{}, size()}, LINE, WIDTH);
  Facets facets(canvas);
  const Vec2 middle = size() / 2;
  // Keeps the arms of neighbouring corners apart on small targets: at 60 by 40 the half height is
  // 20 and the arm 11, so two arms cover 22 of the 40.
  const float arm = std::min(ARM, 0.55f * std::min(middle.x, middle.y));
  for (const Vec2 side : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
    draw_corner(facets, middle + middle * side, side, arm);
}

// ----- The pen

CoachPen::CoachPen() {
  name = "CoachPen";
  pointer = Pointer::ignore;
  set_size(SIZE);
  set_pivot(SIZE / 2);
  updates(true);
  hide();
}

// The same clock drives the bob, so each flight also starts with the bob at zero.
void CoachPen::fly() {
  _from = _tip;
  _time = 0;
}

void CoachPen::point_at(Vec2 place, float angle) {
  constexpr double FLIGHT = 0.35, BOB_TIME = 1.2;
  const bool flies = _placed && Fx::flights_on() && _time < FLIGHT;
  // The end of the flight is read anew on each call, so the pen follows a target that moves
  // meanwhile.
  _tip = flies ? _from.lerp(place, ease(Curve::cubic_out, static_cast<float>(_time / FLIGHT))) : place;
  _placed = true;
  // Swings between 0 and 6 and back in 1.2 seconds, and only away from the target, so the tip
  // doesn't stab into it.
  const float bob =
      Fx::flights_on() ? BOB * (0.5f - 0.5f * static_cast<float>(std::cos(_time / BOB_TIME * 2 * PI))) : 0;
  const Vec2 away{std::sin(angle), -std::cos(angle)};
  set_rotation(angle);
  // Rotation turns around the middle, so the middle is placed first and half the size taken off.
  // With angle 0, no bob and the tip at (100, 100), the middle is (100, 72) and the position (89,
  // 44).
  set_position(_tip + away * (SIZE.y / 2 + bob) - SIZE / 2);
}

void CoachPen::update(double dt) { _time += dt; }

void CoachPen::draw(Canvas& canvas) {
  constexpr float SHOULDER = 0.38f, HOLE = 2.6f, OUTLINE = 5, SHINE = 24;
  const Vec2 top{SIZE.x / 2, 0}, tip{SIZE.x / 2, SIZE.y}, left{0, SIZE.y * SHOULDER}, right{SIZE.x, SIZE.y * SHOULDER};
  const Vec2 hole{SIZE.x / 2, SIZE.y * (SHOULDER + 0.1f)};
  Facets(canvas).glow(shapes::ellipse(Rect(tip, {}).grown(SHINE)), tip, Palette::LAMP.with_alpha(0.5f));
  canvas.polyline({top, right, tip, left}, INK, OUTLINE, true);
  canvas.polygon({top, tip, left}, facing({-1, 0}).lightened(0.3f));
  canvas.polygon({top, right, tip}, facing({1, 0}).lightened(0.25f));
  canvas.line(hole, tip, INK, 1.5f);
  canvas.disc(hole, HOLE, INK);
}

BubbleTip::BubbleTip() {
  name = "BubbleTip";
  pointer = Pointer::ignore;
  set_size(SIZE);
  set_pivot(SIZE / 2);
}

void BubbleTip::lean(float slope) {
  // The point stays within the base's width: a slope of 0.5 leans by 8, a slope of 2 would give 32
  // and is cut to 15.
  const float wanted = std::clamp(slope * SIZE.y, -SIZE.x / 2, SIZE.x / 2);
  // Compares with the lean last drawn, not the last one asked for, so slow drift still adds up to
  // a redraw.
  if (std::abs(wanted - _lean) < 0.5f) return;
  _lean = wanted;
  redraw();
}

void BubbleTip::draw(Canvas& canvas) {
  const Color gold = facing({-1, 0});
  const Vec2 end{SIZE.x / 2 + _lean, SIZE.y};
  canvas.polygon({{0, 0}, {SIZE.x, 0}, end}, {gold, gold, gold.darkened(0.45f)});
  // Left open along the base, so that no ink line parts the tip from the bubble.
  canvas.polyline({{0, 0}, end, {SIZE.x, 0}}, INK, 1.5f);
}

void draw_lamplight(Canvas& canvas, Vec2 box) {
  constexpr float FRAME = 5, REACH = 0.75f;
  constexpr Color LIT = Palette::LAMP.with_alpha(0.2f), DARK = Palette::LAMP.with_alpha(0);
  const Rect ground = Rect({}, box).grown(-FRAME);
  // Adding light leaves the ground as it is where alpha is 0. The blend mode must go back to
  // normal afterwards, or whatever this canvas draws next would be added too.
  canvas.blend(Blend::add);
  canvas.polygon({ground.position,
                  {ground.left() + REACH * ground.size.x, ground.top()},
                  ground.end(),
                  {ground.left(), ground.bottom()}},
                 {LIT, DARK, DARK, DARK});
  canvas.blend(Blend::normal);
}

// ----- The Scribe

ScribeCoin::ScribeCoin() {
  constexpr float HOOD = 16, RISE = 26;  // as far as it may reach above the rim; empty room over the figure
  name = "Scribe";
  pointer = Pointer::ignore;
  set_size({SIDE, SIDE});
  // The coin clips the figure below; above, the figure may reach out.
  auto& window = add<Control>();
  window.set_rect({0, -HOOD, SIDE, SIDE + HOOD});
  window.clip = Clip::drawn_hidden;
  // This drawing is the mask for the figure: the coin's disc, plus a strip 52 wide from the
  // window's top down to the middle, through which the hood passes the rim. The window starts
  // `HOOD` above the coin, hence the shift in y.
  window.on_draw.connect([](Canvas& canvas) {
    constexpr float RADIUS = SIDE / 2 - 10, FREE = 26;
    canvas.disc({SIDE / 2, SIDE / 2 + HOOD}, RADIUS, {1, 1, 1});
    canvas.rect({SIDE / 2 - FREE, 0, 2 * FREE, SIDE / 2 + HOOD}, {1, 1, 1});
  });
  _figure = &window.add<CardFigure>(CardDB::card_named("Battlefield Scribe"));
  _figure->set_width(1.5f * SIDE);
  _figure->set_position({(SIDE - _figure->size().x) / 2, -RISE});
  set_pointer_below(Pointer::ignore);
}

void ScribeCoin::draw(Canvas& canvas) {
  constexpr float OUTER = SIDE / 2 - 2, RIDGE = OUTER - 4, INNER = RIDGE - 3;
  const Vec2 middle = size() / 2;
  canvas.disc(middle, SIDE / 2, INK);
  Facets facets(canvas);
  facets.bevel_band(middle, OUTER, RIDGE, Livery::gold(), 1);
  facets.bevel_band(middle, RIDGE, INNER, Livery::gold(), -1);
  // Brings the bands onto the canvas before the inner disc and the ink circles, which have to lie
  // over their edges.
  facets.flush();
  canvas.disc(middle, INNER, UITheme::PANEL_LIGHT);
  for (const float edge : {OUTER + 1, INNER + 1}) canvas.circle(middle, edge, INK, 2);  // smooth, as facets are not
}

}  // namespace qm
