// What large cards cost a frame: one that is turned over, and a card's art as large as the window. Neither may compose
// a face, or upload anything but vertices; with a graphics card the main thread has 2 ms for them.
#include <benchmark/benchmark.h>

#include <ctime>

#include "cardkit/face_cache.h"
#include "core/catalogue/card_db.h"
#include "support/gl_watch.h"
#include "ui/cards/bench/bench_stage.h"
#include "ui/cards/card_art_flip.h"
#include "ui/cards/card_immersive.h"

namespace qm {
namespace {

double thread_seconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

// Draws until its pictures are there, then frame by frame as time goes on. `main_thread_ms` is what is left of a frame
// where a graphics card draws.
template <class Move>
void draw_frames(benchmark::State& state, Control& shown, Move move) {
  constexpr int READY = 240, MEASURED = 240;
  constexpr double MOST_MS = 2;
  int frame = 0;
  const auto draw = [&] { move(++frame), stage().frame(); };
  while (frame < READY) draw();
  glFinish();  // what is still being drawn
  const size_t composed = FaceCache::composed();
  const int made = GlWatch::made;
  for (auto _ : state) draw(), glFinish();
  GlWatch::draws_all = false;
  const double start = thread_seconds();
  for (int i = 0; i < MEASURED; ++i) draw();
  const double main_thread_ms = (thread_seconds() - start) * 1000 / MEASURED;
  GlWatch::draws_all = true;
  state.counters["main_thread_ms"] = main_thread_ms;
  if (GlWatch::made > made || FaceCache::composed() > composed) state.SkipWithError("a frame made a picture");
  if (main_thread_ms > MOST_MS) state.SkipWithError("the main thread needs more than 2 ms");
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
