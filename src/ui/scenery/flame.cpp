#include "ui/scenery/flame.h"

#include "cardkit/livery.h"

namespace qm {

namespace {

Polygon flame(Vec2 foot, float height) {
  constexpr Vec2 HALF[] = {{0, -1}, {0.12f, -0.78f}, {0.26f, -0.5f}, {0.3f, -0.26f}, {0.2f, -0.06f}, {0, 0}};
  Polygon outline;
  for (const Vec2 point : HALF) outline.push_back(foot + point * height);
  for (size_t i = std::size(HALF) - 2; i > 0; --i) outline.push_back(foot + Vec2(-HALF[i].x, HALF[i].y) * height);
  return outline;
}

}  // namespace

void draw_flame(Canvas& canvas, Vec2 foot, float height) {
  const Polygon outer = flame(foot, height);
  canvas.polyline(outer, Livery::CUT, height / 10, true);
  canvas.polygon(outer, Color::hex("ffa630"));
  canvas.polygon(flame(foot - Vec2(0, height / 16), height * 0.6f), Color::hex("fff3c8"));
}

}  // namespace qm
