// Waiting inside a function. A Task is a coroutine on the main thread; it belongs to a TaskScope (a screen, a widget, a
// service) and ends quietly when the scope ends, so no step has to ask whether its screen is still there.
//
//   Task<int> ask();
//   Task<> greet(std::string name) {         // take parameters by value
//     co_await seconds(0.4);
//     int answer = co_await ask();           // with g++ 12 keep operands that hold temporaries in named locals
//   }
//   scope.start(greet("Ysolde"));
//   scope.start([this, name]() -> Task<> { co_await next_frame(); rename(name); });
#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/counted.h"

namespace qm {

class TaskScope;

namespace task_detail {

// One started task with all that it awaits. Of its frames only one runs or waits at a time. Frames never resume each
// other: each names the next one and suspends, and `go_on` resumes that one. So a long loop over quick tasks needs no
// stack, and a task whose scope has ended stops at its next co_await.
struct Run : Counted {
  std::coroutine_handle<> first;  // the frame that the scope started; it owns those it awaits
  std::coroutine_handle<> next;   // goes on when the current one has suspended; null: something will wake the run
  TaskScope* scope = nullptr;
  bool running = false;
  bool stopped = false;
};
void go_on(Shared<Run> run, std::coroutine_handle<> frame);

struct PromiseBase {
  Run* run = nullptr;
  std::coroutine_handle<> parent;  // the task that awaits this one

  std::suspend_always initial_suspend() noexcept { return {}; }
  struct Final {
    bool await_ready() noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> self) noexcept {
      self.promise().run->next = self.promise().parent;
    }
    void await_resume() noexcept {}
  };
  Final final_suspend() noexcept { return {}; }
  void unhandled_exception() { std::terminate(); }
};

template <class T>
struct Promise : PromiseBase {
  std::optional<T> result;
  std::coroutine_handle<Promise> get_return_object() { return std::coroutine_handle<Promise>::from_promise(*this); }
  template <class U>
  void return_value(U&& value) {
    result.emplace(std::forward<U>(value));
  }
  T take() { return std::move(*result); }
};
template <>
struct Promise<void> : PromiseBase {
  std::coroutine_handle<Promise> get_return_object() { return std::coroutine_handle<Promise>::from_promise(*this); }
  void return_void() {}
  void take() {}
};

}  // namespace task_detail

template <class T = void>
class [[nodiscard]] Task {
 public:
  using promise_type = task_detail::Promise<T>;
  Task(std::coroutine_handle<promise_type> handle) : _handle(handle) {}
  Task(Task&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
  Task& operator=(Task&& other) noexcept {
    std::swap(_handle, other._handle);
    return *this;
  }
  ~Task() {
    if (_handle) _handle.destroy();
  }

  // Awaiting runs the task to its end, then goes on with its result. A task is awaited once.
  bool await_ready() const noexcept { return false; }
  template <class Parent>
  void await_suspend(std::coroutine_handle<Parent> parent) noexcept {
    task_detail::PromiseBase& promise = _handle.promise();
    promise.run = parent.promise().run;
    promise.parent = parent;
    promise.run->next = _handle;
  }
  T await_resume() { return _handle.promise().take(); }

 private:
  friend class TaskScope;
  std::coroutine_handle<promise_type> _handle;
};

// Owns running tasks. Its end, or stop_all, destroys them where they wait; their local objects are destroyed properly.
// A task may end its own scope: it then runs to its next co_await and goes no further.
class TaskScope {
 public:
  TaskScope() = default;
  ~TaskScope();
  TaskScope(const TaskScope&) = delete;
  TaskScope& operator=(const TaskScope&) = delete;

  void start(Task<> task);  // runs at once, up to its first wait
  // The same for a lambda without parameters. What it captured lives as long as the task.
  template <class Body, class = std::enable_if_t<std::is_invocable_r_v<Task<>, Body&>>>
  void start(Body body) {
    start(_keep(std::move(body)));
  }
  void stop_all();
  bool idle() const { return _runs.empty(); }  // nothing is waiting

