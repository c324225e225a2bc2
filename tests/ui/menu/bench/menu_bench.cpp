// The looks of the main menu at 1920 x 1080: how soon one is drawn and how it fills, and its frames at rest. The
// slowest frame is reported too: at rest it must stay below 33 ms under software drawing, below 50 ms while cards come
// in.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <algorithm>

#include "base/clock.h"
#include "core/player/deck_store.h"
#include "scene/stage.h"
#include "ui/cards/card_view.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_layouts.h"
#include "ui/toolkit/agents.h"

namespace qm {
namespace {

// A deck of different cards, so that each look has as much as possible to show.
void choose_varied_deck() {
  Json cards = Json::array();
  for (const CardRef card : CardDB::load_cards())
    if (cards.size() < DeckStore::DECK_SIZE) cards.push_back(card->name);
  DeckStore::import_account({{"active", "Varied"}, {"decks", {{"Varied", cards}}}});
}

struct Hall {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  double slowest = 0;

  explicit Hall(std::string_view style) {
    install_agents(stage);
    choose_varied_deck();
    auto& gate = stage.root().add<Control>();  // stands before the menu, and warms up what draws cards
    gate.cover();
    gate.start(CardView::warm_up(gate));
    stage.run_for(1);
    gate.free_later();
    MenuLayouts::forced_style = style;
    ScreenNav::show(std::make_unique<MainMenu>());
    stage.frame();
    glFinish();
  }
  void frame() {
    const double before = steady_seconds();
    stage.frame();
    glFinish();
    slowest = std::max(slowest, steady_seconds() - before);
  }
};

void opens(benchmark::State& state, std::string_view style) {
  constexpr int FRAMES = 180;  // by then every face is loaded
  for (auto _ : state) {
    Hall hall(style);
    state.PauseTiming();
    for (int i = 0; i < FRAMES; ++i) hall.frame();
    state.counters["slowest_ms"] = hall.slowest * 1000;
    state.ResumeTiming();
  }
}

void rests(benchmark::State& state, std::string_view style) {
  Hall hall(style);
  hall.stage.run_for(5);  // the showcase has just changed its card
  hall.slowest = 0;
  for (auto _ : state) hall.frame();
  state.counters["slowest_ms"] = hall.slowest * 1000;
}

const bool registered = [] {
  for (const std::string_view style : MenuLayouts::ALL) {
    const std::string name(style);
    benchmark::RegisterBenchmark((name + "/opens").c_str(), opens, style)->Unit(benchmark::kMillisecond)->Iterations(1);
    benchmark::RegisterBenchmark((name + "/rests").c_str(), rests, style)->Unit(benchmark::kMillisecond);
  }
  return true;
}();

}  // namespace
}  // namespace qm
