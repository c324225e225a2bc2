// How long a player waits for each road, the shop and the glossary between the press and the first picture, while the
// server has not answered yet: for the first time since the start, and when its pictures are known. Both must stay
// below 150 ms.
#include <ctime>

#include "core/player/economy.h"
#include "server/rules/game_service_memory.h"
#include "support/measure.h"
#include "ui/detail/glossary_screen.h"
#include "ui/packs/shop_screen.h"
#include "ui/progress/conquest_path_screen.h"
#include "ui/progress/daily_challenge_screen.h"
#include "ui/progress/expedition_screen.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/profile_screen.h"
#include "ui/progress/ranked_screen.h"
#include "ui/toolkit/agents.h"

namespace qm {
namespace {

// A member whose records the menu has fetched; from then on nothing is answered.
void sign_in() {
  static GameServiceMemory service;
  service.player("wren").level = 14;
  service.sign_in("wren");
  TaskScope scope;
  scope.start([]() -> Task<> {
    co_await Economy::refresh();
    co_await Economy::refresh_missions();
    co_await Economy::refresh_ranked();
  });
  Economy::send = [](std::string, std::string, Json) -> Task<QKHttpResult> {
    co_await seconds(1e6);
    co_return QKHttpResult();
  };
}

template <class T>
void open(benchmark::State& state) {
  static const bool installed = (install_agents(stage()), sign_in(), true);
  (void)installed;
  double first = 0;
  for (auto _ : state) {
    state.PauseTiming();
    ScreenNav::show(std::make_unique<Screen>());
    draw_ms();
    state.ResumeTiming();
    const std::clock_t begun = std::clock();
    ScreenNav::show(std::make_unique<T>());
    draw_ms();
    if (first == 0) first = 1000.0 * static_cast<double>(std::clock() - begun) / CLOCKS_PER_SEC;
  }
  state.counters["first_cpu_ms"] = first;
}
void five_times(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond)->Iterations(5)->MeasureProcessCPUTime()->UseRealTime();
}
BENCHMARK(open<ExpeditionScreen>)->Apply(five_times);
BENCHMARK(open<DailyChallengeScreen>)->Apply(five_times);
BENCHMARK(open<ConquestPathScreen>)->Apply(five_times);
BENCHMARK(open<MissionsScreen>)->Apply(five_times);
BENCHMARK(open<RankedScreen>)->Apply(five_times);
BENCHMARK(open<ProfileScreen>)->Apply(five_times);
BENCHMARK(open<ShopScreen>)->Apply(five_times);
BENCHMARK(open<GlossaryScreen>)->Apply(five_times);

}  // namespace
}  // namespace qm
