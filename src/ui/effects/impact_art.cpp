#include "ui/effects/impact_art.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "base/random.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

constexpr float TURN = 6.2831853f;
Vec2 around(float angle, float radius) { return Vec2(std::cos(angle), std::sin(angle)) * radius; }
float fraction(float x) { return x - std::floor(x); }

// A piece that is drawn by one function
class Drawn : public Control {
 public:
  Drawn(std::string title, Vec2 box, std::function<void(Canvas& canvas, Vec2 size)> drawing)
      : _drawing(std::move(drawing)) {
    name = std::move(title);
    pointer = Pointer::ignore;
    set_size(box);
    set_pivot(box / 2);
  }
  void draw(Canvas& canvas) override { _drawing(canvas, size()); }

 private:
  std::function<void(Canvas&, Vec2)> _drawing;
};

Polygon star(Vec2 center, float outer) {
  constexpr int POINTS = 28;
  constexpr float INNER = 0.62f;
  Polygon points;
  for (int j = 0; j < POINTS; ++j)
    points.push_back(center +
                     around(TURN * static_cast<float>(j) / POINTS - TURN / 4, j % 2 == 0 ? outer : outer * INNER));
  return points;
}

}  // namespace

std::unique_ptr<Control> ImpactArt::rays(Vec2 view, Color color, int count) {
  constexpr float REACH = 0.78f, LIT = 0.42f;
  const int spokes = std::max(count, 2);
  return std::make_unique<Drawn>("Rays", view, [color, spokes](Canvas& canvas, Vec2 size) {
    const Vec2 center = size / 2;
    const float reach = REACH * std::max(size.x, size.y), step = TURN / static_cast<float>(spokes);
    for (int i = 0; i < spokes; ++i) {
      const float from = step * static_cast<float>(i);
      canvas.polygon({center, center + around(from, reach), center + around(from + LIT * step, reach)}, color);
    }
  });
}

std::unique_ptr<Control> ImpactArt::beam(Vec2 center, float length, Color color, float degrees, float thickness) {
  const Vec2 box{length, thickness};
  auto beam = std::make_unique<Drawn>("Beam", box, [color](Canvas& canvas, Vec2 size) {
    canvas.rect({{}, size}, color);
  });
  beam->blend = Fx::ADDITIVE;
  beam->set_position(center - box / 2);
  beam->set_rotation(degrees * TURN / 360);
  return beam;
}

std::unique_ptr<Particles> ImpactArt::burst(Vec2 at, Color color, int count) {
  ParticleLook look;
  look.amount = Fx::particle_count(count);
  look.lifetime = 0.38;
  look.released_at_once = 0.95f;
  look.speed_min = 140, look.speed_max = 420, look.damping = 220;
  look.size_min = 0.6f * Fx::DOT_SIZE, look.size_max = 1.6f * Fx::DOT_SIZE;
  look.color = color;
  look.texture = Fx::dot(), look.blend = Fx::ADDITIVE;
  auto burst = std::make_unique<Particles>(look);
  burst->name = "Burst";
  burst->pointer = Pointer::ignore;
  burst->set_position(at);
  return burst;
}

std::unique_ptr<Control> ImpactArt::speed_lines(Vec2 view, Color color) {
  return std::make_unique<Drawn>("SpeedLines", view, [color](Canvas& canvas, Vec2 size) {
    const Vec2 center = size / 2;
    const float reach = std::max(size.x, size.y);
    for (int i = 0; i < SPEED_LINES; ++i) {
      const auto n = static_cast<float>(i);
      const float angle = TURN * n / SPEED_LINES + 0.12f * std::sin(1.7f * n);
      const float from = 0.3f + 0.18f * fraction(0.37f * n), to = 0.55f + 0.35f * fraction(0.61f * n);
      canvas.line(center + around(angle, reach * from), center + around(angle, reach * to), color.with_alpha(0.8f),
                  1.5f + 3.5f * fraction(0.53f * n));
    }
  });
}

std::unique_ptr<Control> ImpactArt::comic_bubble(const std::string& text, Color color, float side) {
  constexpr float LEAN = -8 * TURN / 360;
  auto bubble = std::make_unique<Drawn>("ComicBubble", Vec2(side, side), [color](Canvas& canvas, Vec2 size) {
    const Vec2 center = size / 2;
    const float outer = 0.48f * size.x;
    const Polygon edge = star(center, outer);
    canvas.polygon(edge, color);
    canvas.polyline(edge, Palette::INK, 10, true);
    canvas.polygon(star(center, outer * 0.72f), color.lightened(0.25f).with_alpha(0.85f));
  });
  Label& word = bubble->adopt(DisplayName::make(text, std::floor(0.26f * side), Color(1, 1, 1)));
  word.cover();
  word.pointer = Pointer::ignore;
  word.set_align(Align::center, Align::center);
  word.set_pivot(Vec2(side, side) / 2);
  word.set_rotation(LEAN);
  return bubble;
}

std::unique_ptr<Control> ImpactArt::radial_glow(Color color, Vec2 size) {
  constexpr int PIXELS = 128;
  constexpr float MIDDLE = 0.85f;
  auto glow = std::make_unique<PictureBox>(
      radial_gradient({{0, color.with_alpha(MIDDLE)}, {1, color.with_alpha(0)}}, PIXELS), PictureBox::Mode::stretch);
  glow->name = "RadialGlow";
  glow->pointer = Pointer::ignore;
  glow->set_size(size);
  glow->set_pivot(size / 2);
  return glow;
}

