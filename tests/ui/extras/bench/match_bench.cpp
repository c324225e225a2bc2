// Frames at 1920 x 1080 of the moments of a match in which much appears at once: its first seconds, the opening hand,
// while the pictures of both decks are read, the orders locked in, the history and the result. No frame may take longer
// than 33 ms under software drawing.
#include "net/played_match.h"
#include "support/measure.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"
#include "ui/battle/turn_flow.h"
#include "ui/extras/extras.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

struct Match {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  BattleView* screen = nullptr;

  explicit Match(const NextMatch& match, double seconds = 4) {
    install_agents(stage);
    BattleView::fill_extras = fill_extras;
    stage.run_for(0.5);
    NextMatch::set(match);
    auto view = std::make_unique<BattleView>();
    screen = view.get();
    ScreenNav::show(std::move(view));
    stage.run_for(seconds);
    glFinish();
  }
  void measure(benchmark::State& state, std::function<void()> press = nullptr) {
    FrameTimes times;
    for (auto _ : state) times.frame(stage, std::exchange(press, nullptr));
    times.report(state);
  }
};

NextMatch played(int turn) { return {.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{.turn = turn}.play()}; }

void begins(benchmark::State& state) {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  install_agents(stage);
  BattleView::fill_extras = fill_extras;
  ScreenNav::add_screen<BattleView>();
  ScreenNav::show(std::make_unique<Control>());
  stage.run_for(0.5);
  NextMatch::set({});
  ScreenNav::go(NextMatch::SCENE);
  FrameTimes times;
  for (auto _ : state) times.frame_of_change(stage);
  times.report(state);
}
BENCHMARK(begins)->Unit(benchmark::kMillisecond)->Iterations(260);

void opening_hand(benchmark::State& state) {
  Match match({}, 0);
  while (match.screen->battle().extras().intro->is_open()) match.stage.frame();
  match.measure(state);
}
BENCHMARK(opening_hand)->Unit(benchmark::kMillisecond)->Iterations(300);

void locked_in(benchmark::State& state) {
  Match match(played(8));
  match.screen->battle().flow().lock_pressed();
  match.measure(state);
}
BENCHMARK(locked_in)->Unit(benchmark::kMillisecond)->Iterations(60);

void history_opened(benchmark::State& state) {
  Match match(played(8));
  match.measure(state, [&] { match.screen->battle().log().open_history(); });
}
BENCHMARK(history_opened)->Unit(benchmark::kMillisecond)->Iterations(60);

void result_shown(benchmark::State& state) {
  Match match(played(99));
  match.screen->battle().game_over().show();
  match.measure(state);
}
BENCHMARK(result_shown)->Unit(benchmark::kMillisecond)->Iterations(180);

}  // namespace
}  // namespace qm
