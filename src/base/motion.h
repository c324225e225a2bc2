// Small keyframed animations written as data: what moves, over which times. Card moments and the art of cards use them.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"

namespace qm {

struct MotionKey {
  double time = 0, value = 0;
  std::string ease;  // leads into this key; "out_quad" for example, empty: linear
  bool operator==(const MotionKey&) const = default;
};
struct MotionTrack {
  std::string layer, prop;
  std::vector<MotionKey> keys;  // by ascending time, never empty
  bool operator==(const MotionTrack&) const = default;
};
struct MotionSequence {
  double delay = 0;                      // before it begins
  double enter = 0, hold = 0, exit = 0;  // seconds of entering, holding and leaving the pose
  std::vector<MotionTrack> tracks;

  bool empty() const { return tracks.empty(); }
  double length() const { return enter + hold + exit; }
  // Leaving plays the keys backward: returns the key time for `past` seconds after the hold.
  double exit_time(double past) const { return exit > 0 ? std::max(0.0, enter * (1 - past / exit)) : 0; }
  bool operator==(const MotionSequence&) const = default;
};

inline constexpr std::array<std::string_view, 7> MOTION_PROPERTIES = {"opacity",  "scale",    "scale_x", "scale_y",
                                                                      "rotation", "offset_x", "offset_y"};
inline constexpr size_t MAX_MOTION_TRACKS = 16;

// {"enter", "hold", "exit", "tracks": [{"layer", "prop", "keys": [[time, value, ease], ...]}, ...]}. Unusable parts are
// left out, and so are tracks of other layers when `layers` names some.
MotionSequence read_motion(const Json& record, const std::vector<std::string_view>& layers = {});

}  // namespace qm
