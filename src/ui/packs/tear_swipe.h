// How well a swipe follows the seam of a pack.
#pragma once

#include <array>
#include <string_view>

#include "base/color.h"
#include "base/geometry.h"

namespace qm {

struct TearGrade {
  std::string_view key;  // text key of its word
  Color color;
};

class TearSwipe {
 public:
  static constexpr float TEAR_AT = 0.6f;     // a pack that is released from here on opens
  static constexpr float CLEAN_DEV = 0.26f;  // mean distance from the seam that counts as 0, in lengths of the seam
  static constexpr float GRADE_PERFECT = 0.85f, GRADE_GREAT = 0.68f, GRADE_GOOD = 0.46f, GRADE_OK = 0.26f;

  using Seam = std::array<Vec2, 2>;
  static float precision(const Polygon& path, const Seam& seam);  // 0 to 1; -1: too short to be rated
  static const TearGrade& grade(float precision);
};

}  // namespace qm
