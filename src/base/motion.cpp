/*
 * Turns a JSON record into a MotionSequence and drops entries that it cannot use. read_motion
 * clamps the durations and filters the tracks; read_keys filters and sorts the keys of a track
 * that passed.
 */
#include "base/motion.h"

#include "base/json.h"

namespace qm {

namespace {

std::vector<MotionKey> read_keys(const Json& list) {
  std::vector<MotionKey> keys;
  for (const Json& key : list) {
    if (!key.is_array() || key.size() < 2 || !key[0].is_number() || !key[1].is_number()) continue;
    const double time = key[0].get<double>();
    if (time < 0) continue;
    keys.push_back({time, key[1].get<double>(), key.size() > 2 && key[2].is_string() ? key[2].get<std::string>() : ""});
  }
  // Stable, so keys with the same time keep the order in which they were written.
  std::stable_sort(keys.begin(), keys.end(), [](const MotionKey& a, const MotionKey& b) { return a.time < b.time; });
  return keys;
}

template <class List>
bool names(const List& list, const std::string& name) {
  return std::find(list.begin(), list.end(), name) != list.end();
}

}  // namespace

MotionSequence read_motion(const Json& record, const std::vector<std::string_view>& layers) {
  MotionSequence sequence;
  sequence.enter = std::max(0.0, get_real(record, "enter"));
  sequence.hold = std::max(0.0, get_real(record, "hold"));
  sequence.exit = std::max(0.0, get_real(record, "exit"));
  for (const Json& entry : get_list(record, "tracks")) {
    // Counts accepted tracks, so rejected entries do not use up the limit.
    if (sequence.tracks.size() == MAX_MOTION_TRACKS) break;
    MotionTrack track{get_text(entry, "layer"), get_text(entry, "prop"), {}};
    if (!names(MOTION_PROPERTIES, track.prop) || (!layers.empty() && !names(layers, track.layer))) continue;
    track.keys = read_keys(get_list(entry, "keys"));
    // A track whose keys all have negative times, for example, arrives here without keys and is
    // dropped.
    if (!track.keys.empty()) sequence.tracks.push_back(std::move(track));
  }
  return sequence;
}

}  // namespace qm
