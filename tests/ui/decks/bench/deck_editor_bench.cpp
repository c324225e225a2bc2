// What the deck editor costs at 1920 x 1080: how long after the press a deck is seen, how long a letter in the search
// takes, how smoothly the catalogue scrolls, and what memory stays when all cards have been seen twice.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "support/measure.h"
#include "ui/cards/card_view.h"
#include "ui/decks/catalogue_grid.h"
#include "ui/decks/deck_editor.h"
#include "ui/detail/filter_drawer.h"
#include "ui/toolkit/lazy_grid.h"

namespace qm {
namespace {

// The cards in the catalogue's view that show their faces.
int seen_cards(const DeckEditor& editor) {
  int seen = 0;
  const Rect view = editor.catalogue->global_rect();
  for (const CardView* card : editor.catalogue->all<CardView>())
    if (card->shown() && card->global_rect().overlaps(view) && !card->faces().empty() &&
        card->faces().front()->is_loaded())
      ++seen;
  return seen;
}

DeckEditor& open_editor() {
  auto& editor = stage().root().add<DeckEditor>();
  editor.cover();
  for (int i = 0; i < 60; ++i) draw_ms();
  return editor;
}

void open_deck(benchmark::State& state) {
  for (auto _ : state) {
    DeckEditor& editor = open_editor();
    double passed = 0, first_row = 0, whole_view = 0;
    const double begun = steady_seconds();
    editor.show_deck(editor.model.current());
    int quiet = 0;
    for (int frame = 0; frame < 600 && quiet < 5; ++frame) {
      const double took = draw_ms();
      passed = (steady_seconds() - begun) * 1000;
      const int seen = seen_cards(editor);
      if (!first_row && seen >= 11) first_row = passed;
      if (!whole_view && seen >= 22) whole_view = passed;
      quiet = whole_view && took < 16 ? quiet + 1 : 0;
    }
    state.counters["first_row_ms"] = first_row;
    state.counters["whole_view_ms"] = whole_view;
    state.SetIterationTime(passed / 1000);
    editor.free_later();
    draw_ms();
  }
}
BENCHMARK(open_deck)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

void search(benchmark::State& state) {
  DeckEditor& editor = open_editor();
  editor.show_deck(editor.model.current());
  for (int i = 0; i < 120; ++i) draw_ms();
  auto* field = editor.drawer->find_as<TextField>("Search");
  double worst = 0;
  for (auto _ : state)
    for (const char* text : {"s", "se", "sen", "se", "s", ""}) {
      const double begun = steady_seconds();
      field->on_changed(text);
      worst = std::max(worst, (steady_seconds() - begun) * 1000);
      draw_ms();
    }
  state.counters["worst_answer_ms"] = worst;
  editor.free_later();
  draw_ms();
}
BENCHMARK(search)->Unit(benchmark::kMillisecond)->Iterations(5);

void scroll(benchmark::State& state) {
  state.counters["memory_before_mb"] = memory_mb();
  DeckEditor& editor = open_editor();
  state.counters["memory_list_mb"] = memory_mb();
  editor.show_deck(editor.model.current());
  for (int i = 0; i < 120; ++i) draw_ms();
  scroll_through(state, *editor.catalogue->all<Scroll>().front());
  editor.free_later();
  draw_ms();
}
BENCHMARK(scroll)->Unit(benchmark::kMillisecond)->Iterations(2);

}  // namespace
}  // namespace qm
