/*
 * Animates a coin along an arc between two points: fly adds it to a layer, a tween calls place
 * until it lands, then the coin is freed and landed runs.
 */
#include "ui/hud/priority_coin.h"

#include <cmath>

#include "scene/tween.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {}

PriorityCoin::PriorityCoin() {
  pointer = Pointer::ignore;
  set_size({2 * RADIUS, 2 * RADIUS});
  set_pivot({RADIUS, RADIUS});
  set_screen_placed(true);
  set_layer(80);
}

PriorityCoin* PriorityCoin::fly(Control& layer, Vec2 from, Vec2 to, double pace, std::function<void()> landed) {
  if (!Fx::flights_on() || !layer.shown()) {
    if (landed) landed();
    return nullptr;
  }
  PriorityCoin& coin = layer.add<PriorityCoin>();
  coin.place(from, to, 0);
  // The lower limit on pace keeps the duration above zero.
  tween(coin)
      .each(TIME * std::max(pace, 0.01), [&coin, from, to](float t) { coin.place(from, to, t); })
      .curve(Curve::sine_in_out)
      .call([&coin, landed = std::move(landed)] {
        coin.free_later();
        if (landed) landed();
      });
  return &coin;
}

// Halfway, at t = 0.5, the coin is 90 above the straight line and 1.35 times as large. At 0.25 and
// 0.75 it is seen edge on, where 0.08 keeps a sliver visible.
void PriorityCoin::place(Vec2 from, Vec2 to, float t) {
  const float height = std::sin(PI * t), swell = 1 + 0.35f * height;
  set_position(from.lerp(to, t) - Vec2{RADIUS, RADIUS + height * ARC});
  set_scale({std::max(std::abs(std::cos(PI * TURNS * t)), 0.08f) * swell, swell});
}

void PriorityCoin::draw(Canvas& canvas) {
  const Vec2 middle{RADIUS, RADIUS};
  canvas.disc(middle, RADIUS, RIM);
  canvas.disc(middle, RADIUS - 3, GOLD);
  canvas.circle(middle, RADIUS - 8, FACE, 2);
  Polygon star;
  for (int i = 0; i < 10; ++i) {
    // Ten corners, 36 degrees apart, alternate between radius 18 and 8.1 and make five points.
    const float radius = i % 2 ? 8.1f : 18;
    star.push_back(middle + Vec2{0, -radius}.rotated(PI / 5 * static_cast<float>(i)));
  }
  canvas.polygon(star, FACE);
}

}  // namespace qm
