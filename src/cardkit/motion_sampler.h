// Reads small keyframed animations (base/motion.h): the value of a track at a time, and the pose that all tracks of a
// layer make together.
#pragma once

#include <string_view>

#include "base/geometry.h"
#include "base/motion.h"

namespace qm {

struct MotionPose {
  float opacity = 1, rotation = 0;  // degrees
  Vec2 scale{1, 1}, offset;         // offsets are in whatever measure the animation is written in
  bool operator==(const MotionPose&) const = default;
};

class MotionSampler {
 public:
  static double value(const MotionTrack& track, double time);  // the first and last keys hold outside
  static MotionPose pose(const MotionSequence& sequence, std::string_view layer, double time);
  // The time of the keys to show when the whole runs since `time`: entering, holding, then running back.
  static double key_time(const MotionSequence& sequence, double time);
};

}  // namespace qm
