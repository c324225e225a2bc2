#include "ui/progress/lip_studs.h"

#include "cardkit/livery.h"
#include "ui/scenery/lamp.h"

namespace qm {

namespace {

constexpr float STUD_RIM = 4, CORNER = 46;  // where the frame's bar lies, and how far its corners reach
constexpr Color IRON = Color::hex("3a3d58");

Polygon diamond(Vec2 middle, float half) {
  return {middle - Vec2(0, half), middle + Vec2(half, 0), middle + Vec2(0, half), middle - Vec2(half, 0)};
}

}  // namespace

void draw_lip_studs(Canvas& canvas, float width, const std::vector<LipStud>& studs) {
  const float step = (width - 2 * CORNER) / static_cast<float>(std::max<size_t>(studs.size(), 2) - 1);
  for (size_t i = 0; i < studs.size(); ++i) {
    const auto& [metal, half, empty] = studs[i];
    const Vec2 at(CORNER + step * static_cast<float>(i), STUD_RIM);
    if (half == LipStud::PRESENT) draw_lamp(canvas, at, {96, 96}, metal.with_alpha(0.7f));
    Facets facets(canvas);
    facets.fill(diamond(at, half + 3), Livery::CUT);
    facets.pyramid(diamond(at, half), at, Ramp::metal(empty ? IRON : metal));
    if (empty) facets.fill(diamond(at, half * 0.62f), Livery::CUT);
  }
}

}  // namespace qm
