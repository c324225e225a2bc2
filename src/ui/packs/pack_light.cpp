/*
 * Draws light as triangles, polygons and lines computed anew at each redraw, mostly added to what
 * lies behind. The controls keep a few numbers such as a share, a radius or a path; their setters
 * store these and ask for a redraw, and `draw` derives the shapes from them and the control's
 * size. Only the rays advance by themselves, once `spin` has turned their updates on. The other
 * shapes move when their owner feeds them new values.
 */
#include "ui/packs/pack_light.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

Vec2 towards(float angle) { return {std::cos(angle), std::sin(angle)}; }

}  // namespace

ParticleLook spark_look(Color color, int wished) {
  ParticleLook look;
  look.amount = Fx::particle_count(wished);
  look.released_at_once = 1;
  look.speed_min = 220, look.speed_max = 620;
  look.gravity = {0, 320};
  look.size_min = 8, look.size_max = 18;  // most of a dot is its glow
  look.texture = Fx::dot();
  // A spark keeps its full colour for the first 60% of its life and then fades out, without a
  // sudden end.
  look.color_over_life = {{0, color}, {0.6f, color}, {1, color.with_alpha(0)}};
  look.blend = Blend::add;
  return look;
}

// ----- Rays

LightRays::LightRays(Color color) : _color(color) { pointer = Pointer::ignore; }

// Stopping keeps the angle and the time, so the rays stand still and later go on from there.
void LightRays::spin(bool on) { updates(on); }

void LightRays::set_window(TextureRef picture) {
  _window = std::move(picture);
  redraw();
}

void LightRays::update(double dt) {
  constexpr double TURN = 30, STEP = 1.0 / 12;  // seconds; each step draws the whole window anew
  _time += dt;
  // Time adds up on every frame, but a redraw waits for a twelfth of a second. At 30 seconds a
  // turn each step is about one degree.
  if (_time - _shown < STEP) return;
  _shown = _time;
  _angle = 2 * PI * static_cast<float>(std::fmod(_time / TURN, 1));
  redraw();
}

void LightRays::draw(Canvas& canvas) {
  constexpr float SHARE = 0.46f;  // of the circle that is ray
  constexpr float STEP = 2 * PI / COUNT;
  constexpr Color GREAT = Color::hex("ffb45a");
  // The two kinds of glow cross over: the warm ones grow with `_open` while the one in the rays'
  // own colour fades to nothing.
  if (_window && _open > 0) {  // a warm glow behind the card
    const Vec2 glow = Vec2(1, 1) * (1.15f * _reach());
    draw_lamp(canvas, size() / 2, glow, GREAT.with_alpha(0.55f * _open));
    draw_lamp(canvas, size() / 2, glow * 0.6f, Palette::IVORY.with_alpha(0.5f * _open));
  }
  draw_lamp(canvas, size() / 2, Vec2(1, 1) * (0.8f * _reach()), _color.with_alpha(0.45f * (1 - _open)));
  // With 16 rays a step is 22.5 degrees, of which a ray fills 10.35. The cuts are centred in the
  // gap that follows, at 0.73 of the step.
  for (int i = 0; i < COUNT; ++i) {
    const float from = _angle + STEP * i;
    _draw_ray(canvas, from, from + SHARE * STEP);
    _draw_cuts(canvas, from + (1 + SHARE) / 2 * STEP);
  }
}

