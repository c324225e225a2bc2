// Leads the match from turn to turn: the planning clock, locking in, resolving a turn and its playback, and the actions
// of the alternating mode.
#pragma once

#include <functional>
#include <string>

#include "base/task.h"
#include "core/battle/event.h"
#include "ui/battle/battle.h"

namespace qm {

class TurnFlow {
 public:
  static constexpr double TIME_LIMIT = 90;
  static constexpr double THINKING_MS = 3;  // of each frame, for the computer's next turn

  explicit TurnFlow(Battle& battle) : _battle(battle) {}

  // The planning clock
  void reset_clock() { time_left = time_total = TIME_LIMIT; }
  void run_clock(double dt);  // each frame; while it runs, the computer plans too
  double time_left = TIME_LIMIT, time_total = TIME_LIMIT;

  void lock_pressed();       // the lock button, its keys, and the clock when it has run out
  Task<> open_turn();        // both have locked in: the own orders go into hiding, wherever the turn is resolved
  int playing_turn = 0;      // the turn whose events are being played; 0: none
  bool rival_plays = false;  // the alternating mode shows the computer's turn, though the own one is next already

  // The alternating mode: runs an action of the session and plays back what it did. The action gives the refusal, which
  // comes back; `accepted` runs before the playback, `played` after it.
  using Step = std::function<void()>;
  std::string play_turn_action(const std::function<std::string()>& action, const Step& accepted = nullptr,
                               Step played = nullptr);

 private:
  bool _occupied() const;  // something is played back, if only a tool's preview, or the match is over
  Task<> _resolve();
  Task<> _start_next_turn();
  Task<> _play_back(Events events, int turn);  // turn 0: an action of the alternating mode
  void _end_turn();
  bool _turn_orders_face_down();  // whether one did

  Battle& _battle;
};

}  // namespace qm
