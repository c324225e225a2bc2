/*
 * Checks how coroutines started in a TaskScope wait, go on and end. Time passes when a test moves
 * Scheduler::main() by hand, mostly through frame(). Tasks note in `said` that they went on, which
 * shows the order, and Guest counts its living copies, which shows whether ended coroutines let go
 * of what they held. Later cases end scopes from within their own tasks, and the last does so at
 * random over 40 seeds.
 */
#include "base/task.h"

#include "base/random.h"
#include "support/fixture.h"

namespace qm {
namespace {

class TaskTest : public Fixture {
 protected:
  std::vector<std::string> said;
  // The open step is ended first, so tasks that wait for end_of_step() go on before the time moves
  // by dt.
  void frame(double dt = 0.1) {
    Scheduler::main().end_step();
    Scheduler::main().step(dt);
  }
};
using Said = std::vector<std::string>;

// Counts itself, so that a test sees frames that were destroyed twice or never.
struct Guest {
  int* count;
  explicit Guest(int& counter) : count(&counter) { ++*count; }
  // Moves end up here too, as there is no move constructor, so a parameter taken into a coroutine
  // frame is counted as a copy of its own.
  Guest(const Guest& other) : count(other.count) { ++*count; }
  ~Guest() { --*count; }
};

// The name is taken by value because it is read after the wait, when the caller's argument may be
// gone.
Task<std::string> fetch(std::string name, double time) {
  co_await seconds(time);
  co_return name + "!";
}
Task<int> at_once(int value) { co_return value; }

TEST_F(TaskTest, StepsWaitForEachOther) {
  Completion<int> number;
  TaskScope scope;
  // The lambda is a temporary, but its captures are read after the waits, so start has to keep it
  // for as long as the task lives.
  scope.start([this, number]() -> Task<> {
    const std::string first = co_await fetch("one", 0.1);
    said.push_back(first);
    const int value = co_await number;
    said.push_back(std::to_string(value + co_await at_once(1)));
    co_await next_frame();
    said.push_back("end");
  });
  scope.start([this, number]() -> Task<> {
    const int value = co_await number;
    said.push_back("other " + std::to_string(value));
  });
  EXPECT_TRUE(said.empty());
  frame();
  EXPECT_EQ(said, Said({"one!"}));
  // Waiters go on inside finish, in the order they began to wait. The second task has waited since
  // its start, the first only since the frame, so "other 4" comes before 4 + 1 = 5. The second
  // finish changes nothing.
  number.finish(4);
  number.finish(5);
  EXPECT_EQ(said, Said({"one!", "other 4", "5"}));
  EXPECT_FALSE(scope.idle());
  frame();
  EXPECT_EQ(said.back(), "end");
  EXPECT_TRUE(scope.idle());
}

TEST_F(TaskTest, WaitsGoOnInTheOrderTheyAreDue) {
  TaskScope scope;
  const auto say = [&](std::string name, auto wait) {
    scope.start([this, name, wait]() -> Task<> {
      co_await wait;
      said.push_back(name);
      co_await wait;  // begins during the step: goes on in a later one
      said.push_back(name + "'");
    });
  };
  say("late", seconds(0.2));
  say("early", seconds(0.1));
  say("frame", next_frame());
  say("event", end_of_step());
  Scheduler::main().end_step();
  EXPECT_EQ(said, Said({"event"}));
  // One step of a whole second covers both times. The tasks still wake by the time they are due
  // and not in the order they started, and the waits begun in this step are left for a later one.
  Scheduler::main().step(1);
  EXPECT_EQ(said, Said({"event", "frame", "early", "late"}));
}

TEST_F(TaskTest, APauseStopsOnlyGameTime) {
  TaskScope scope;
  const auto say = [&](std::string name, auto wait) {
    scope.start([this, name, wait]() -> Task<> {
      co_await wait;
      said.push_back(name);
    });
  };
  say("game", seconds(0.2));
  say("real", real_seconds(0.2));
  say("frame", next_frame());
  // Game time is 0.1 after this frame and stands still for the nine paused ones, while real time
  // passes 0.2. The first frame after the pause brings game time to 0.2 and wakes "game".
  frame();
  Scheduler::main().set_paused(true);
  for (int i = 0; i < 9; ++i) frame();
  EXPECT_EQ(said, Said({"frame", "real"}));
  Scheduler::main().set_paused(false);
  frame();
  EXPECT_EQ(said.back(), "game");
  EXPECT_DOUBLE_EQ(Scheduler::main().time(), 0.2);
}

TEST_F(TaskTest, NothingRunsOnWhenTheOwnerEnds) {
  int guests = 0;
  Completion<> never;
  {
    TaskScope scope;
    const auto wait_for = [&](auto wait) {
      scope.start([this, &guests, wait]() -> Task<> {
        Guest outer(guests);
        const auto inner = [](Guest guest, auto wait) -> Task<> {
          Guest copy = guest;
          co_await wait;
        };
        // Three guests live per task: `outer`, the parameter in the inner frame and its `copy`.
        // Five waiting tasks make 15.
        Task<> step = inner(outer, wait);
        co_await step;
        said.push_back("ran on");
      });
    };
    wait_for(seconds(0.1));
    wait_for(real_seconds(0.1));
    wait_for(next_frame());
    wait_for(end_of_step());
    wait_for(never);
    EXPECT_EQ(guests, 15);
  }
  EXPECT_EQ(guests, 0);
  // The waiters were destroyed with the scope, so finishing and stepping now must not touch their
  // frames.
  never.finish();
  for (int i = 0; i < 5; ++i) frame();
  EXPECT_TRUE(said.empty());
}

TEST_F(TaskTest, ATaskThatEndsItsOwnScopeStopsAtItsNextWait) {
  int guests = 0;
  Completion<> ready;
  ready.finish();
  // `next` picks the way the scope ends: an integer lets an inner task close it, anything else is
  // awaited after the task closed it itself.
  const auto run = [&](auto next) {
    auto scope = std::make_unique<TaskScope>();
    TaskScope* raw = scope.get();
    raw->start([this, &guests, &scope, next]() -> Task<> {
      Guest guest(guests);
      co_await next_frame();
      const auto close = [](std::unique_ptr<TaskScope>* scope) -> Task<> {
        scope->reset();
        co_return;
      };
      if constexpr (std::is_integral_v<decltype(next)>) {
        co_await close(&scope);  // the end of the inner task is a wait of the outer one
      } else {
        // The frame must outlive this line, as the code after it still uses the captures. The task
        // stops at the next wait, even at one that is already over, such as `ready` or seconds(0).
        scope.reset();
        said.push_back("here");
        co_await next;
      }
      said.push_back("ran on");
    });
    frame();
    EXPECT_FALSE(scope);
    EXPECT_EQ(guests, 0);
    frame();
  };
  run(seconds(0));
  run(ready);
  run(1);
  // The third run closes through the inner task and stops before it can say a word.
  EXPECT_EQ(said, Said({"here", "here"}));
}

TEST_F(TaskTest, WhoWakesFirstMayEndTheOthers) {
  int guests = 0;
  Completion<int> answer;
  auto first = std::make_unique<TaskScope>(), second = std::make_unique<TaskScope>();
  const auto ask = [&](TaskScope& scope) {
    // The first to wake ends both scopes, its own included, while finish is still going through
    // its waiters. The two others must be skipped although they were due as well.
    scope.start([&, answer]() -> Task<> {
      Guest guest(guests);
      const int value = co_await answer;
      said.push_back(std::to_string(value));
      first.reset();
      second.reset();
    });
  };
  ask(*first);
  ask(*second);
  ask(*first);
  answer.finish(7);
  EXPECT_EQ(said, Said({"7"}));
  EXPECT_EQ(guests, 0);
}

TEST_F(TaskTest, WhatDiesWithATaskMayReachItsScope) {
  struct Closer {
    TaskScope* scope;
    int* closed;
    // Runs while the scope is letting go of the task, in the end even from the scope's own
    // destructor. Stopping everything again and starting a new task must both be possible then.
    ~Closer() {
      scope->stop_all();
      scope->start([]() -> Task<> { co_await next_frame(); });
      ++*closed;
    }
  };
  int closed = 0;
  {
    TaskScope scope;
    // The first task ends by itself within the frame, and its closer stops the two that would wait
    // 5 seconds: three closers in all.
    for (double time : {0.1, 5.0, 5.0}) {
      scope.start([&, time]() -> Task<> {
        Closer closer{&scope, &closed};
        co_await seconds(time);
      });
    }
    frame();
    EXPECT_EQ(closed, 3);
    scope.start([&]() -> Task<> {
      Closer closer{&scope, &closed};
      co_await seconds(1);
    });
  }
  EXPECT_EQ(closed, 4);
}

TEST_F(TaskTest, ALongLoopNeedsNoStack) {
  TaskScope scope;
  int64_t sum = 0;
  Completion<int> ready;
  ready.finish(1);
  scope.start([&]() -> Task<> {
    // Neither wait has to last, so the whole loop runs within start. If each resumption nested in
    // the one before, 300,000 rounds would use up the stack. The sum is 44,999,850,000 for the
    // values plus 300,000 ones.
    for (int i = 0; i < 300'000; ++i) {
      const int value = co_await at_once(i), one = co_await ready;
      sum += value + one;
    }
  });
  EXPECT_EQ(sum, 45'000'150'000);
}

// Random tasks of random owners that wait, call each other, start more and end each other's owners.
class Crowd {
 public:
  explicit Crowd(uint64_t seed) : _random(seed) {
    for (auto& scope : _scopes) scope = std::make_unique<TaskScope>();
  }
  int guests = 0, steps = 0;

  Task<int> live(int depth) {
    Guest guest(guests);
    // Up to four random actions. An odd result of an inner task takes one more off the count, and
    // the depth limit bounds the nesting.
    for (int i = _random.range(0, 4); i > 0; --i) {
      ++steps;
      switch (_random.range(0, 7)) {
        case 0: co_await seconds(_random.real()); break;
        case 1: co_await next_frame(); break;
        case 2: co_await end_of_step(); break;
        case 3: co_await _bells[_random.range(0, 3)]; break;
        case 4: _ring(); break;
        // May replace the scope this very task runs in; the task then ends at its next wait.
        case 5: _scopes[_random.range(0, 7)] = std::make_unique<TaskScope>(); break;
        case 6: start(); break;
        case 7:
          if (depth < 5) i -= co_await live(depth + 1) & 1;
          break;
      }
    }
    co_return _random.range(0, 9);
  }
  void start() {
    // Keeps a crowd whose members start more members from growing without end.
    if (guests > 200) return;
    _scopes[_random.range(0, 7)]->start([this]() -> Task<> { co_await live(0); });
  }
  // Empties the scopes for good: start() would reach through a null pointer afterwards.
  void close() {
    for (auto& scope : _scopes) scope.reset();
  }

 private:
  void _ring() {
    // A fresh bell takes the place before the old one rings. Those who wake may wait for the same
    // bell at once, and on a finished one they would not wait at all.
    const Completion<> bell = std::exchange(_bells[_random.range(0, 3)], {});
    bell.finish();
  }
  Rng _random;
  std::unique_ptr<TaskScope> _scopes[8];
  Completion<> _bells[4];
};

TEST_F(TaskTest, ARandomCrowdLeavesNobodyBehind) {
  for (uint64_t seed = 0; seed < 40; ++seed) {
    Crowd crowd(seed);
    for (int i = 0; i < 200; ++i) {
      crowd.start();
      frame();
    }
    // Makes sure that the tasks really did something before the count of guests is trusted to mean
    // much.
    EXPECT_GT(crowd.steps, 200);
    crowd.close();
    EXPECT_EQ(crowd.guests, 0) << seed;
  }
}

}  // namespace
}  // namespace qm
