// The budget of the 3D presentation for each level of the player's quality setting. Parts read it once, when they are
// built. The table itself is rendered only once, so it is equally sharp on both levels.
#pragma once

#include <cstddef>
#include <string_view>

namespace qm {

struct QualityProfile {
  int face_scale;  // pixels per unit in the pictures of card faces
  int pool;        // number of pictures kept
  int per_frame;   // pictures rendered in one frame
  bool shadows, particles, art_idle;
};

class Quality3D {
 public:
  static constexpr std::string_view HIGH = "high", LOW = "low";
  static const QualityProfile& profile(std::string_view level = "");  // empty: the player's; unknown: high
  static size_t texture_bytes(std::string_view level = "");           // of a full pool
};

}  // namespace qm
