// The history of a match of 25 turns at 1920 x 1080: how long it takes until it stands there, and a frame of it while
// it is scrolled. It must open within 200 ms and scroll at 30 frames a second under software drawing.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "base/clock.h"
#include "net/played_match.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/extras/extras.h"
#include "ui/extras/history_modal.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

constexpr int TURNS = 25;

struct Chronicle {
  // A hidden stage still draws, so the times include real drawing work.
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  BattleView* screen;

  Chronicle() {
    install_agents(stage);
    BattleView::fill_extras = fill_extras;
    NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{}.play()});
    auto view = std::make_unique<BattleView>();
    screen = view.get();
    ScreenNav::show(std::move(view));
    // The match settles before the history is filled, and the closing glFinish waits for drawing
    // still queued, which would otherwise fall into the first measured frame.
    stage.run_for(2);
    fill();
    glFinish();
  }
  // Fills the history with copies of turns that were really played.
  void fill() {
    Battle& battle = screen->battle();
    const PlayedMatch played;
    Events events;
    played.play(&events);
    std::array<std::vector<Played>, 2> cards;
    // The cards are moved out first. Pushing copies onto the list being read would invalidate the
    // loop, and the originals would stay among the copies.
    for (const int seat : {0, 1}) cards[seat] = std::exchange(battle.state()->players[seat].played, {});
    for (int turn = 1; turn <= TURNS; ++turn) {
      // Picks a source turn from 2 to played.turn - 1, so the first and the last turn are never
      // copied. With a played.turn of 8, turn 1 copies 3, turn 6 copies 2 and turn 25 copies 3. It
      // needs a played.turn above 2.
      const int like = 2 + turn % (played.turn - 2);
      for (const int seat : {0, 1})
        for (Played card : cards[seat])
          if (card.turn == like) card.turn = turn, battle.state()->players[seat].played.push_back(card);
      for (Event event : events)
        if (event.turn == like) event.turn = turn, battle.log().log(event);
      // Every turn gets a board made from the same current state; only its cards and events
      // differ.
      battle.log().boards[turn] = TurnBoard::of(*battle.state());
    }
  }
  HistoryModal& modal() { return *static_cast<HistoryModal*>(screen->battle().extras().history->modal()); }
  // Without glFinish the clock could stop while drawing commands were still waiting to be carried
  // out.
  double frame() {
    const double before = steady_seconds();
    stage.frame();
    glFinish();
    return steady_seconds() - before;
  }
};

// Times the call that opens the history together with one frame. Closing it and the half second
// after that are paused, so each round starts from a closed history.
void opening(benchmark::State& state) {
  Chronicle match;
  for (auto _ : state) {
    match.screen->battle().log().open_history();
    match.frame();
    state.PauseTiming();
    match.modal().close_view();
    match.stage.run_for(0.5);
    state.ResumeTiming();
  }
}
BENCHMARK(opening)->Unit(benchmark::kMillisecond)->Iterations(10);

void scrolling(benchmark::State& state) {
  Chronicle match;
  match.screen->battle().log().open_history();
  // The blocks of the turns appear over several frames. The slowest of these is reported as
  // building_ms, then the maximum starts anew so that it does not count as scrolling.
  double slowest = 0, y = 0;
  while (match.modal().turn_blocks.size() < TURNS) slowest = std::max(slowest, match.frame());
  state.counters["building_ms"] = slowest * 1000;
  slowest = 0;
  for (auto _ : state) {
    // Moves on by 25 per frame, so 300 rounds reach 7500.
    match.modal().scroll->set_scroll({0, static_cast<float>(y += 25)});
    slowest = std::max(slowest, match.frame());
  }
  state.counters["slowest_ms"] = slowest * 1000;
}
BENCHMARK(scrolling)->Unit(benchmark::kMillisecond)->Iterations(300);

}  // namespace
}  // namespace qm
