// Frames at 1920 x 1080 of the shop, of the ring of wrappers, of a pack that bursts open and of its last card, a
// legendary, as it is revealed: no picture has been seen before. The slowest frame must stay below 33 ms under software
// drawing.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "base/clock.h"
#include "scene/stage.h"
#include "support/measure.h"
#include "ui/packs/pack_carousel.h"
#include "ui/packs/pack_finish_picker.h"
#include "ui/packs/pack_opening.h"
#include "ui/packs/pack_stage_3d.h"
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

double seconds_of(clockid_t clock) {
  timespec now{};
  clock_gettime(clock, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

// Frames of a shop, with what each takes: until it is drawn, of all cores together, and of the main thread.
struct Frames {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  std::vector<double> frames;
  double cores = 0, main = 0;
  int calls = 0;

  Frames() {
    install_agents(stage);
    ScreenNav::show(std::make_unique<ShopScreen>());
    stage.run_for(1);
  }
  void frame() {
    const double before = steady_seconds(), all = seconds_of(CLOCK_PROCESS_CPUTIME_ID),
                 own = seconds_of(CLOCK_THREAD_CPUTIME_ID);
    stage.frame();
    main += (seconds_of(CLOCK_THREAD_CPUTIME_ID) - own) * 1000;
    glFinish();
    cores += (seconds_of(CLOCK_PROCESS_CPUTIME_ID) - all) * 1000;
    frames.push_back((steady_seconds() - before) * 1000);
    int drawn = 0;
    stage.root().each_below([&](Node& node) {
      if (const auto* view = dynamic_cast<WorldView*>(&node); view && view->shown())
        drawn += view->world.counts().calls;
    });
    calls = std::max(calls, drawn);
  }
  void report(benchmark::State& state) {
    const auto count = static_cast<double>(frames.size());
    std::sort(frames.begin(), frames.end());
    state.counters["slowest_ms"] = frames.back();
    state.counters["median_ms"] = frames[frames.size() / 2];
    state.counters["over_33_ms"] =
        static_cast<double>(frames.end() - std::upper_bound(frames.begin(), frames.end(), 33.0));
    state.counters["cores_ms"] = cores / count;
    state.counters["main_ms"] = main / count;
    state.counters["calls_3d"] = calls;
  }
};

struct Ceremony : Frames {
  PackOpening* pack;
  Ceremony() {
    pack = &ScreenNav::current()->add<PackOpening>();
    pack->open(PULLS, "collection");
    stage.run_for(1.5);  // nobody tears it at once
    glFinish();
  }
};

// The first one: its programs are compiled, its pictures read.
void shop_opened(benchmark::State& state) {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  install_agents(stage);
  stage.run_for(0.1);
  for (auto _ : state) {
    ScreenNav::show(std::make_unique<ShopScreen>());
    stage.frame();
    glFinish();
  }
}
BENCHMARK(shop_opened)->Unit(benchmark::kMillisecond)->Iterations(1);

// A run's first pack, from the server's answer on.
void first_pack(benchmark::State& state) {
  CardDB::load_cards();  // as the game does when it starts
  Frames frames;
  auto& picker = ScreenNav::current()->add<PackFinishPicker>();
  picker.open("standard", "crimson", 1);
  frames.stage.run_for(1.5);
  const TextureRef wrapper = PackStage3D::wrapper("standard", "crimson");
  wrapper->prepare();
  ScreenNav::current()->start([&picker]() -> Task<> {
    co_await next_frame();
    auto& opening = ScreenNav::current()->add<PackOpening>();
    picker.close_quietly();
    opening.open(PULLS, "standard", "crimson");
  });
  FrameTimes times;
  for (auto _ : state) times.frame(frames.stage);
  times.report(state);
}
BENCHMARK(first_pack)->Unit(benchmark::kMillisecond)->Iterations(60);

void shop(benchmark::State& state) {
  Frames frames;
  for (auto _ : state) frames.frame();
  frames.report(state);
}
BENCHMARK(shop)->Unit(benchmark::kMillisecond)->Iterations(100);

void ring(benchmark::State& state) {
  Frames frames;
  auto& picker = ScreenNav::current()->add<PackFinishPicker>();
  picker.open("standard", "crimson", 1);
  frames.stage.run_for(0.5);
  int number = 0;
  for (auto _ : state) {
    if (++number % 30 == 0) picker.carousel().step(1);
    frames.frame();
  }
  frames.report(state);
}
BENCHMARK(ring)->Unit(benchmark::kMillisecond)->Iterations(100);

// What a stage takes to be there, with its pictures already read.
void stage_built(benchmark::State& state) {
  Frames frames;
  for (auto _ : state) {
    auto& stage = frames.stage.root().add<PackStage3D>();
    stage.setup("standard", true), stage.cover();
    frames.stage.settle();
    glFinish();
    stage.free_later();
  }
}
BENCHMARK(stage_built)->Unit(benchmark::kMillisecond)->Iterations(10);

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
