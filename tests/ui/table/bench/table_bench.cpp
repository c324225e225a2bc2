// Frames at 1920 x 1080 of a match on the table of stone, and of the same one on the flat board: at rest, with a card
// over the slots, with the pointer running over the hand, and as a turn is played back. `cpu_ms` is the time of all
// processors for a frame, `main_ms` that of the main thread, which under software drawing does a good part of the
// graphics card's work too.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "base/clock.h"
#include "core/player/match_config.h"
#include "net/played_match.h"
#include "scene/renderer.h"
#include "scene/space/world3d.h"
#include "scene/stage_impl.h"
#include "support/gl_watch.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/turn_flow.h"
#include "ui/board/hand_fan.h"
#include "ui/extras/extras.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

// The values are the arguments of the benchmarks, 0 to 2. The flat board is one case; low and high
// are the two qualities of the stone table.
enum View { flat, low, high };

// Processor time of the calling thread alone, so time spent waiting does not count.
double thread_ms() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1000 + static_cast<double>(time.tv_nsec) / 1e6;
}

// A new stage with a match for each run of a benchmark, brought to rest before anything is
// measured.
struct Match {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  BattleView* screen = nullptr;

  explicit Match(int view) {
    // The settings are saved before the view is made, so that it starts with them.
    MatchConfig::save_view_mode(view == flat ? "2d" : "3d");
    MatchConfig::save_quality(view == low ? "low" : "high");
    install_agents(stage);
    BattleView::fill_extras = fill_extras;
    // The same kind of played session for every view, so the figures can be compared.
    NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{}.play()});
    auto made = std::make_unique<BattleView>();
    // The navigation takes over the screen; this pointer is only for access and stays good while
    // the screen is shown.
    screen = made.get();
    ScreenNav::show(std::move(made));
    stage.run_for(4);  // every face is loaded
    // Waits for the drawing that is still queued, which would otherwise count towards the first
    // measured frame.
    glFinish();
  }

  // `before` moves the pointer or the like ahead of each frame. It is left out of slowest_ms and
  // main_ms but is part of cpu_ms and of the benchmark's own time.
  void measure(
      benchmark::State& state, const std::function<void()>& before = [] {}) {
    double slowest = 0, main = 0, longest = 0;
    int calls = 0, frames = 0;
    const int made = GlWatch::made;
    // std::clock() adds up all threads of the process, so cpu_ms can be larger than the time that
    // passed.
    const std::clock_t begun = std::clock();
    for (auto _ : state) {
      before();
      const double start = steady_seconds(), thread = thread_ms();
      stage.frame();
      // Read before glFinish(), so that waiting for the graphics card is not charged to the main
      // thread.
      main += thread_ms() - thread, longest = std::max(longest, thread_ms() - thread);
      // The frame counts as done only when it is drawn, and slowest_ms includes that.
      glFinish();
      slowest = std::max(slowest, steady_seconds() - start);
      calls = std::max(calls, stage.impl().renderer->counts().calls);
      ++frames;
    }
    state.counters["slowest_ms"] = slowest * 1000;
    // With 1.8 seconds of processor time over 180 frames this gives 10 ms.
    state.counters["cpu_ms"] = static_cast<double>(std::clock() - begun) * 1000 / CLOCKS_PER_SEC / frames;
    state.counters["main_ms"] = main / frames;
    state.counters["main_most_ms"] = longest;
    state.counters["calls"] = calls;
    state.counters["made"] = GlWatch::made - made;
    for (const World3D* world : screen->all<World3D>()) state.counters["stone_drawn"] = world->counts().pictures;
  }
};

void at_rest(benchmark::State& state) { Match(static_cast<int>(state.range(0))).measure(state); }

void card_in_hand(benchmark::State& state) {
  Match match(static_cast<int>(state.range(0)));
  const Vec2 from = match.screen->battle().ui.hand_box->drawn_rect(0).center();
  match.stage.move_pointer(from);
  // Never released, so the card stays in the hand for the whole measurement.
  match.stage.press_pointer();
  float way = 0;
  match.measure(state, [&] {
    // An ellipse around a point 300 above the card, 300 wide to each side and 200 high. At 0.05 a
    // frame one round takes about 126 frames.
    way += 0.05f;
    match.stage.move_pointer(from + Vec2(std::sin(way) * 300, -300 + std::cos(way) * 200));
  });
}

void over_the_hand(benchmark::State& state) {
  Match match(static_cast<int>(state.range(0)));
  const Rect hand = match.screen->battle().ui.hand_box->resting_rect();
  float way = 0;
  match.measure(state, [&] {
    way += 0.02f;
    // Swings over 45 percent of the hand's width to each side, so it stays inside. There and back
    // takes about 314 of the 400 frames.
    match.stage.move_pointer(hand.center() + Vec2(std::sin(way) * hand.size.x * 0.45f, 0));
  });
}

void playback(benchmark::State& state) {
  Match match(static_cast<int>(state.range(0)));
  // Locking the turn happens before the clock starts; only the frames that follow are measured.
  match.screen->battle().flow().lock_pressed();
  match.measure(state);
}

// What the player waits for when the view changes
void attached(benchmark::State& state) {
  Match match(flat);
  TablePart& table = *match.screen->battle().extras().table;
  std::clock_t cpu = 0;
  for (auto _ : state) {
    const std::clock_t begun = std::clock();
    table.set_view_mode("3d", false);
    match.stage.frame();
    glFinish();
    cpu += std::clock() - begun;
    // Going back to the flat board and coming to rest is left out of the time, and `cpu` has been
    // added up before it.
    state.PauseTiming();
    table.set_view_mode("2d", false);
    match.stage.run_for(0.5);
    state.ResumeTiming();
  }
  state.counters["cpu_ms"] = static_cast<double>(cpu) * 1000 / CLOCKS_PER_SEC / static_cast<double>(state.iterations());
}

// A fixed number of iterations, so that each view is measured over the same stretch of the match.
BENCHMARK(at_rest)->ArgName("view")->DenseRange(flat, high)->Unit(benchmark::kMillisecond)->Iterations(180);
BENCHMARK(card_in_hand)->ArgName("view")->DenseRange(flat, high)->Unit(benchmark::kMillisecond)->Iterations(180);
BENCHMARK(over_the_hand)->ArgName("view")->DenseRange(flat, high)->Unit(benchmark::kMillisecond)->Iterations(400);
BENCHMARK(playback)->ArgName("view")->DenseRange(flat, high)->Unit(benchmark::kMillisecond)->Iterations(1200);
BENCHMARK(attached)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace qm
