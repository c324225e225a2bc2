// Sorts windows into the three shapes that presentation documents tell apart. The battle screen asks when it opens and
// whenever its size changes.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/geometry.h"

namespace qm {

class PresentationBreakpoints {
 public:
  static constexpr double NARROW_DP = 1000.0;  // a landscape window narrower than this is a phone's
  static std::string forced;                   // when not empty, the answer of `current`

  static std::string_view of(Vec2 window_pixels, double pixels_per_dp);
  // `dots_per_inch` counts on Android only, where the screen's scale says nothing.
  static double pixels_per_dp(double screen_scale, double dots_per_inch);
  // `window` is the pixel size of the window that shows the asking widget, if there is one.
  static std::string current(std::optional<Vec2> window, double pixels_per_dp);
};

}  // namespace qm
