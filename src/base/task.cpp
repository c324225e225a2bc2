/*
 * Runs coroutines in steps: a frame that suspends either leaves the next frame in `next` or leaves
 * it null, and the loop in `go_on` resumes frames until none is left. New tasks and due waits both
 * enter through that loop. A run leaves its scope's list when its first frame is done or the scope
 * stops. `stopped` is set before the frame is destroyed, so waits still held for that run are
 * skipped.
 */
#include "base/task.h"

#include <algorithm>
#include <limits>

#include "base/platform.h"

namespace qm {

namespace task_detail {

void go_on(Shared<Run> run, std::coroutine_handle<> frame) {
  if (run->stopped) return;
  run->running = true;
  // Clears `next` before resuming, so a frame that parks itself in a list leaves null and ends the
  // loop.
  for (run->next = frame; run->next && !run->stopped;) std::exchange(run->next, nullptr).resume();
  run->running = false;
  if (!run->stopped && !run->first.done()) return;
  if (!run->stopped) {
    auto& all = run->scope->_runs;
    all.erase(std::find(all.begin(), all.end(), run));
    run->stopped = true;
  }
  run->first.destroy();  // last: the destructors of its local objects may use this run
}

}  // namespace task_detail

TaskScope::~TaskScope() {
  // Set first, so that a destructor of a task's local object cannot start another task in this
  // scope.
  _ending = true;
  stop_all();
}

void TaskScope::start(Task<> task) {
  if (_ending) return;
  Shared<task_detail::Run> run(new task_detail::Run);
  task._handle.promise().run = run.get();
  run->first = std::exchange(task._handle, nullptr);
  run->scope = this;
  _runs.push_back(run);
  task_detail::go_on(run, run->first);
}

void TaskScope::stop_all() {
  const auto runs = std::exchange(_runs, {});
  // Marks every run before destroying any, because a destructor may wake or stop another run of
  // the list.
  for (const auto& run : runs) run->stopped = true;
  for (const auto& run : runs)
    if (!run->running) run->first.destroy();  // a running one is destroyed where it was resumed
}

Scheduler& Scheduler::main() {
  static Scheduler scheduler;
  static const bool registered = (on_reset([] { scheduler.reset(); }), true);
  (void)registered;
  return scheduler;
}

void Scheduler::wait(When when, double seconds, task_detail::Run* run, std::coroutine_handle<> frame) {
  if (run->stopped) return;
  switch (when) {
    case When::end_of_step: return void(_end_of_step.push_back({Shared(run), frame, 0}));
    case When::next_frame: return void(_next_frame.push_back({Shared(run), frame, 0}));
    case When::game_time: return void(_game_time.push_back({Shared(run), frame, _time + seconds}));
    case When::real_time: return void(_real_time.push_back({Shared(run), frame, _real + seconds}));
  }
}

// Moves what is due from a list and drops the waits of tasks that have ended.
void Scheduler::_take_due(std::vector<Waiting>& from, double now, std::vector<Waiting>& due) {
  // Only what this call adds is sorted; entries already in `due` keep their place in front.
  const size_t first = due.size();
  size_t kept = 0;
  for (Waiting& waiting : from) {
    if (waiting.run->stopped) continue;
    if (waiting.due <= now + 1e-9)  // sums of frame times are never exact
      due.push_back(std::move(waiting));
    else if (&from[kept++] != &waiting)
      from[kept - 1] = std::move(waiting);
  }
  from.erase(from.begin() + static_cast<std::ptrdiff_t>(kept), from.end());
  std::stable_sort(due.begin() + static_cast<std::ptrdiff_t>(first), due.end(),
                   [](const Waiting& a, const Waiting& b) { return a.due < b.due; });
}

void Scheduler::_go_on(const std::vector<Waiting>& due) {
  for (const Waiting& waiting : due) task_detail::go_on(waiting.run, waiting.frame);
}

void Scheduler::step(double dt) {
  ++_frame;
  _real += dt;
  if (!_paused) _time += dt;
  // The due waits are taken out before any task runs, so a wait begun now lands in a member list
  // for a later step.
  std::vector<Waiting> due = std::exchange(_next_frame, {});
  if (!_paused) _take_due(_game_time, _time, due);
  _take_due(_real_time, _real, due);
  _go_on(due);
}

void Scheduler::end_step() { _go_on(std::exchange(_end_of_step, {})); }

void Scheduler::reset() { *this = Scheduler(); }

}  // namespace qm
