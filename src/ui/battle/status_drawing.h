// What stands around the board: turn and phase, the lock button, who reveals first, the message line, the reserve,
// objectives and the titles of the lanes.
#pragma once

#include <functional>
#include <string>

#include "scene/tween.h"
#include "ui/battle/battle.h"

namespace qm {

class PriorityCoin;

class StatusDrawing {
 public:
  static constexpr Color LOCK_READY{0.3f, 0.78f, 0.38f}, LOCK_PENDING{0.95f, 0.74f, 0.22f};

  explicit StatusDrawing(Battle& battle);

  // Texts
  void show_toast(const std::string& message, bool error = false);     // the message line; empty clears it
  void teach(std::function<std::string()> words, bool error = false);  // there too: what to do with the device in use
  void show_hint(const std::string& text);                             // on the same line, while something is dragged
  void end_hint();                                                     // clears the hint, but no other message
  void set_phase(const std::string& text);
  void render_turn_and_phase();
  void show_time(double left);

  // The lock button
  void render_lock();       // after the hand: its color tells whether anything is left to play
  bool lock_ready = false;  // nothing is left to play

  // Who reveals first. A coin flies when that changes.
  void render_priority();
  void drop_coin();

  // Day and night, mercenaries, objectives, lanes
  void refresh_moon();
  void refresh_reserve();
  void place_objectives();
  void refresh_objectives(bool force = false);
  void refresh_lane_headers();

 private:
  void _draw_priority();
  void _fly_priority(int from, int to);
  void _pulse_lock(bool on);

  Battle& _battle;
  TweenRef _lock_pulse, _veil;
  bool _veiled = false;      // at night
  int _priority_first = -1;  // at the last drawing
  Ref<PriorityCoin> _coin;
  std::string _objectives_key, _hint;
  std::function<std::string()> _lesson;  // on the message line; empty when something else stands there
  bool _lesson_is_error = false;
};

}  // namespace qm