void LightRays::_draw_ray(Canvas& canvas, float from, float to) const {
  struct Ring {
    float at;
    Color light, window;
  };
  constexpr Color DUSK = Color::hex("4a2a8c");
  // Each ring has a distance as a share of the reach, a colour for plain light and a tint for the
  // picture. The last is transparent, so the rays have no hard ends.
  const Ring rings[] = {{0, _color.lightened(0.7f).with_alpha(0.95f), Color::hex("ffe9c0").with_alpha(0.92f)},
                        {0.16f, _color.lightened(0.3f).with_alpha(0.85f), Color::hex("ffcca4").with_alpha(0.92f)},
                        {0.32f, _color.mixed(DUSK, 0.35f).with_alpha(0.55f), Color::hex("ffb084").with_alpha(0.9f)},
                        {0.58f, DUSK.with_alpha(0.42f), Color::hex("b0689c").with_alpha(0.55f)},
                        {1, DUSK.with_alpha(0), Color::hex("3c3078").with_alpha(0)}};
  const Vec2 middle = size() / 2, ends[] = {towards(from), towards(to)};
  const float reach = _reach();
  const auto fan = [&](const TextureRef& picture, bool window, float strength) {
    std::vector<Vertex> corners;
    const auto corner = [&](const Ring& ring, int end) {
      // The picture coordinates come from the place on the control and not from the ray's angle,
      // which is why the picture holds still. The middle maps to 0.5 and a point one reach to the
      // right to 1.
      const Vec2 place = middle + ends[end] * (reach * ring.at);
      const Color color = window ? ring.window : ring.light;
      corners.push_back(
          {place, (place - middle) / (2 * reach) + Vec2(0.5f, 0.5f), color.with_alpha(color.a * strength)});
    };
    for (size_t i = 0; i + 1 < std::size(rings); ++i)
      for (const auto& [ring, end] : {std::pair(i, 0), {i + 1, 0}, {i + 1, 1}, {i, 0}, {i + 1, 1}, {i, 1}})
        corner(rings[ring], end);
    canvas.triangles(corners, picture, window ? Blend::normal : Blend::add);
  };
  // The plain light falls to 40% when the window is fully open, so that it tints the picture
  // without washing it out.
  fan(nullptr, false, _window ? 1 - 0.6f * _open : 1);
  if (_window && _open > 0) fan(_window, true, _open);
}

// Long in the middle of a bundle, short at its rim.
void LightRays::_draw_cuts(Canvas& canvas, float middle) const {
  constexpr int LINES = 9;
  constexpr float APART = 0.016f, BEGIN = 0.1f;
  const float reach = _reach();
  const Color light = _color.lightened(0.2f);
  std::vector<Vertex> corners;
  for (int i = 0; i < LINES; ++i) {
    // The middle line has a share of 1 and ends at 0.85 of the reach; the outermost, four places
    // off, has 0.2 and ends at 0.41.
    const float off = static_cast<float>(i) - (LINES - 1) / 2.0f, long_share = 1 - std::abs(off) / (LINES / 2 + 1);
    const Vec2 way = towards(middle + off * APART), aside{-way.y, way.x};
    const Vec2 from = size() / 2 + way * (reach * BEGIN), to = size() / 2 + way * (reach * (0.3f + 0.55f * long_share));
    const Color near = light.with_alpha(0.32f), far = light.with_alpha(0);
    const std::pair<Vec2, Color> quad[] = {
        {from - aside * 0.6f, near}, {to - aside * 1.6f, far}, {to + aside * 1.6f, far}, {from + aside * 0.6f, near}};
    for (int corner : {0, 1, 2, 0, 2, 3}) corners.push_back({quad[corner].first, {}, quad[corner].second});
  }
  canvas.triangles(corners, nullptr, Blend::add);
}

// ----- A ring

Property<float> BurstRing::radius() {
  return {[this] { return _radius; }, [this](float now) { _radius = now, redraw(); }};
}
Property<float> BurstRing::width() {
  return {[this] { return _width; }, [this](float now) { _width = now, redraw(); }};
}

void BurstRing::draw(Canvas& canvas) {
  constexpr int POINTS = 132;  // round, however large it grows
  // A ring that has not grown or has thinned away is skipped, so the minimum width of the bright
  // core below cannot leave a hairline behind.
  if (_radius <= 1 || _width <= 0.05f) return;
  Polygon line;
  for (int i = 0; i < POINTS; ++i) {
    const float angle = 2 * PI * i / POINTS;
    // Whole numbers of waves, 5 and 11, make the outline meet itself after a full turn. Together
    // they shift it by at most 11.5% of the radius, and the seed moves the bumps around.
    line.push_back(towards(angle) *
                   (_radius * (1 + 0.075f * std::sin(5 * angle + _seed) + 0.04f * std::sin(11 * angle + 2 * _seed))));
  }
  canvas.polyline(line, _color.with_alpha(0.14f), 3 * _width, true);
  canvas.polyline(line, _color.with_alpha(0.4f), 1.35f * _width, true);
  canvas.polyline(line, _color.lightened(0.45f).with_alpha(0.72f), std::max(1.0f, 0.5f * _width), true);
}

