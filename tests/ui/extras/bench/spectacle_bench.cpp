// Frames at 1920 x 1080 of a turn in which everything happens that can be shown large: a ribbon, a module, orders, a
// reprisal, a takeover and a cinematic. The slowest frame must stay below 33 ms under software drawing.
#include "net/played_match.h"
#include "support/measure.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/turn_playback.h"
#include "ui/extras/extras.h"
#include "ui/extras/whole_turn.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

void whole_turn_played(benchmark::State& state) {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  install_agents(stage);
  BattleView::fill_extras = fill_extras;
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{.with_orders = false}.play()});
  auto view = std::make_unique<BattleView>();
  BattleView& screen = *view;
  ScreenNav::show(std::move(view));
  stage.run_for(4);  // every face is loaded
  glFinish();
  screen.start([&screen]() -> Task<> {
    Task<> show = screen.battle().playback().play(whole_turn(screen.battle()));
    co_await show;
  });
  FrameTimes times;
  for (auto _ : state) times.frame(stage);
  times.report(state);
}
BENCHMARK(whole_turn_played)->Unit(benchmark::kMillisecond)->Iterations(700);

}  // namespace
}  // namespace qm
