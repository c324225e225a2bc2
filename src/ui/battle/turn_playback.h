// Turns the events of a turn into a show: in order, strikes grouped into beats, each kind with its effect and its
// pause, the board and the numbers moving forward by the snapshots that the events carry. The player can speed it up or
// skip it.
#pragma once

#include <string>
#include <vector>

#include "base/task.h"
#include "core/battle/event.h"
#include "ui/battle/battle.h"

namespace qm {

class TurnPlayback {
 public:
  struct Speed {
    std::string_view name_key;
    double factor;
  };
  static constexpr Speed SPEEDS[] = {{"battle.normal", 1}, {"battle.slow", 0.6}, {"battle.fast", 2.2}};
  static constexpr double SKIP_SPEED = 14;
  static inline int speed_index = 0;  // for the whole run

  explicit TurnPlayback(Battle& battle);

  Task<> play(Events events);
  Task<> look_back(double seconds);  // at what it has changed, if anything; the player may skip this too
  bool is_playing() const { return _playing; }

  // Speed
  bool can_skip() const;  // whether skipping is offered
  void skip();
  void hurry();  // speeds through the rest of the playback, also of the last turn
  void cycle_speed();
  void apply_speed();
  task_detail::Wait pause(double seconds) const { return qm::seconds(seconds / _battle.playback_speed); }
  static double token(std::string_view key);  // seconds of a "motion." token

  int lane_of(const Event& event) const;  // -1: none

  // Strikes of one batch, cut so that each attacker's first blow falls in the first beat, its second in the second
  using Beat = std::vector<const Event*>;
  static std::vector<Beat> strike_beats(const Beat& strikes);
  static bool is_strike(const Event& event);

 private:
  void _set_playing(bool on);
  // The running `play` owns the events that these point at. `next`: the next one that can be seen, or null
  Task<> _play_strikes(Beat batch, const Event* next);
  Task<> _play_beat(Beat beat, Beat batch);
  Task<> _clear_way(Beat acting);  // waits until no banner or card covers the acting units or the location's name
  struct Blow {
    int amount = 0, shielded = 0;  // the whole blow, and what the unit's shield takes
  };
  Blow _blow_of(const Event& strike, int shielded_before = 0) const;
  Task<> _play_spell_hits(Beat hits, const Event* next);
  Task<> _play_discards(Beat discards);
  Task<> _play_event(const Event* event, const Event* next);
  Task<double> _show(const Event* event);  // gives the pause after it
  void _note(const Event& event);          // in the log, on its lane
  void _clear_aim();
  void _vanish(int seat, int slot);

  Battle& _battle;
  bool _playing = false, _skipping = false;
  bool _looks_back = false;  // the last playback changed something and was not skipped
  double _haste = 1;         // speeds up turns with many events
};

}  // namespace qm
