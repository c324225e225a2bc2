// Leads the match: its phase, the planning clock, and each turn from the last lock-in to the next planning, resolved
// here or on a server. Other parts ask `Battle::phase` and `Battle::may_act` what may happen.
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

  // The course of the match
  Battle::Phase phase() const;
  void plan(double seconds = TIME_LIMIT);  // planning begins
  void watch() { _phase = Battle::Phase::watching; }
  void stop();          // the match is over, and nothing more of it is shown
  void lock_pressed();  // the lock button, its keys, and the clock when it has run out
  Task<> show_turn();   // both have locked in

  // The planning clock
  void run_clock(double dt);  // each frame; while it runs, the computer plans too
  double time_left = TIME_LIMIT, time_total = TIME_LIMIT;

  // The alternating mode: runs an action of the session and shows what it did. Returns the action's refusal. `accepted`
  // runs before the result is shown, `played` after it.
  using Step = std::function<void()>;
  std::string play_turn_action(const std::function<std::string()>& action, const Step& accepted = nullptr,
                               Step played = nullptr);
  bool rival_plays = false;  // the computer's turn is shown, while the session is at the player's

  Task<> preview(Events events, double seen = 0);  // for tools: plays made-up events; their traces stay for `seen`

 private:
  void _pass_over_planning(Events& events) const;
  void _stay_at(SnapshotRef moment, const Events& coming);
  Task<> _hide_orders();
  Task<> _start_next_turn(int shown);
  Task<> _show_action(Events events, Step played);
  void _end_match();
  void _end_turn();

  Battle& _battle;
  Battle::Phase _phase = Battle::Phase::opening;
};

}  // namespace qm
