/*
 * Draws the flash of a blow on a table seen through a TableEye. strike() runs one tween that
 * advances _time; the two draw callbacks work out light, sizes and fades from _time and _strength
 * alone, and draw nothing while _time is below 0. The same tween dims the veil and hands the
 * brightness to the caller in steps, so that shadows can follow. A new blow replaces the running
 * one. warm_up() borrows the same state for a nearly invisible frame.
 */
#include "ui/table/blow3d.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "ui/table/quality3d.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr float LENGTH = 0.55f;  // seconds
constexpr Color VEILED = Color::hex("04030c");

TextureRef blow_picture(const char* name) { return Texture::load(std::string("assets/ui/table/") + name + ".webp"); }

Control& add_part(Control& above, std::function<void(Canvas&)> draw) {
  auto& part = above.add<Control>();
  part.pointer = Pointer::ignore;
  part.cover();
  part.on_draw.connect(std::move(draw));
  return part;
}

float faded(float time, float seconds) { return std::clamp(1 - time / seconds, 0.0f, 1.0f); }

constexpr float VEIL = 0.46f;

// Darkness over the table: it comes at once, stays, then lifts.
float darkness(float time) {
  // STAYS counts from the blow itself, so full darkness lasts from 0.05 to 0.2 s; at 0.375 s it is
  // down to a half. STAYS + LIFTS equals LENGTH, so the dark has just lifted when the tween ends;
  // change them together.
  constexpr float COMES = 0.05f, STAYS = 0.2f, LIFTS = 0.35f;
  return time < COMES ? time / COMES : faded(std::max(time - STAYS, 0.0f), LIFTS);
}

}  // namespace

Blow3D::Blow3D(const TableEye& eye, Control& ground, Control& air) : _eye(eye) {
  // The callbacks capture this and read the members when they draw, so this object must stay at
  // its address as long as the parts are drawn.
  _veil = &add_part(ground, [this](Canvas& canvas) { canvas.rect({{}, _veil->size()}, VEILED); });
  _veil->set_alpha(0);
  _ground = &add_part(ground, [this](Canvas& canvas) { _draw_ground(canvas); });
  _air = &add_part(air, [this](Canvas& canvas) { _draw_air(canvas); });
}

void Blow3D::strike(Vec3 from, Vec3 at, double pace, float strength, std::function<void(float light)> lit) {
  if (!Fx::flights_on()) return;
  if (_running) _running->stop();
  // -1 is no possible brightness, so the first step of every blow gets through the comparison in
  // `show`.
  _from = from, _at = at, _strength = strength, _light = -1;
  // The light changes in steps, since the whole table is redrawn with it.
  const float steps = Quality3D::profile().particles ? 24 : 8;
  const auto show = [this, lit = std::move(lit)](float light) {
    if (std::exchange(_light, light) == light) return;
    _veil->set_alpha(VEIL * light);
    lit(light);
  };
  _running = make_tween(*_air);
  _running->each(LENGTH * pace, [this, show, steps](float t) {
    // `pace` stretches only the tween; _time still runs from 0 to LENGTH, so the drawing code
    // needs no pace.
    _time = t * LENGTH;
    // With 24 steps, darkness 0.714 at 0.3 s becomes 17/24 = 0.708, and strength 0.6 makes that
    // 0.425. Frames that round to the same step don't reach `lit`.
    show(std::round(darkness(_time) * steps) / steps * _strength);
    _redraw();
  });
  _running->call([this, show] {
    _time = -1;
    show(0);
    _redraw();
  });
}

void Blow3D::warm_up() {
  constexpr double SECONDS = 0.3;
  constexpr float UNSEEN = 0.004f;
  if (!Fx::shaders_on()) return;
  // At 0.02 s each picture is in use: spot, cracks, ring, halo and the star in the air.
  _time = 0.02f, _strength = UNSEEN;
  _redraw();
  _air->after(SECONDS, [this] {
    // A real blow has set its own strength by then and must not be cut short.
    if (_strength == UNSEEN) _time = -1, _redraw();
  });
}

