// What the 3D presentation may cost, at both levels of the player's setting. Whoever builds a part of it asks once. The
// table itself is drawn once, so it is as sharp on both.
#pragma once

#include <cstddef>
#include <string_view>

namespace qm {

struct QualityProfile {
  int face_scale;  // pixels a unit of the pictures that lie on cards
  int pool;        // how many of them are kept
  int per_frame;   // and composed in a frame
  bool shadows, particles, art_idle;
};

class Quality3D {
 public:
  static constexpr std::string_view HIGH = "high", LOW = "low";
  static const QualityProfile& profile(std::string_view level = "");  // empty: the player's; an unknown one is high
  static size_t texture_bytes(std::string_view level = "");           // of a full pool
};

}  // namespace qm
