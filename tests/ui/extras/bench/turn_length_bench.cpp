// How long turns play at normal speed, over whole matches between two computers: from locking in until the next turn
// can be planned. A usual one has to take 8 to 12 seconds, the greatest 20. Nothing is drawn and no time is waited for;
// QUILLMARK_TURNS=1 prints each turn with what its seconds went into.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>

#include "core/ai/ai_player.h"
#include "net/played_match.h"
#include "scene/stage.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/extras/extras.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

constexpr double STEP = 0.05;

struct Length {
  int turn;
  double seconds;
};

// Seconds by the kind of event that was being shown
using Shares = std::map<std::string, double>;

void print(int64_t seed, const Length& length, const Shares& shares) {
  std::printf("match %d turn %d: %.1f s", static_cast<int>(seed), length.turn, length.seconds);
  for (const auto& [kind, seconds] : shares) std::printf("  %s %.1f", kind.c_str(), seconds);
  std::printf("\n");
}

std::vector<Length> play_match(Stage& stage, int64_t seed) {
  NextMatch::set(
      {.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{.seed = seed, .turn = 1, .with_orders = false}.play()});
  auto view = std::make_unique<BattleView>();
  BattleView& screen = *view;
  Battle& battle = screen.battle();
  ScreenNav::show(std::move(view));
  stage.run_for(1);

  Shares shares;
  std::string kind;
  screen.event_started.connect([&](EventKind started) { kind = text_of(started); });
  AIPlayer player = AIPlayer::for_level("apprentice", seed + 1);
  std::vector<Length> lengths;
  while (!battle.is_over()) {
    Length length{battle.state()->turn, 0};
    player.take_turn(*battle.state(), 0);
    battle.state()->players[0].locked = false;
    shares.clear();
    kind = "opening";
    battle.drawing().refresh();
    battle.flow().lock_pressed();
    for (; battle.busy() && length.seconds < 120; length.seconds += STEP) {
      shares[battle.playback().is_playing() || kind == "opening" ? kind : "next turn"] += STEP;
      stage.frame(STEP);
    }
    lengths.push_back(length);
    if (std::getenv("QUILLMARK_TURNS")) print(seed, length, shares);
    stage.run_for(2);
  }
  return lengths;
}

void turn_lengths(benchmark::State& state) {
  constexpr int MATCHES = 12;
  constexpr double USUAL = 12;
  Fx::force_tweens = 1;
  Stage stage{{.display = false}};
  install_agents(stage);
  BattleView::fill_extras = fill_extras;
  std::vector<double> seconds;
  for (auto _ : state)
    for (int64_t seed = 1; seed <= MATCHES; ++seed)
      for (const Length& length : play_match(stage, seed)) seconds.push_back(length.seconds);
  std::sort(seconds.begin(), seconds.end());
  const auto at = [&seconds](double share) {
    return seconds[static_cast<size_t>(share * static_cast<double>(seconds.size() - 1))];
  };
  state.counters["turns"] = static_cast<double>(seconds.size());
  state.counters["median_s"] = at(0.5);
  state.counters["most_s"] = at(0.9);
  state.counters["longest_s"] = seconds.back();
  state.counters["over_12_s"] =
      static_cast<double>(seconds.end() - std::upper_bound(seconds.begin(), seconds.end(), USUAL));
}
BENCHMARK(turn_lengths)->Unit(benchmark::kSecond)->Iterations(1);

}  // namespace
}  // namespace qm
