// What the collection costs at 1920 x 1080: how long after the press its first tiles are seen, how smoothly it scrolls,
// and what memory stays when all tiles have been seen twice.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "core/catalogue/card_db.h"
#include "support/measure.h"
#include "ui/cards/card_view.h"
#include "ui/collection/collection_screen.h"
#include "ui/detail/card_detail.h"
#include "ui/toolkit/lazy_grid.h"

namespace qm {
namespace {

int seen_tiles(const CollectionScreen& screen) {
  int seen = 0;
  const Rect view = screen.global_rect();
  for (const CardView* card : screen.grid->all<CardView>())
    if (card->shown() && card->global_rect().overlaps(view) && !card->faces().empty() && card->faces()[0]->is_loaded())
      ++seen;
  return seen;
}

CollectionScreen& open() {
  auto& screen = stage().root().add<CollectionScreen>();
  screen.cover();
  return screen;
}

void open_collection(benchmark::State& state) {
  stage();
  for (int i = 0; i < 10; ++i) draw_ms();
  for (auto _ : state) {
    const double begun = steady_seconds();
    CollectionScreen& screen = open();
    state.counters["built_ms"] = (steady_seconds() - begun) * 1000;
    double first_tile = 0, first_row = 0, whole_view = 0;
    for (int frame = 0; frame < 600 && !whole_view; ++frame) {
      draw_ms();
      const double passed = (steady_seconds() - begun) * 1000;
      const int seen = seen_tiles(screen);
      if (!first_tile && seen > 0) first_tile = passed;
      if (!first_row && seen >= 9) first_row = passed;
      if (!whole_view && seen >= 27) whole_view = passed;
    }
    state.counters["first_tile_ms"] = first_tile;
    state.counters["first_row_ms"] = first_row;
    state.counters["whole_view_ms"] = whole_view;
    state.SetIterationTime(steady_seconds() - begun);
    screen.free_later();
    draw_ms();
  }
}
BENCHMARK(open_collection)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

// One card after the other, each for the first time.
void open_detail(benchmark::State& state) {
  CollectionScreen& screen = open();
  for (int i = 0; i < 120; ++i) draw_ms();
  size_t next = 0;
  double first_frame = 0;
  for (auto _ : state) {
    const double begun = steady_seconds();
    screen.detail->open_card(CardDB::load_cards()[next++]);
    draw_ms();
    first_frame = std::max(first_frame, (steady_seconds() - begun) * 1000);
    const CardView* card = screen.detail->all<CardView>().front();
    for (int frame = 0; frame < 600 && (card->faces().empty() || !card->faces()[0]->is_loaded()); ++frame) draw_ms();
    state.SetIterationTime(steady_seconds() - begun);
    screen.detail->close_view();
    for (int i = 0; i < 30; ++i) draw_ms();
  }
  state.counters["worst_first_frame_ms"] = first_frame;
  screen.free_later();
  draw_ms();
}
BENCHMARK(open_detail)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(4);

void scroll_collection(benchmark::State& state) {
  CollectionScreen& screen = open();
  for (int i = 0; i < 120; ++i) draw_ms();
  scroll_through(state, *screen.grid->ancestor<Scroll>());
  screen.free_later();
  draw_ms();
}
BENCHMARK(scroll_collection)->Unit(benchmark::kMillisecond)->Iterations(2);

// From one view to the next, each time until all its tiles are there: faster scrolling passes some by.
void see_every_tile(benchmark::State& state) {
  CollectionScreen& screen = open();
  for (int i = 0; i < 10; ++i) draw_ms();  // its length is known by then
  Scroll& list = *screen.grid->ancestor<Scroll>();
  std::vector<double> memory;
  for (auto _ : state) {
    for (float y = 0; y < list.scroll_range().y + list.size().y; y += list.size().y) {
      list.set_scroll({0, y});
      for (int i = 0; i < 80; ++i) draw_ms();
    }
    memory.push_back(memory_mb());
  }
  state.counters["memory_mb"] = memory.front();
  state.counters["memory_again_mb"] = memory.back();
  screen.free_later();
  draw_ms();
}
BENCHMARK(see_every_tile)->Unit(benchmark::kMillisecond)->Iterations(2);

}  // namespace
}  // namespace qm
