// Reading the whole catalogue must not slow down the start, and finding a card by name must be too cheap to need a
// cache.
#include <benchmark/benchmark.h>

#include "base/platform.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/catalogue/objectives.h"

namespace qm {
namespace {

// The first reading in this process: everything is parsed, checked and interned.
void LoadCatalogue(benchmark::State& state) {
  for (auto _ : state) {
    benchmark::DoNotOptimize(CardDB::load_cards().size());
    benchmark::DoNotOptimize(CardDB::load_equipment().size());
    benchmark::DoNotOptimize(Characters::characters().size());
    benchmark::DoNotOptimize(Objectives::definitions().size());
  }
}
BENCHMARK(LoadCatalogue)->Iterations(1)->Unit(benchmark::kMillisecond);

void CardNamed(benchmark::State& state) {
  const Cards& cards = CardDB::load_cards();
  size_t next = 0;
  for (auto _ : state) benchmark::DoNotOptimize(CardDB::card_named(cards[next++ % cards.size()]->name));
}
BENCHMARK(CardNamed);

void InternKnownCard(benchmark::State& state) {  // as it comes from a server
  const CardRef card = CardDB::card_named("Pyromancer");
  for (auto _ : state) benchmark::DoNotOptimize(intern_card(*card->raw));
}
BENCHMARK(InternKnownCard);

}  // namespace
}  // namespace qm