void ImpactArt::splinters(Control& host, Vec2 at, Color color, int count, float reach, double seconds) {
  constexpr float FALL = 0.35f, LONGEST = 40, SHORTEST = 9;
  if (!host.in_tree() || !Fx::tweens_on()) return;
  struct Shard {
    float angle, way, length, width;
  };
  std::vector<Shard> shards;
  Rng rng = Rng::random();
  const auto between = [&rng](float from, float to) { return static_cast<float>(rng.real(from, to)); };
  for (int i = 0; i < Fx::particle_count(count); ++i)
    shards.push_back({between(0, TURN), between(0.3f, 1), between(SHORTEST, LONGEST), between(1, 2.5f)});
  const auto time = std::make_shared<float>(0.0f);
  auto made = std::make_unique<Drawn>("Splinters", Vec2(reach, reach) * 2, [=](Canvas& canvas, Vec2 size) {
    const float gone = 1 - (1 - *time) * (1 - *time);
    std::vector<Vertex> corners;
    for (const Shard& shard : shards) {
      const Vec2 out = around(shard.angle, 1), aside = Vec2(-out.y, out.x) * shard.width;
      const Vec2 middle = size / 2 + out * (reach * shard.way * gone) + Vec2(0, reach * FALL * *time * *time);
      const Vec2 tip = out * (shard.length / 2);
      const Color light = color.lightened(shard.way * 0.5f);
      for (const Vec2 corner : {middle - tip, middle - aside, middle + tip, middle - tip, middle + tip, middle + aside})
        corners.push_back({corner, {}, light});
    }
    canvas.triangles(corners, nullptr, Blend::add);
  });
  Control& splinters = host.adopt(std::move(made));
  splinters.set_screen_placed(true);
  splinters.set_position(at - Vec2(reach, reach));
  splinters.set_layer(Fx::OVER_CHROME_Z);
  tween(splinters)
      .each(seconds, [&splinters, time](float now) { *time = now, splinters.redraw(); })
      .with()
      .to(seconds / 2, alpha_of(splinters), 0.0f)
      .delay(seconds / 2)
      .call([&splinters] { splinters.free_later(); });
}

void ImpactArt::streak(Control& host, Vec2 from, Vec2 to, Color color, float width, double seconds) {
  constexpr float ARRIVES = 0.22f, GLOW = 4;  // share of its time; how much wider its glow is
  const Vec2 way = to - from;
  if (!host.in_tree() || !Fx::tweens_on() || way.length() < 1) return;
  const auto time = std::make_shared<float>(0.0f);
  const Vec2 aside = Vec2(-way.y, way.x) / way.length() / 2;
  auto made = std::make_unique<Drawn>("Streak", Stage::get().size(), [=](Canvas& canvas, Vec2) {
    const float head = std::min(*time / ARRIVES, 1.0f), gone = std::max(*time - ARRIVES, 0.0f) / (1 - ARRIVES);
    const float tail = gone * gone, light = 1 - gone;
    const Vec2 a = from + way * tail, b = from + way * head, tip = b + way / way.length() * (2 * width);
    std::vector<Vertex> corners;
    const auto add = [&](float wide, Color at_head) {
      for (const Vertex& corner : {Vertex{a, {}, at_head.with_alpha(0)}, Vertex{b - aside * wide, {}, at_head},
                                   Vertex{b + aside * wide, {}, at_head}, Vertex{b - aside * wide, {}, at_head},
                                   Vertex{tip, {}, at_head}, Vertex{b + aside * wide, {}, at_head}})
        corners.push_back(corner);
    };
    add(width * GLOW, color.with_alpha(0.4f * light));
    add(width * 1.6f, color.with_alpha(0.8f * light));
    add(width * 0.7f, Color(1, 0.97f, 0.88f, light));
    canvas.triangles(corners, nullptr, Blend::add);
  });
  Control& streak = host.adopt(std::move(made));
  streak.set_screen_placed(true);
  streak.set_position({});
  streak.set_layer(Fx::OVER_CHROME_Z);
  tween(streak).each(seconds, [&streak, time](float now) { *time = now, streak.redraw(); }).call([&streak] {
    streak.free_later();
  });
}

void ImpactArt::ring(Control& host, Vec2 at, Color color, float from, float to, float width, double seconds,
                     bool filled) {
  constexpr float FADES_FROM = 0.3f, INSIDE = 0.22f;
  if (!host.in_tree() || !Fx::tweens_on()) return;
  const float reach = std::max(from, to) + width;
  const auto radius = std::make_shared<float>(from);
  auto made = std::make_unique<Drawn>("Ring", Vec2(reach, reach) * 2, [=](Canvas& canvas, Vec2 size) {
    if (filled) canvas.disc(size / 2, *radius, color.with_alpha(color.a * INSIDE));
    canvas.circle(size / 2, *radius, color, width);
  });
  Control& ring = host.adopt(std::move(made));
  ring.set_screen_placed(true);
  ring.set_position(at - Vec2(reach, reach));
  ring.set_layer(Fx::OVER_CHROME_Z);
  ring.blend = Fx::ADDITIVE;
  tween(ring)
      .each(seconds, from, to, [&ring, radius](float now) { *radius = now, ring.redraw(); })
      .curve(Curve::cubic_out)
      .with()
      .to(seconds, alpha_of(ring), 0.0f)
      .delay(seconds * FADES_FROM)
      .call([&ring] { ring.free_later(); });
}

}  // namespace qm
