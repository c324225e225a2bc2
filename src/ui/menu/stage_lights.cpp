/*
 * Draws the stage's lights from two inputs: the places given by set_places() and the share `_lit`
 * of footlights that burn. The positions of the footlights are worked out anew from the current
 * width, both for drawing and for the length of turn_on(), so nothing has to be kept in step after
 * a resize. The two limelights are child controls with their own floor and aim, which set_places()
 * and follow() pass on. Without a call of turn_off() the footlights are lit from the start, and
 * turn_on() brings back what turn_off() has put out.
 */
#include "ui/menu/stage_lights.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "scene/tween.h"
#include "ui/cards/rail.h"
#include "ui/cards/shelf_cell.h"
#include "ui/scenery/card_ground.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

constexpr float SHELL = 40, SMALL_SHELL = 26, LAMPS_APART = 140, NARROW = 1000;
constexpr double STEP = 0.05, LIME_TIME = 0.3, SWING_TIME = 0.35;

// Half a shell of eight facets around a hinge below the lip, each as bright as it faces the lamp.
void draw_shell(Canvas& canvas, Vec2 at, float radius) {
  // In radii from the middle of the lip; negative y is up. Nine points make eight facets, and the
  // hinge joins them at the bottom.
  constexpr Vec2 RIM[] = {{-1, 0},          {-0.97f, -0.34f}, {-0.55f, -0.74f},
                          {-0.28f, -0.74f}, {0, -0.74f},      {0.28f, -0.74f},
                          {0.55f, -0.74f},  {0.97f, -0.34f},  {1, 0}};
  const Vec2 hinge = at + Vec2(0, radius * 0.2f);
  Polygon rim;
  for (const Vec2 point : RIM) rim.push_back(at + point * radius);
  Polygon outline = rim;
  outline.push_back(hinge);
  canvas.polyline(outline, Livery::CUT, 7, true);
  {
    Facets facets(canvas);
    for (size_t i = 0; i + 1 < rim.size(); ++i) {
      const Vec2 middle = (rim[i] + rim[i + 1]) / 2 - hinge;
      // The cosine of the angle between facet and lamp. Odd facets are then set 0.5 darker than
      // even ones, so that neighbours stay apart even where they face the lamp alike.
      const float facing = middle.dot(Facets::LAMP) / std::hypot(middle.x, middle.y);
      facets.fill({rim[i], rim[i + 1], hinge}, Livery::gold().at(facing * 0.6f + (i % 2 ? -0.6f : -0.1f)));
    }
  }
  canvas.polyline(rim, Palette::IVORY, 2);
}

}  // namespace

// ---- Limelights ----

class StageLights::Limelight : public Control {
 public:
  explicit Limelight(float side) : _side(side) {
    pointer = Pointer::ignore;
    cover();
  }
  void set_floor(float y) { _floor = y, redraw(); }
  // The aim is kept as a distance from the middle, not as an x: an actor at 700 in a width of 1920
  // gives -260. Outside the tree or without flights the light jumps there at once.
  void swing_to(std::optional<float> actor) {
    const Property<float> toward = {[this] { return _toward; }, [this](float value) { _toward = value, redraw(); }};
    const float wanted = actor ? *actor - size().x / 2 : REST * _side;
    if (Fx::flights_on() && in_tree())
      tween(*this).to(SWING_TIME, toward, wanted).curve(Curve::quad_out);
    else
      toward.set(wanted);
  }
  void draw(Canvas& canvas) override {
    constexpr Color LIGHT = Color::hex("ffe9b4");
    constexpr float LAMP = 84, FOOT[] = {460, 260};
    const float middle = size().x / 2, lamp = middle + std::min(490.0f, size().x * 0.42f) * _side;
    const float foot = middle + _toward;
    // Two beams lie inside each other and add up, which makes the core brighter. Both keep the
    // lamp's proportions: the foot of 460 starts 84 wide, the one of 260 about 47. Their light
    // fades to nothing at the floor.
    for (const float width : FOOT) {
      const float top = LAMP * width / FOOT[0] / 2, low = width / 2;
      const Vertex a{{lamp - top, 0}, {}, LIGHT.with_alpha(0.3f)}, b{{lamp + top, 0}, {}, LIGHT.with_alpha(0.3f)},
          c{{foot + low, _floor}, {}, LIGHT.with_alpha(0)}, d{{foot - low, _floor}, {}, LIGHT.with_alpha(0)};
      canvas.triangles({a, b, c, a, c, d}, nullptr, Blend::add);
    }
  }

 private:
  static constexpr float REST = 110;
  const float _side;  // -1: from the left
  float _floor = 0, _toward = REST * _side;
};

