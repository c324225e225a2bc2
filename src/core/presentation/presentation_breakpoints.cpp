#include "core/presentation/presentation_breakpoints.h"

#include <algorithm>

#include "base/platform.h"

namespace qm {

std::string PresentationBreakpoints::forced;

std::string_view PresentationBreakpoints::of(Vec2 window_pixels, double pixels_per_dp) {
  if (window_pixels.y > window_pixels.x) return "phone-portrait";
  return window_pixels.x / std::max(pixels_per_dp, 0.1) < NARROW_DP ? "phone-landscape" : "desktop";
}

double PresentationBreakpoints::pixels_per_dp(double screen_scale, double dots_per_inch) {
  return std::max(1.0, has_feature("android") ? dots_per_inch / 160.0 : screen_scale);
}

std::string PresentationBreakpoints::current(std::optional<Vec2> window, double pixels_per_dp) {
  if (!forced.empty()) return forced;
  if (!window || no_display()) return "desktop";
  return std::string(of(*window, pixels_per_dp));
}

}  // namespace qm
