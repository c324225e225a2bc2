// Frames of the battle screen at 1920 x 1080, on an upright phone and on one held across: planning with a card in hand,
// and a whole turn as it is played back. The slowest frame is reported too; it must stay below 33 ms under software
// drawing, and no form may take longer than the wide one. `cpu_ms` is the time of all processors for a frame: it tells
// also on a busy machine.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "base/clock.h"
#include "base/platform.h"
#include "net/played_match.h"
#include "scene/stage.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/turn_flow.h"
#include "ui/board/hand_fan.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

struct Window {
  const char* name;
  Vec2 pixels;
  float density;  // of phones; 0: no touch screen
};
constexpr Window WINDOWS[] = {
    {"wide", {1920, 1080}, 0}, {"upright", {1080, 1920}, 2.5f}, {"across", {2400, 1080}, 2.5f}};

struct Table {
  const Window& window;
  Stage stage{{.pixels = window.pixels, .hidden = true}};
  BattleView* screen;
  double slowest = 0;
  std::clock_t cpu = 0;

  explicit Table(int64_t form) : window(WINDOWS[form]) {
    force_touch_device(window.density > 0);
    stage.device.mouse_is_finger = window.density > 0;
    if (window.density > 0) stage.device.scale = window.density;
    install_agents(stage);
    NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{}.play()});
    auto view = std::make_unique<BattleView>();
    screen = view.get();
    ScreenNav::show(std::move(view));
    stage.run_for(4);  // every face is loaded
    glFinish();        // nothing of that is left to be drawn
  }
  void frame() {
    const double before = steady_seconds();
    const std::clock_t begun = std::clock();
    stage.frame();
    glFinish();
    cpu += std::clock() - begun;
    slowest = std::max(slowest, steady_seconds() - before);
  }
  void report(benchmark::State& state) const {
    state.counters["slowest_ms"] = slowest * 1000;
    state.counters["cpu_ms"] =
        static_cast<double>(cpu) * 1000 / CLOCKS_PER_SEC / static_cast<double>(state.iterations());
    state.SetLabel(window.name);
  }
};

void planning(benchmark::State& state) {
  Table table(state.range(0));
  const HandFan& hand = *table.screen->battle().ui.hand_box;
  const Vec2 from = hand.drawn_rect(0).center();
  table.stage.move_pointer(from);
  table.stage.press_pointer();
  float way = 0;
  for (auto _ : state) {
    table.stage.move_pointer(from + Vec2(std::sin(way) * 300, -300 + std::cos(way) * 200));
    way += 0.05f;
    table.frame();
  }
  table.report(state);
}
BENCHMARK(planning)->Unit(benchmark::kMillisecond)->DenseRange(0, 2);

void playback(benchmark::State& state) {
  Table table(state.range(0));
  table.screen->battle().flow().lock_pressed();
  for (auto _ : state) {
    if (!table.screen->battle().busy()) state.SkipWithError("the turn is over");
    table.frame();
  }
  table.report(state);
}
BENCHMARK(playback)->Unit(benchmark::kMillisecond)->Iterations(300)->DenseRange(0, 2);

}  // namespace
}  // namespace qm
