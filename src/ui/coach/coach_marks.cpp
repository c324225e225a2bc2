#include "ui/coach/coach_marks.h"

#include <cmath>
#include <numbers>

#include "core/catalogue/card_db.h"
#include "scene/tween.h"
#include "ui/cards/card_figure.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glow_overlay.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float PI = std::numbers::pi_v<float>;
constexpr Color LINE = Color::hex("ffd36b"), GOLD = Color::hex("e1b968"), INK = Color::hex("07040f");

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
  if (on && Fx::tweens_on())
    _glow->glow_to(UITheme::ACCENT, 1, 0.2);
  else
    _glow->snap_to(UITheme::ACCENT, on ? 1 : 0);
}

float CoachTarget::level() const { return _glow->level(); }

void CoachTarget::draw(Canvas& canvas) {
  constexpr float WIDTH = 2.5f, CORNER = 28, CORNER_WIDTH = 6, CUT = 8;
  canvas.rect_outline({{}, size()}, LINE, WIDTH);
  const Vec2 middle = size() / 2;
  for (const Vec2 side : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)}) {
    const Vec2 corner = middle + middle * side;
    const auto inwards = [&](float x, float y) { return corner - Vec2(x, y) * side; };
    canvas.polyline({inwards(CORNER, 0), inwards(CUT, 0), inwards(0, CUT), inwards(0, CORNER)}, LINE, CORNER_WIDTH);
  }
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

void CoachPen::fly() {
  _from = _tip;
  _time = 0;
}

void CoachPen::point_at(Vec2 place, bool upwards) {
  constexpr double FLIGHT = 0.35, BOB_TIME = 1.2;
  constexpr float BOB = 6;
  const bool flies = _placed && Fx::flights_on() && _time < FLIGHT;
  _tip = flies ? _from.lerp(place, ease(Curve::cubic_out, static_cast<float>(_time / FLIGHT))) : place;
  _placed = true;
  const float away = upwards ? 1.0f : -1.0f;
  const float bob =
      Fx::flights_on() ? BOB * (0.5f - 0.5f * static_cast<float>(std::cos(_time / BOB_TIME * 2 * PI))) : 0;
  set_rotation(upwards ? PI : 0);
  set_position(_tip + Vec2(0, away * (SIZE.y / 2 + bob)) - SIZE / 2);
}

void CoachPen::update(double dt) { _time += dt; }

void CoachPen::draw(Canvas& canvas) {
  constexpr float SHOULDER = 0.38f, HOLE = 2.6f;
  const Vec2 top{SIZE.x / 2, 0}, tip{SIZE.x / 2, SIZE.y}, left{0, SIZE.y * SHOULDER}, right{SIZE.x, SIZE.y * SHOULDER};
  const Vec2 hole{SIZE.x / 2, SIZE.y * (SHOULDER + 0.1f)};
  canvas.polyline({top, right, tip, left}, INK, 5, true);
  canvas.polygon({top, tip, left}, GOLD.lightened(0.5f));
  canvas.polygon({top, right, tip}, GOLD.darkened(0.1f));
  canvas.line(hole, tip, INK, 1.5f);
  canvas.disc(hole, HOLE, INK);
}

BubbleTip::BubbleTip() {
  name = "BubbleTip";
  pointer = Pointer::ignore;
  set_size(SIZE);
  set_pivot(SIZE / 2);
}

void BubbleTip::draw(Canvas& canvas) {
  canvas.polygon({{0, 0}, {SIZE.x, 0}, {SIZE.x / 2, SIZE.y}}, {GOLD, GOLD, GOLD.darkened(0.45f)});
  canvas.polyline({{0, 0}, {SIZE.x / 2, SIZE.y}, {SIZE.x, 0}}, INK, 1.5f);
}

// ----- The Scribe

ScribeCoin::ScribeCoin() {
  constexpr float HOOD = 16, RISE = 26;  // as far as it may reach above the rim; empty room over the figure
  name = "Scribe";
  pointer = Pointer::ignore;
  set_size({SIDE, SIDE});
  // Below he ends at the coin, above he is free.
  auto& window = add<Control>();
  window.set_rect({0, -HOOD, SIDE, SIDE + HOOD});
  window.clip = Clip::drawn_hidden;
  window.on_draw.connect([](Canvas& canvas) {
    constexpr float RADIUS = SIDE / 2 - 6, FREE = 26;
    canvas.disc({SIDE / 2, SIDE / 2 + HOOD}, RADIUS, {1, 1, 1});
    canvas.rect({SIDE / 2 - FREE, 0, 2 * FREE, SIDE / 2 + HOOD}, {1, 1, 1});
  });
  _figure = &window.add<CardFigure>(CardDB::card_named("Battlefield Scribe"));
  _figure->set_width(1.5f * SIDE);
  _figure->set_position({(SIDE - _figure->size().x) / 2, -RISE});
  set_pointer_below(Pointer::ignore);
}

void ScribeCoin::draw(Canvas& canvas) {
  constexpr float RIM = 6;
  const Vec2 middle = size() / 2;
  canvas.disc(middle, SIDE / 2, INK);
  canvas.disc(middle, SIDE / 2 - 1.5f, GOLD);
  canvas.disc(middle, SIDE / 2 - RIM + 1, INK);
  canvas.disc(middle, SIDE / 2 - RIM, UITheme::PANEL_LIGHT);
}

}  // namespace qm