// ---- Lights ----

StageLights::StageLights() {
  name = "StageLights";
  pointer = Pointer::ignore;
  cover();
  for (int i = 0; i < 2; ++i) _limelights[i] = &add<Limelight>(i == 0 ? -1.0f : 1.0f);
}

void StageLights::set_places(const Places& places) {
  // Callers may repeat the same places on each layout without causing a redraw.
  if (places == _places) return;
  _places = places;
  // The beams end at the lip, not at `places.floor`, which is for the actors' shadows.
  for (Limelight* light : _limelights) light->set_floor(places.lip);
  redraw();
}

void StageLights::turn_off() {
  _lit = 0;
  for (Limelight* light : _limelights) light->set_alpha(0);
  redraw();
}

void StageLights::turn_on() {
  // A step for each pair: eight footlights take 4 * 0.05 = 0.2 seconds. At least one step is
  // counted, so the time stays above zero when there is no room for footlights.
  const double time = STEP * std::max<double>(1, static_cast<double>(_footlights().size()) / 2);
  Tween& lighting = tween(*this).each(time, [this](float share) { _lit = share, redraw(); });
  for (Limelight* light : _limelights) lighting.to(LIME_TIME, alpha_of(*light), 1.0f).with();
}

void StageLights::follow(std::optional<float> actor) {
  for (Limelight* light : _limelights) light->swing_to(actor);
}

std::vector<float> StageLights::_footlights() const {
  std::vector<float> found;
  const bool narrow = size().x < NARROW;
  const float radius = narrow ? SMALL_SHELL : SHELL, half = size().x / 2;
  // In a width of 1920 with a box of 600, the pairs stand 480, 620, 760 and 900 from the middle.
  // The next at 1040 would not fit with its radius of 40. draw() relies on this order when it
  // lights the first ones.
  for (float away = _places.box / 2 + (narrow ? radius + 10 : 180); away + radius < half; away += LAMPS_APART)
    for (const float side : {-1.0f, 1.0f}) found.push_back(half + side * away);
  return found;
}

// The order makes the depth: the pit covers the glow that falls below the lip, and the shells come
// last to stand before both pit and rail.
void StageLights::draw(Canvas& canvas) {
  constexpr Color WARM = Color::hex("ffc468"), DUSK = Color::hex("1a0616");
  const float lip = _places.lip, radius = size().x < NARROW ? SMALL_SHELL : SHELL;
  draw_lamp(canvas, {size().x / 2, 140}, {900, 380}, DUSK.with_alpha(0.72f), Blend::normal);
  for (const float actor : _places.actors)
    draw_lamp(canvas, {actor, _places.floor}, {270, 40}, DUSK.with_alpha(0.95f), Blend::normal);
  const std::vector<float> lights = _footlights();
  // Rounded to whole lamps: with eight of them, half a share lights the first four, the two inner
  // pairs.
  const size_t lit = static_cast<size_t>(std::lround(_lit * static_cast<float>(lights.size())));
  for (size_t i = 0; i < lit; ++i) {
    const Vec2 at(lights[i], lip - radius / 2);
    draw_lamp(canvas, at, Vec2(210, 250) * (radius / SHELL), WARM.with_alpha(0.5f));
    draw_lamp(canvas, at, Vec2(90, 120) * (radius / SHELL), Palette::IVORY.with_alpha(0.8f));
  }
  _draw_pit(canvas);
  for (const float x : lights) draw_shell(canvas, {x, lip}, radius);
}

void StageLights::_draw_pit(Canvas& canvas) const {
  constexpr Color NEAR = Color::hex("220a16"), RED = Color::hex("8c1a2c");
  constexpr float REACH = 150;
  const float lip = _places.lip, width = size().x, below = size().y - lip;
  canvas.polygon({{0, lip}, {width, lip}, {width, size().y}, {0, size().y}}, {NEAR, NEAR, Livery::CUT, Livery::CUT});
  for (const float side : {0.0f, width}) {  // strongest around the middle
    const Vertex middle{{width / 2, lip}, {}, RED.with_alpha(0.5f)}, edge{{side, lip}, {}, RED.with_alpha(0.08f)},
        low{{side, lip + REACH}, {}, RED.with_alpha(0)}, under{{width / 2, lip + REACH}, {}, RED.with_alpha(0)};
    canvas.triangles({middle, edge, low, middle, low, under});
  }
  CardGround::draw_waves(canvas, {0, lip, width, below}, Color::hex("b8889c").with_alpha(0.07f));
  draw_rail(canvas, {0, lip}, width);
}

}  // namespace qm
