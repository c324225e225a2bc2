/*
 * Advances a clock through an intro or idle sequence and poses the layers of a card or the parts
 * of an emblem to match. _begin() sets the state, turns updates on and applies the first pose at
 * once; update() then moves the clock, and stop() turns updates off but leaves the pose.
 */
#include "cardkit/motion_player.h"

#include <cmath>
#include <set>

#include "cardkit/motion_sampler.h"

namespace qm {

namespace {

// Least time that a still pose is shown: a hold of 0.1 still lasts 0.3 seconds.
constexpr double STILL_SECONDS = 0.3;

}  // namespace

ArtMotion ArtMotion::read(const Json& record) {
  return {read_motion(get_record(record, "intro")), read_motion(get_record(record, "idle"))};
}

// Card and element exclude each other; _apply() and restore_rest() go by which one is set.
void MotionPlayer::setup(KitCard& card, ArtMotion motion) {
  stop();
  _card = card, _element = nullptr, _motion = std::move(motion);
}
void MotionPlayer::setup(RankElement& element) {
  stop();
  _element = element, _card = nullptr, _motion = {element.animation(), {}};
}

void MotionPlayer::_begin(Playing what, double time) {
  _playing = what, _time = time;
  updates(true);
  _apply();
}

// Both at_end and still pose the target at the end of its entrance. The player stops before it
// emits, so a listener finds it idle.
void MotionPlayer::play_intro(Start start) {
  _still = start == Start::still;
  const double entered = _motion.intro.enter;
  _begin(Playing::intro, start == Start::moving ? 0 : entered);
  if (start == Start::at_end) {
    stop();
    on_intro_finished.emit();
    if (chain_idle) play_idle();
  }
}
void MotionPlayer::play_idle() {
  if (!_motion.idle.empty()) _begin(Playing::idle, 0);
}
void MotionPlayer::seek(double time) { _time = time, _apply(); }
void MotionPlayer::stop() {
  _playing = Playing::nothing;
  updates(false);
}
// With nothing playing it still emits on_finished, so a host that waits for the signal gets it.
void MotionPlayer::leave() {
  if (!playing()) return _end();
  _begin(Playing::leaving, _motion.intro.enter + _motion.intro.hold);
}
void MotionPlayer::_end() {
  stop();
  on_finished.emit();
}

void MotionPlayer::restore_rest() {
  stop();
  if (_card) _card->rest_pose();
  if (_element) _element->rest();
}

void MotionPlayer::update(double dt) {
  const MotionSequence& sequence = _sequence();
  _time += dt;
  if (_still) {
    if (!loop_hold && _time - sequence.enter >= std::max(sequence.hold, STILL_SECONDS)) _end();
    return;
  }
  if (_playing == Playing::idle) {
    // The test keeps fmod from dividing by zero, which would make the time NaN.
    if (sequence.length() > 0) _time = std::fmod(_time, sequence.length());
    return _apply();
  }
  const double held = sequence.enter + sequence.hold;
  // With enter 0.5 and hold 0.9, time 1.5 wraps to 0.6. Without a hold the clock stays put at the
  // end of the entrance.
  if (_playing == Playing::intro && loop_hold && _time > held)
    _time = sequence.hold > 0 ? sequence.enter + std::fmod(_time - sequence.enter, sequence.hold) : held;
  _apply();
  // A card's art stays in the pose at the end of its intro; an emblem plays its exit.
  const bool stays = _card.alive() && _playing == Playing::intro;
  if (_time < (stays ? held : sequence.length()) || (_playing == Playing::intro && loop_hold)) return;
  if (!stays) return _end();
  stop();
  on_intro_finished.emit();
  if (chain_idle) play_idle();
}

void MotionPlayer::_apply() {
  const MotionSequence& sequence = _sequence();
  // An exit reads the keys through key_time(); a card's intro and idle read them directly.
  const double at = _card && _playing != Playing::leaving ? _time : MotionSampler::key_time(sequence, _time);
  std::set<std::string_view> layers;
  for (const MotionTrack& track : sequence.tracks) layers.insert(track.layer);
  for (std::string_view layer : layers) {
    const MotionPose pose = MotionSampler::pose(sequence, layer, at);
    if (_card) _card->set_pose(layer, {pose.opacity, pose.rotation, pose.scale, pose.offset / CardGeometry::UNITS});
    Control* part = _element ? _element->part(layer) : nullptr;
    if (!part) continue;
    DisplayOffset& shown = part->display();
    shown.scale = pose.scale, shown.rotation = pose.rotation * 3.14159265f / 180, shown.pixels = pose.offset;
    part->set_alpha(pose.opacity);
  }
}

}  // namespace qm