void Blow3D::_draw_ground(Canvas& canvas) const {
  constexpr Color LAMPLIGHT{1, 0.84f, 0.58f}, SPARK{1, 0.86f, 0.6f}, EMBER{1, 0.52f, 0.22f};
  constexpr float RING_TIME = 0.25f, CRACKS_TIME = 0.3f;
  constexpr Vec2 HALO{1.6f, 2};
  if (_time < 0) return;
  const float dark = darkness(_time) * _strength;
  const Vec3 on_stone(_at.x, 0, _at.z);
  const auto lay = [&](const char* picture, Vec3 middle, Vec2 size, Color light, Blend blend) {
    std::vector<Vertex> corners;
    _eye.add_lying(corners, placed_at(middle), size, light);
    canvas.triangles(corners, blow_picture(picture), blend);
  };
  for (const float share : {1.0f, 0.7f})
    lay("spot", on_stone, {7.4f, 6.2f}, LAMPLIGHT.with_alpha(share * dark), Blend::light);
  lay("spot", on_stone, {6.4f, 5.4f}, EMBER.with_alpha(0.42f * dark), Blend::add);
  if (const float light = faded(_time, CRACKS_TIME); light > 0) {
    lay("cracks", on_stone, {4.6f, 4.6f}, SPARK.with_alpha(light * _strength), Blend::add);
    lay("cracks", on_stone, {4.7f, 4.7f}, EMBER.with_alpha(light * _strength), Blend::add);
  }
  if (_time < RING_TIME) {
    // The root makes the ring burst out and then slow down: 2.45 wide after a quarter of its time,
    // 4.3 at the end.
    const float size = 0.6f + 3.7f * std::sqrt(_time / RING_TIME);
    lay("ring", on_stone, {size, size}, EMBER.with_alpha(0.8f * faded(_time, RING_TIME) * _strength), Blend::add);
  }
  for (int i = 0; i < 3; ++i) {  // the way it came
    // Three halos at 12, 32 and 52 percent of the way, brighter towards the impact.
    const Vec3 middle = _from + (on_stone - _from) * (0.12f + 0.2f * static_cast<float>(i));
    lay("halo", middle, HALO,
        EMBER.with_alpha((0.3f + 0.15f * static_cast<float>(i)) * faded(_time, 0.3f) * std::min(2 * _strength, 1.0f)),
        Blend::add);
  }
}

// A flat star and five rays
void Blow3D::_draw_air(Canvas& canvas) const {
  constexpr float COMES = 0.03f, GOES = 0.2f, HEIGHT = 0.35f;
  constexpr Color WHITE{1, 0.97f, 0.88f}, GOLD{1, 0.72f, 0.32f, 0};
  if (_time < 0 || _time >= GOES) return;
  const float light = (_time < COMES ? _time / COMES : faded(_time - COMES, GOES - COMES)) * _strength;
  const Vec3 place = _at + Vec3(0, HEIGHT, 0);
  const Vec2 middle = _eye.pixel_of(place);
  const float unit = _eye.pixels_a_unit(place);
  std::vector<Vertex> corners;
  const auto ray = [&](float turn, float length, float width) {
    // Each ray is one triangle, from a base across the center to a tip whose alpha is 0, so it
    // fades outwards. Lengths are in table units, scaled to pixels at this spot.
    const Vec2 way{std::cos(turn), std::sin(turn)}, side = Vec2{-way.y, way.x} * (width * unit);
    const Vertex tip{middle + way * (length * unit), {}, GOLD};
    corners.push_back({middle + side, {}, WHITE.with_alpha(light)}), corners.push_back(tip);
    corners.push_back({middle - side, {}, WHITE.with_alpha(light)});
  };
  constexpr float RAYS[][3] = {
      {0.35f, 1.7f, 0.05f}, {1.5f, 1.2f, 0.04f}, {2.75f, 1.9f, 0.05f}, {3.9f, 1.3f, 0.035f}, {5.25f, 1.6f, 0.045f}};
  for (const auto& [turn, length, width] : RAYS) ray(turn, length, width);
  // Eight points an eighth of a turn apart, long and short in turn.
  for (int i = 0; i < 8; ++i) ray(0.2f + 0.7854f * static_cast<float>(i), i % 2 ? 0.28f : 0.5f, 0.07f);
  canvas.triangles(corners, nullptr, Blend::add);
  for (const float size : {2.2f, 0.9f}) {
    const Vec2 glow = Vec2{1, 0.85f} * size * unit;
    canvas.picture(blow_picture("spot"), {middle - glow / 2, glow}, Color(1, 0.74f, 0.36f, light), Blend::add);
  }
}

}  // namespace qm
