// What large cards cost a frame: one that is turned over, and a card's art as large as the window. Neither may compose
// a face, or hand anything but its corners to the graphics card.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <ctime>

#include "cardkit/face_cache.h"
#include "core/catalogue/card_db.h"
#include "ui/cards/bench/bench_stage.h"
#include "ui/cards/card_art_flip.h"
#include "ui/cards/card_immersive.h"

namespace qm {
namespace {

// Of this thread alone: what is left of a frame where a graphics card draws, and some of what software does
double thread_seconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

// Draws until its pictures are there, then frame by frame as time goes on.
template <class Move>
void draw_frames(benchmark::State& state, Control& shown, Move move) {
  for (int i = 0; i < 60; ++i) move(i), stage().frame();
  const size_t composed = FaceCache::composed();
  int frame = 60;
  double own = 0;
  for (auto _ : state) {
    const double start = thread_seconds();
    move(++frame);
    stage().frame();
    own += thread_seconds() - start;
    glFinish();
  }
  state.counters["own_thread_ms"] = benchmark::Counter(own * 1000, benchmark::Counter::kAvgIterations);
  state.counters["composed"] = static_cast<double>(FaceCache::composed() - composed);
  shown.free_later();
  stage().frame();
}

void turning_card(benchmark::State& state) {
  auto& card = stage().root().add<CardArtFlip>(Vec2{342, 504}, CardArtFlip::Shown{CardDB::card_named("Sentinel Prime")},
                                               "default");
  card.set_position({400, 200});
  draw_frames(state, card, [&card](int frame) { card.turn_to({0.05f * static_cast<float>(frame), 0.1f}); });
}

void immersive_view(benchmark::State& state) {
  CardImmersive& view = *CardImmersive::open(stage().root(), CardDB::card_named("Kraken"));
  draw_frames(state, view, [&view](int frame) {
    if (frame % 240 == 0) view.play();
  });
}

BENCHMARK(turning_card)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(immersive_view)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace
}  // namespace qm
