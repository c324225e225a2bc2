// What long lists of cards cost at 1920 x 1080: a frame while all cards are scrolled through for the first time, faces
// and pictures still to be made, and a frame in which a search takes another letter. "worst" is the longest one.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <algorithm>

#include "base/clock.h"
#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "ui/cards/bench/bench_stage.h"
#include "ui/cards/card_cell.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/screen.h"

namespace qm {
namespace {

class CardList : public Screen {
 public:
  CardList() {
    dress();
    scroll.cover();
    grid = &scroll.add<Margin>(Sides(14)).add<LazyGrid>(12, 16);
    search("");
  }
  void search(std::string_view letters) {
    std::vector<LazyGrid::Entry> entries;
    for (CardRef card : CardDB::load_cards())
      if (lower(card->name).find(letters) != std::string::npos)
        entries.push_back({card->name, "", [card] {
                             auto cell = std::make_unique<CardCell>(1.25f);
                             cell->show_card(card);
                             return cell;
                           }});
    grid->show_cells(std::move(entries));
  }
  Scroll& scroll = add<Scroll>();
  LazyGrid* grid;
};

// Measures frames one by one, for the mean hides the one that stutters.
class Frames {
 public:
  explicit Frames(benchmark::State& state) : _state(state) {}
  ~Frames() {
    _state.counters["worst_ms"] = _worst * 1000;
    _state.counters["above_33_ms"] = _slow;
  }
  void draw() {
    stage().frame();
    glFinish();
    const double took = steady_seconds() - _begun;
    _worst = std::max(_worst, took);
    _slow += took > 1.0 / 30;
  }
  void begin() { _begun = steady_seconds(); }

 private:
  benchmark::State& _state;
  double _begun = 0, _worst = 0;
  int _slow = 0;
};

constexpr int FRAMES = 200;  // from the first card to the last

void first_scrolling(benchmark::State& state) {  // once per run, since faces load faster the second time
  auto& list = stage().root().add<CardList>();
  stage().run_for(1);
  Frames frames(state);
  for (auto _ : state) {
    frames.begin();
    list.scroll.set_scroll(list.scroll.scroll() + list.scroll.scroll_range() / FRAMES);
    frames.draw();
  }
  list.free_later();
  stage().frame();
}
BENCHMARK(first_scrolling)->Iterations(FRAMES)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void another_letter(benchmark::State& state) {
  auto& list = stage().root().add<CardList>();
  stage().run_for(4);
  Frames frames(state);
  static constexpr const char* TYPED[] = {"a", "ar", "a", "", "s", "st", "sto", "st", "s", ""};
  size_t next = 0;
  for (auto _ : state) {
    state.PauseTiming();
    for (int i = 0; i < 12; ++i) stage().frame();  // the player types fast
    state.ResumeTiming();
    frames.begin();
    list.search(TYPED[next++ % std::size(TYPED)]);
    frames.draw();
  }
  list.free_later();
  stage().frame();
}
BENCHMARK(another_letter)->Iterations(40)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace
}  // namespace qm
