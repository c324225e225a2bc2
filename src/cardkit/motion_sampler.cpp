/*
 * Turns keyframes into numbers: value() reads one track, pose() combines the tracks of a layer,
 * and key_time() maps playing time to the time at which keys are read.
 */
#include "cardkit/motion_sampler.h"

#include "scene/tween.h"

namespace qm {

// Keys must be sorted by time. Of keys at the same time the last one counts, which also keeps the
// divisor above zero. The curve belongs to the key being approached.
double MotionSampler::value(const MotionTrack& track, double time) {
  const std::vector<MotionKey>& keys = track.keys;
  if (keys.empty()) return 0;
  size_t next = 0;
  while (next < keys.size() && keys[next].time <= time) ++next;
  if (next == 0) return keys.front().value;
  if (next == keys.size()) return keys.back().value;
  const MotionKey &from = keys[next - 1], &to = keys[next];
  const float share = static_cast<float>((time - from.time) / (to.time - from.time));
  return from.value + (to.value - from.value) * ease(curve_named(to.ease), share);
}

// Scale tracks multiply; for the other properties a later track replaces an earlier one.
MotionPose MotionSampler::pose(const MotionSequence& sequence, std::string_view layer, double time) {
  MotionPose pose;
  for (const MotionTrack& track : sequence.tracks) {
    if (track.layer != layer) continue;
    const float value = static_cast<float>(MotionSampler::value(track, time));
    if (track.prop == "opacity")
      pose.opacity = value;
    else if (track.prop == "scale")
      pose.scale = pose.scale * value;
    else if (track.prop == "scale_x")
      pose.scale.x *= value;
    else if (track.prop == "scale_y")
      pose.scale.y *= value;
    else if (track.prop == "rotation")
      pose.rotation = value;
    else if (track.prop == "offset_x")
      pose.offset.x = value;
    else if (track.prop == "offset_y")
      pose.offset.y = value;
  }
  return pose;
}

// With enter 0.5 and hold 0.9, time 1.5 hands 0.1 to exit_time().
double MotionSampler::key_time(const MotionSequence& sequence, double time) {
  const double past = time - sequence.enter - sequence.hold;
  return past > 0 && sequence.exit > 0 ? sequence.exit_time(past) : time;
}

}  // namespace qm
