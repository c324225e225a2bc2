#include "ui/progress/compass_star.h"

#include <cmath>

#include "cardkit/livery.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/palette.h"

namespace qm {

void draw_compass_star(Canvas& canvas, Vec2 center, float reach, float turn) {
  constexpr int POINTS = 16;
  constexpr float ROUND = 6.2831853f;
  constexpr float LONGEST = 1.34f, OUTER[] = {LONGEST, 1.03f, 1.17f, 1.03f}, INNER = 0.88f;
  constexpr Color GOLD = Color::hex("e8ad3e");
  const float unit = reach / LONGEST;
  const auto at = [&](float step, float share) {
    const float angle = turn + ROUND * step / POINTS;
    return center + Vec2(std::sin(angle), -std::cos(angle)) * (unit * share);
  };
  Polygon star;
  for (int i = 0; i < POINTS; ++i) {
    star.push_back(at(static_cast<float>(i), OUTER[i % 4]));
    star.push_back(at(static_cast<float>(i) + 0.5f, INNER));
  }
  draw_lamp(canvas, center, Vec2(reach, reach) * 2.5f, Palette::GLOW.with_alpha(0.5f));
  canvas.polyline(star, Livery::CUT, 5, true);
  canvas.polygon(star, GOLD);
  canvas.polyline(star, Palette::IVORY, 1.4f, true);
}

}  // namespace qm
