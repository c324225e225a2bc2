#include "ui/scenery/lamplight.h"

#include "base/random.h"
#include "cardkit/livery.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

void Lamplight::draw(Canvas& canvas) {
  constexpr uint64_t SEED = 11;
  constexpr int SPECKS = 90;
  struct Beam {
    float from, to, foot_from, foot_to, light;  // shares of the width: above, and where it fades out
  };
  constexpr Beam BEAMS[] = {
      {0.1f, 0.2f, 0.2f, 0.52f, 0.1f}, {0.17f, 0.21f, 0.4f, 0.58f, 0.08f}, {0.22f, 0.3f, 0.56f, 0.92f, 0.07f}};
  const Vec2 area = size();
  const Color lamp = Palette::LAMP.mixed(Palette::GLOW, 0.5f), none = lamp.with_alpha(0);
  draw_lamp(canvas, area * Vec2(0.2f, -0.06f), {area.x * 1.5f, area.y * 2}, lamp.with_alpha(0.3f * _strength));
  std::vector<Vertex> corners;
  for (const Beam& beam : BEAMS) {
    const Color light = lamp.with_alpha(beam.light * _strength);
    const Vertex a{{beam.from * area.x, 0}, {}, none}, b{{(beam.from + beam.to) / 2 * area.x, 0}, {}, light},
        c{{beam.to * area.x, 0}, {}, none}, d{{beam.foot_from * area.x, area.y * 0.95f}, {}, none},
        e{{(beam.foot_from + beam.foot_to) / 2 * area.x, area.y * 0.95f}, {}, none},
        f{{beam.foot_to * area.x, area.y * 0.95f}, {}, none};
    for (const Vertex& corner : {a, b, d, b, e, d, b, c, f, b, f, e}) corners.push_back(corner);
  }
  canvas.triangles(corners, nullptr, Blend::add);

  Rng rng(SEED);
  const auto between = [&rng](double from, double to) { return static_cast<float>(rng.real(from, to)); };
  for (int i = 0; i < SPECKS; ++i) {
    const float down = between(0.04, 0.95), across = between(0, 1);
    const Vec2 at{area.x * (0.1f + 0.1f * down + across * (0.2f + 0.5f * down)), area.y * down};
    const float near = between(0, 1), reach = 5 + 9 * near * near;
    canvas.picture(Fx::dot(), {at, {reach, reach}}, lamp.lightened(0.3f).with_alpha((0.2f + 0.5f * near) * _strength),
                   Blend::add);
  }
}

void InkAbove::draw(Canvas& canvas) {
  constexpr float WHOLE = 0.6f, DARK = 0.94f;  // how far down it is quite dark, and how dark
  const float full = size().y * _reach * WHOLE, gone = size().y * _reach;
  const Color ink = Livery::CUT.with_alpha(DARK), none = Livery::CUT.with_alpha(0);
  canvas.rect({{}, {size().x, full}}, ink);
  canvas.polygon({{0, full}, {size().x, full}, {size().x, gone}, {0, gone}}, {ink, ink, none, none});
}

}  // namespace qm
