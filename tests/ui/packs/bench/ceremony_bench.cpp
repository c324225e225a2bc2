// Frames at 1920 x 1080 of a pack that bursts open and of its last card, a legendary, as it is revealed: no picture has
// been seen before. The slowest frame must stay below 33 ms under software drawing.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <algorithm>

#include "base/clock.h"
#include "scene/stage.h"
#include "ui/packs/pack_opening.h"
#include "ui/packs/shop_screen.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

const Json PULLS = Json::array({{{"item", "card:Venom Weaver"}, {"rarity", "common"}},
                                {{"item", "card:Kindled Spirit"}, {"rarity", "common"}, {"preset", "repeat:foil"}},
                                {{"item", "card:Gate Warden"}, {"rarity", "rare"}, {"isNew", true}},
                                {{"item", "card:Vengeful Idol"}, {"rarity", "epic"}, {"preset", "holo"}},
                                {{"item", "card:Storm Titan"}, {"rarity", "legendary"}, {"isNew", true}}});

struct Ceremony {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  PackOpening* pack;
  std::vector<double> frames;

  Ceremony() {
    install_agents(stage);
    ScreenNav::show(std::make_unique<ShopScreen>());
    stage.run_for(1);
    pack = &ScreenNav::current()->add<PackOpening>();
    pack->open(PULLS, "collection");
    stage.run_for(1.5);  // nobody tears it at once
    glFinish();
  }
  void frame() {
    const double before = steady_seconds();
    stage.frame();
    glFinish();
    frames.push_back((steady_seconds() - before) * 1000);
  }
  void report(benchmark::State& state) {
    std::sort(frames.begin(), frames.end());
    state.counters["slowest_ms"] = frames.back();
    state.counters["median_ms"] = frames[frames.size() / 2];
    state.counters["over_33_ms"] =
        static_cast<double>(frames.end() - std::upper_bound(frames.begin(), frames.end(), 33.0));
  }
};

void burst(benchmark::State& state) {
  Ceremony ceremony;
  ceremony.pack->reveal_next();
  for (auto _ : state) ceremony.frame();
  ceremony.report(state);
}
BENCHMARK(burst)->Unit(benchmark::kMillisecond)->Iterations(100);

void legendary_revealed(benchmark::State& state) {
  Ceremony ceremony;
  PackOpening& pack = *ceremony.pack;
  pack.reveal_next();
  ceremony.stage.run_for(2);
  while (pack.front() + 1 < static_cast<int>(pack.cards().size())) {
    pack.reveal_next();
    ceremony.stage.run_for(1.2);
  }
  pack.reveal_next();
  for (auto _ : state) ceremony.frame();
  ceremony.report(state);
}
BENCHMARK(legendary_revealed)->Unit(benchmark::kMillisecond)->Iterations(180);

}  // namespace
}  // namespace qm
