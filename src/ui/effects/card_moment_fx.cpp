#include "ui/effects/card_moment_fx.h"

#include <algorithm>

#include "base/json.h"
#include "cardkit/motion_sampler.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

struct Landing {
  std::string_view style;
  double deployed, revealed;
};
constexpr Landing LANDING_TIMES[] = {{"slam", 0.2, 0.69}, {"float", 0.7, 0.92}, {"", 0.3, 0.72}};
const Landing& times_of(std::string_view style) {
  return *std::find_if(std::begin(LANDING_TIMES), std::end(LANDING_TIMES) - 1,
                       [&](const Landing& landing) { return landing.style == style; });
}

struct Preset {
  std::string_view name;
  MotionSequence sequence;
};

MotionSequence in_place(double seconds, std::vector<MotionTrack> tracks) {
  MotionSequence sequence;
  sequence.enter = seconds;
  for (MotionTrack& track : tracks) track.layer = CardMoments::SEQUENCE_LAYER;
  sequence.tracks = std::move(tracks);
  return sequence;
}

const std::vector<Preset>& presets() {
  // clang-format off
  static const std::vector<Preset> PRESETS = {
      {"double_spin", in_place(0.62, {{"", "rotation", {{0, 0, ""}, {0.62, 720, "out_quad"}}},
                                      {"", "scale", {{0, 1, ""}, {0.16, 1.14, "out_quad"}, {0.62, 1, "out_back"}}}})},
      {"ascend", in_place(0.78, {{"", "offset_y", {{0, 0, ""}, {0.28, -34, "out_quad"}, {0.5, -34, ""}, {0.78, 0, "out_back"}}},
                                 {"", "scale", {{0, 1, ""}, {0.28, 1.16, "out_quad"}, {0.5, 1.16, ""}, {0.78, 1, "out_back"}}}})},
      {"pulse", in_place(0.6, {{"", "scale", {{0, 1, ""}, {0.12, 1.12, "out_quad"}, {0.28, 0.98, "in_out_quad"},
                                              {0.42, 1.08, "out_quad"}, {0.6, 1, "in_out_quad"}}}})},
      {"flare", in_place(0.5, {{"", "scale", {{0, 1, ""}, {0.1, 1.22, "out_quad"}, {0.5, 1, "out_back"}}},
                               {"", "rotation", {{0, 0, ""}, {0.05, -3, ""}, {0.1, 3, ""}, {0.16, -1.5, ""}, {0.22, 0, ""}}}})},
      {"drain", in_place(0.56, {{"", "scale", {{0, 1, ""}, {0.26, 0.9, "in_out_quad"}, {0.56, 1, "out_back"}}},
                                {"", "opacity", {{0, 1, ""}, {0.26, 0.7, "in_out_quad"}, {0.56, 1, "out_quad"}}}})},
  };
  // clang-format on
  return PRESETS;
}

template <size_t N>
std::string_view one_of(const std::array<std::string_view, N>& names, std::string_view name) {
  const auto found = std::find(names.begin(), names.end(), name);
  return found == names.end() ? std::string_view() : *found;
}

}  // namespace

double CardMomentFx::land_at(std::string_view landing) { return times_of(landing).deployed; }
double CardMomentFx::reveal_land_at(std::string_view landing) { return times_of(landing).revealed; }

bool CardMomentFx::active() { return Fx::flights_on(); }

CardMoment CardMomentFx::value_for(CardRef card, std::string_view kind) {
  return card->empty() || !active() ? CardMoment() : CardMoments::moment_value(card, kind);
}
std::string_view CardMomentFx::landing_of(const CardMoment& moment) { return one_of(LANDINGS, moment.preset); }
std::string_view CardMomentFx::attack_of(const CardMoment& moment) { return one_of(ATTACKS, moment.preset); }

const MotionSequence& CardMomentFx::preset_sequence(std::string_view name) {
  static const MotionSequence NONE;
  for (const Preset& preset : presets())
    if (preset.name == name) return preset.sequence;
  return NONE;
}

CardMomentFx::Sequences CardMomentFx::sequences_of(const CardMoment& moment) {
  Sequences sequences;
  for (const MotionSequence* sequence : {&preset_sequence(moment.preset), &moment.sequence})
    if (!sequence->empty()) sequences.push_back(*sequence);
  return sequences;
}

CardMomentFx::Sequences CardMomentFx::delayed(Sequences sequences, double seconds) {
  for (MotionSequence& sequence : sequences) sequence.delay += std::max(seconds, 0.0);
  return sequences;
}

double CardMomentFx::length_of(const Sequences& sequences) {
  double length = 0;
  for (const MotionSequence& sequence : sequences) length = std::max(length, sequence.delay + sequence.length());
  return length;
}

CardMomentFx::Pose CardMomentFx::pose(const Sequences& sequences, double time) {
  Pose pose;
  for (const MotionSequence& sequence : sequences) {
    const double since = time - sequence.delay, held = sequence.enter + sequence.hold;
    if (since < 0) continue;
    const double at = sequence.exit > 0 ? MotionSampler::key_time(sequence, since) : std::min(since, held);
    const MotionPose part = MotionSampler::pose(sequence, CardMoments::SEQUENCE_LAYER, at);
    pose.scale = pose.scale * part.scale;
    pose.rotation += part.rotation;
    pose.offset += part.offset;
    pose.opacity *= part.opacity;
  }
  return pose;
}

}  // namespace qm
