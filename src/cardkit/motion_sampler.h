// Reads small keyframed animations (base/motion.h): the value of a track at a time, and the pose that all tracks of a
// layer add up to.
#pragma once

#include <string_view>

#include "base/geometry.h"
#include "base/motion.h"

namespace qm {

struct MotionPose {
  float opacity = 1, rotation = 0;  // degrees
  Vec2 scale{1, 1}, offset;         // offsets are in the animation's own unit
  bool operator==(const MotionPose&) const = default;
};

class MotionSampler {
 public:
  static double value(const MotionTrack& track, double time);  // clamped to the first and last key
  static MotionPose pose(const MotionSequence& sequence, std::string_view layer, double time);
  // Where to read the keys, `time` seconds after the start: entering, holding, then running back.
  static double key_time(const MotionSequence& sequence, double time);
};

}  // namespace qm
