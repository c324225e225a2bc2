#include "ui/packs/tear_swipe.h"

#include <algorithm>

namespace qm {

float TearSwipe::precision(const Polygon& path, const Seam& seam) {
  constexpr float LEAST_SEAM = 1, LEAST_TRAVEL = 12, MOST_ZIGZAG = 0.45f;
  const float span = (seam[1] - seam[0]).length();
  if (path.size() < 2 || span < LEAST_SEAM) return -1;
  const float travel = (path.back() - path.front()).length();
  if (travel < LEAST_TRAVEL) return -1;
  const Vec2 along = (seam[1] - seam[0]) / span;
  float apart = 0, length = 0;
  for (size_t i = 0; i < path.size(); ++i) {
    apart += std::abs((path[i] - seam[0]).cross(along));
    if (i > 0) length += (path[i] - path[i - 1]).length();
  }
  const float deviation = apart / static_cast<float>(path.size()) / span, zigzag = length / travel - 1;
  const float clean = std::clamp(1 - deviation / CLEAN_DEV, 0.0f, 1.0f);
  const float straight = std::clamp(1 - zigzag / MOST_ZIGZAG, 0.0f, 1.0f);
  return std::clamp(clean * (0.7f + 0.3f * straight), 0.0f, 1.0f);
}

const TearGrade& TearSwipe::grade(float precision) {
  static constexpr std::pair<float, TearGrade> GRADES[] = {
      {GRADE_PERFECT, {"pack_opening.grade_perfect", {1, 0.9f, 0.42f}}},
      {GRADE_GREAT, {"pack_opening.grade_great", {0.62f, 0.9f, 1}}},
      {GRADE_GOOD, {"pack_opening.grade_good", {0.74f, 0.88f, 1}}},
      {GRADE_OK, {"pack_opening.grade_ok", {0.85f, 0.85f, 0.94f}}},
      {0, {"pack_opening.grade_bad", {0.98f, 0.64f, 0.56f}}}};
  for (const auto& [least, grade] : GRADES)
    if (precision >= least) return grade;
  return std::end(GRADES)[-1].second;
}

}  // namespace qm