// ----- Out of the mouth

MouthLight::MouthLight() {
  pointer = Pointer::ignore;
  blend = Blend::add;
}

// Soft beams, bright where they leave the pack, in a glow that is wider than its mouth.
void MouthLight::draw(Canvas& canvas) {
  constexpr int BEAMS = 11, SIDES = 32;
  constexpr float SPREAD = 1.9f;
  const float below = 0.52f * _width, length = 2.5f * _width;
  constexpr Color GOLD = Color::hex("ffc65e");
  if (_share <= 0) return;
  // Full strength is reached at half the share: 0.25 gives 0.5, and from 0.5 on the light stays at
  // 1.
  const float strength = std::min(1.0f, 2 * _share);
  const Vec2 source{0, below}, glow{1.05f * _width, 0.8f * _width};
  std::vector<Vertex> corners;
  const auto ring = [&](float at, float alpha, int side) {
    const Vec2 out = towards(2 * PI * static_cast<float>(side) / SIDES);
    return Vertex{out * glow * at, {}, Palette::IVORY.mixed(GOLD, at).with_alpha(alpha * strength)};
  };
  for (int i = 0; i < SIDES; ++i) {
    const Vertex near[] = {ring(0.4f, 0.3f, i), ring(0.4f, 0.3f, i + 1)}, far[] = {ring(1, 0, i), ring(1, 0, i + 1)};
    for (const Vertex& corner : {ring(0, 0.6f, i), near[0], near[1], near[0], far[0], far[1], near[0], far[1], near[1]})
      corners.push_back(corner);
  }
  for (int i = 0; i < BEAMS; ++i) {
    const float step = SPREAD / BEAMS, middle = -PI / 2 + step * (static_cast<float>(i) - (BEAMS - 1) / 2.0f);
    const auto at = [&](float angle, float share, float alpha) {
      // The source lies below the mouth, and this is the distance from it to the line y = 0 along
      // the beam, so each beam starts level with the mouth. The angles stay within 0.95 radians of
      // straight up, so the sine is never zero.
      const float begin = below / -std::sin(angle);
      return Vertex{
          source + towards(angle) * (begin + (length - begin) * share), {}, GOLD.with_alpha(alpha * strength)};
    };
    // The outermost beam on either side would start 0.61 widths from the middle and is dropped;
    // the next starts at 0.43 and stays, which leaves nine of the eleven.
    if (std::abs(at(middle, 0, 0).position.x) > _width / 2) continue;  // no beam begins outside the mouth
    // Each half runs from the bright middle line to a transparent edge, which makes the beam soft
    // across. Along it the light rises to its peak at 0.14 of the way and then dies off.
    for (const float side : {-0.5f, 0.5f}) {
      const float edge = middle + side * step;
      for (const auto& [from, to, near, far] :
           {std::tuple(0.0f, 0.14f, 0.0f, 0.5f), {0.14f, 0.45f, 0.5f, 0.18f}, {0.45f, 1.0f, 0.18f, 0.0f}})
        for (const Vertex& corner : {at(middle, from, near), at(middle, to, far), at(edge, to, 0),
                                     at(middle, from, near), at(edge, to, 0), at(edge, from, 0)})
          corners.push_back(corner);
    }
  }
  canvas.triangles(corners, nullptr, Blend::add);
}

// ----- A word in ink

InkedWord::InkedWord() : _word(&adopt(DisplayName::make("", 64))) {
  pointer = Pointer::ignore;
  _word->cover();
}

void InkedWord::set_word(const std::string& text, Color color) {
  _word->set_text(text);
  _word->override_color("font_color", color);
  // A new text has a new minimum width, so the stroke is measured again at the current letter
  // size.
  set_letters(_letters);
}

