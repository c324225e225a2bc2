// How well a swipe follows the seam of a pack.
#pragma once

#include <array>
#include <string_view>

#include "base/color.h"
#include "base/geometry.h"

namespace qm {

struct TearGrade {
  std::string_view key;  // of its word
  Color color;
};

class TearSwipe {
 public:
  static constexpr float TEAR_AT = 0.6f;     // let go from here on, a pack opens
  static constexpr float CLEAN_DEV = 0.26f;  // mean distance from the seam, in its lengths, that is not clean at all
  static constexpr float GRADE_PERFECT = 0.85f, GRADE_GREAT = 0.68f, GRADE_GOOD = 0.46f, GRADE_OK = 0.26f;

  using Seam = std::array<Vec2, 2>;
  static float precision(const Polygon& path, const Seam& seam);  // 0 to 1; -1: too short to be rated
  static const TearGrade& grade(float precision);
};

}  // namespace qm
