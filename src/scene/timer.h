// Calls a function after a while, once or repeatedly. It can be stopped and restarted, and as a member of a node it
// ends with the node.
#pragma once

#include <functional>
#include <utility>

#include "base/task.h"

namespace qm {

class Timer {
 public:
  explicit Timer(std::function<void()> call) : _call(std::move(call)) {}
  void start(double game_seconds, bool repeats = false) {  // restarts a running timer
    stop();
    _wait.start(_run(game_seconds, repeats));
  }
  void stop() { _wait.stop_all(); }
  bool running() const { return !_wait.idle(); }

 private:
  Task<> _run(double time, bool repeats) {
    do {
      co_await seconds(time);
      if (repeats) _call();
    } while (repeats);
    // The call may start the timer again: nothing of this run must be left by then.
    TaskScope& wait = _wait;
    const auto call = _call;
    wait.stop_all();
    call();
  }

  std::function<void()> _call;
  TaskScope _wait;
};

}  // namespace qm