void InkedWord::set_letters(float size) {
  _letters = size;
  _word->override_font_size("font_size", size);
  // At size 64 the stroke is at least 358 wide and 77 high, and long words widen it. The pivot has
  // to follow the new size to stay in the middle.
  set_size({std::max(5.6f * size, _word->minimum_size().x + 1.4f * size), 1.2f * size});
  set_pivot(this->size() / 2);
}

void InkedWord::draw(Canvas& canvas) {
  constexpr Color INK = Color::hex("0b0716"), GOLD = Color::hex("f0cd83");
  const Vec2 box = size();
  const float cut = 0.5f * box.y;
  canvas.polygon({{cut, 0}, {box.x, 0.06f * box.y}, {box.x - cut, box.y}, {0, 0.94f * box.y}}, INK.with_alpha(0.94f));
  canvas.line({cut, 0}, {box.x, 0.06f * box.y}, GOLD, 2);
  canvas.line({0, 0.94f * box.y}, {box.x - cut, box.y}, GOLD, 2);
}

// ----- The stroke of a swipe

TearTrail::TearTrail(Color tint) : _tint(tint) { pointer = Pointer::ignore; }

void TearTrail::draw(Canvas& canvas) {
  // This check also protects the nib, which reads the last point of the path.
  if (_path.size() < 2) return;
  const float unit = std::clamp(std::min(size().x, size().y) / 1080, 0.55f, 1.8f);
  _stroke(canvas, 38 * unit, _tint.with_alpha(0.2f));
  _stroke(canvas, 20 * unit, _tint.with_alpha(0.42f));
  _stroke(canvas, 9 * unit, _tint.lightened(0.62f).with_alpha(0.96f));
  _draw_nib(canvas, 105 * unit);
}

// The nib's tip is at the pointer.
void TearTrail::_draw_nib(Canvas& canvas, float height) const {
  constexpr float LEANS = 24 * PI / 180, SHOULDER = 0.6f, HALF = 0.2f, HOLE = 0.055f;
  constexpr Color GOLD = Palette::PALE_GOLD, INK = Livery::CUT;
  const Vec2 up = Vec2(0, -1).rotated(LEANS) * height, aside{-up.y, up.x}, tip = _path.back();
  const Vec2 left = tip + up * SHOULDER + aside * HALF, right = tip + up * SHOULDER - aside * HALF;
  // The hole sits at 0.55 of the height, just short of the shoulders, where the slit from the tip
  // ends.
  const Vec2 top = tip + up, hole = tip + up * SHOULDER * 0.92f;
  canvas.polygon({tip, left, top}, GOLD.darkened(0.25f));
  canvas.polygon({tip, top, right}, GOLD.lightened(0.45f));
  canvas.polyline({tip, left, top, right}, INK, 4, true);
  canvas.line(tip, hole, INK, 2.5f);
  canvas.disc(hole, HOLE * height, INK);
}

// Widens every point along the pen's angle, not across the path. The stroke begins thin.
void TearTrail::_stroke(Canvas& canvas, float width, Color color) const {
  constexpr float PEN = -38 * PI / 180, THIN = 1.0f / 3;
  const Vec2 pen = towards(PEN) * (width / 2);
  std::vector<Vertex> corners;
  const auto at = [&](size_t i, float side) {
    // The stroke begins at a third of its width and is full after two ninths of the points: with
    // 90 points, at index 20. The thin start therefore stretches as the path grows.
    const float grown = std::min(1.0f, THIN + 3.0f * static_cast<float>(i) / static_cast<float>(_path.size()));
    return Vertex{_path[i] + pen * (side * grown), {}, color};
  };
  for (size_t i = 0; i + 1 < _path.size(); ++i)
    for (const Vertex& corner : {at(i, -1), at(i + 1, -1), at(i + 1, 1), at(i, -1), at(i + 1, 1), at(i, 1)})
      corners.push_back(corner);
  canvas.triangles(corners, nullptr, Blend::add);
}

}  // namespace qm
