// The main menu at 1920 x 1080: how soon it is drawn, and its frames while hall and deck are alive. The slowest frame
// is reported too; it must stay below 33 ms under software drawing.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <algorithm>

#include "base/clock.h"
#include "scene/stage.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_layouts.h"
#include "ui/toolkit/agents.h"

namespace qm {
namespace {

struct Hall {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};

  explicit Hall(std::string_view style) {
    install_agents(stage);
    MenuLayouts::forced_style = style;
    ScreenNav::show(std::make_unique<MainMenu>());
    frame();
  }
  void frame() {
    stage.frame();
    glFinish();
  }
};

void start(benchmark::State& state) {
  for (auto _ : state) Hall hall(MenuLayouts::TAVERN);
}
BENCHMARK(start)->Unit(benchmark::kMillisecond)->Iterations(1);

void frames(benchmark::State& state, std::string_view style) {
  Hall hall(style);
  hall.stage.run_for(4);  // every face is loaded
  double slowest = 0;
  for (auto _ : state) {
    const double before = steady_seconds();
    hall.frame();
    slowest = std::max(slowest, steady_seconds() - before);
  }
  state.counters["slowest_ms"] = slowest * 1000;
}
BENCHMARK_CAPTURE(frames, tavern, MenuLayouts::TAVERN)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(frames, classic, MenuLayouts::CLASSIC)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace qm
