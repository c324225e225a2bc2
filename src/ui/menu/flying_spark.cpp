/*
 * Moves a glowing head along a curve between two points and reports its arrival. `fly` puts a
 * spark into the host and tweens `_way` from 0 to 1. `draw` works out the head and the tail from
 * `_way` alone.
 */
#include "ui/menu/flying_spark.h"

#include <algorithm>

#include "scene/canvas.h"
#include "scene/tween.h"
#include "ui/toolkit/fx.h"

namespace qm {

FlyingSpark::FlyingSpark(Vec2 from, Vec2 to) : _from(from), _to(to) {
  constexpr float RISES = 0.06f;  // height of the arc above the higher end, as a share of the distance
  name = "FlyingSpark";
  pointer = Pointer::ignore;
  blend = Blend::add;
  set_screen_placed(true);
  set_layer(Fx::OVER_CHROME_Z);
  // The middle control point of the curve: for (0, 100) to (300, 500) the distance is 500, so it
  // is (150, 70).
  _over = {(from.x + to.x) / 2, std::min(from.y, to.y) - RISES * (to - from).length()};
}

void FlyingSpark::fly(Control& host, Vec2 from, Vec2 to, std::function<void()> arrived) {
  constexpr double SECONDS = 0.55;
  if (!Fx::flights_on()) return arrived();
  // `make_unique` can't reach the private constructor, hence the plain `new`. The host owns the
  // spark from here on.
  auto& spark = static_cast<FlyingSpark&>(host.adopt(std::unique_ptr<Control>(new FlyingSpark(from, to))));
  tween(spark)
      .each(SECONDS, 0.0f, 1.0f,
            [&spark](float way) {
              spark._way = way;
              spark.redraw();
            })
      .curve(Curve::sine_in_out)
      .call([&spark, arrived = std::move(arrived)] {
        spark.free_later();
        arrived();
      });
}

Vec2 FlyingSpark::_point(float way) const {
  const float rest = 1 - way;
  return _from * (rest * rest) + _over * (2 * rest * way) + _to * (way * way);
}

void FlyingSpark::draw(Canvas& canvas) {
  constexpr int BEADS = 64;
  constexpr float TAIL = 0.45f, HEAD = 20;
  constexpr Color GOLD = Color::hex("ffbe5a"), WHITE = Color::hex("fff6dc");
  for (int i = BEADS; i >= 0; --i) {
    const float back = static_cast<float>(i) / BEADS, way = _way - back * TAIL;
    // Early in the flight part of the tail would lie before the start: at `_way` 0.2, bead 32
    // gives 0.2 - 0.225.
    if (way < 0) continue;
    const float fades = 1 - back;
    canvas.disc(_point(way), HEAD * 1.8f * fades, GOLD.with_alpha(0.08f * fades));
    canvas.disc(_point(way), HEAD * 0.5f * fades, GOLD.with_alpha(0.3f * fades));
  }
  canvas.disc(_point(_way), HEAD, GOLD.with_alpha(0.5f));
  canvas.disc(_point(_way), HEAD * 0.5f, WHITE);
}

}  // namespace qm
