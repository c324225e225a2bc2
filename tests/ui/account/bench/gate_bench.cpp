// Frames at 1920 x 1080 of the first screen that a new player sees. `first_ms` is the time until it is visible, with
// all of its shaders compiled. After that a bar moves, and no frame may take longer than 33 ms under software drawing.
#include "base/json.h"
#include "base/platform.h"
#include "core/player/match_config.h"
#include "support/measure.h"
#include "ui/account/auth_gate.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

void gate(benchmark::State& state) {
  set_build_setting(MatchConfig::AUTH_URL_SETTING, "http://127.0.0.1:1");  // nobody answers
  const double begun = steady_seconds();
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  install_agents(stage);
  ScreenNav::show(std::make_unique<AuthGate>());
  stage.frame();
  glFinish();
  state.counters["first_ms"] = (steady_seconds() - begun) * 1000;
  FrameTimes times;
  for (auto _ : state) times.frame(stage);
  times.report(state);
}
BENCHMARK(gate)->Unit(benchmark::kMillisecond)->Iterations(120);

}  // namespace
}  // namespace qm