 private:
  friend void task_detail::go_on(Shared<task_detail::Run> run, std::coroutine_handle<> frame);
  template <class Body>
  static Task<> _keep(Body body) {
    Task<> task = body();
    co_await task;
  }

  std::vector<Shared<task_detail::Run>> _runs;
  bool _ending = false;
};

// Where waits are kept. The main loop steps it once a frame; tests step it by hand.
class Scheduler {
 public:
  static Scheduler& main();

  void step(double dt);  // a frame has passed: game time moves by dt, due waits go on in the order they are due
  void end_step();       // the current event or update has been handled: end_of_step waits go on
  void set_paused(bool paused) { _paused = paused; }  // game time stops; frames and real time go on
  double time() const { return _time; }               // game seconds since the start
  uint64_t frame() const { return _frame; }
  void reset();  // drops every wait and starts from zero (tests)

  // Used by the waits below. A wait that begins during a step goes on in a later one.
  enum class When { end_of_step, next_frame, game_time, real_time };
  void wait(When when, double seconds, task_detail::Run* run, std::coroutine_handle<> frame);

 private:
  struct Waiting {
    Shared<task_detail::Run> run;
    std::coroutine_handle<> frame;
    double due;
  };
  static void _take_due(std::vector<Waiting>& from, double now, std::vector<Waiting>& due);
  static void _go_on(const std::vector<Waiting>& due);

  std::vector<Waiting> _end_of_step, _next_frame, _game_time, _real_time;
  double _time = 0, _real = 0;
  uint64_t _frame = 0;
  bool _paused = false;
};

namespace task_detail {
struct Wait {
  Scheduler::When when;
  double seconds;
  bool await_ready() const noexcept { return false; }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> frame) const {
    Scheduler::main().wait(when, seconds, frame.promise().run, frame);
  }
  void await_resume() const noexcept {}
};
}  // namespace task_detail

// The waits. `end_of_step`: after the current event or update, before drawing. `next_frame`: after the next layout.
inline task_detail::Wait end_of_step() { return {Scheduler::When::end_of_step, 0}; }
inline task_detail::Wait next_frame() { return {Scheduler::When::next_frame, 0}; }
inline task_detail::Wait seconds(double time) { return {Scheduler::When::game_time, time}; }
inline task_detail::Wait real_seconds(double time) { return {Scheduler::When::real_time, time}; }

struct Done {};  // for a Completion that carries nothing

// A wait that something else ends: `finish` wakes the waiting task, now or later, once. Copies share one completion.
//   Completion<Answer> done;  dialog.on_answer([done](Answer a) { done.finish(a); });  Answer a = co_await done;
template <class T = Done>
class Completion {
  struct State {
    std::optional<T> value;
    std::vector<std::pair<Shared<task_detail::Run>, std::coroutine_handle<>>> waiting;
  };
  struct Awaiter {
    State* state;  // valid as long as a copy can finish it, which is all that waiting needs
    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> frame) const {
      task_detail::Run* run = frame.promise().run;
      if (state->value)
        run->next = frame;
      else
        state->waiting.emplace_back(Shared<task_detail::Run>(run), frame);
    }
    T await_resume() const { return *state->value; }
  };

 public:
  Completion() : _state(std::make_shared<State>()) {}
  void finish(T value = {}) const {
    const auto state = _state;  // the task that wakes may drop the last copy
    if (state->value) return;
    state->value.emplace(std::move(value));
    for (auto& [run, frame] : std::exchange(state->waiting, {})) task_detail::go_on(run, frame);
  }
  bool finished() const { return _state->value.has_value(); }
  Awaiter operator co_await() const { return {_state.get()}; }

 private:
  std::shared_ptr<State> _state;
};

}  // namespace qm
