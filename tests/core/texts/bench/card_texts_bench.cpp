// The texts of all cards, as a list of cards needs them.
#include <benchmark/benchmark.h>

#include "core/catalogue/card_db.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/explain.h"

namespace qm {
namespace {

// One iteration goes through the cards twice, once per language, so the time covers the language
// switches and the calls to load_cards as well as the composing of the lines.
void lines_of_all_cards(benchmark::State& state) {
  for (auto _ : state) {
    for (const char* language : {"en", "es"}) {
      I18n::use_language(language);
      for (CardRef card : CardDB::load_cards())
        benchmark::DoNotOptimize(EffectText::bbcode(EffectText::lines_for(card)));
    }
  }
}
BENCHMARK(lines_of_all_cards)->Unit(benchmark::kMillisecond);

void terms_of_all_cards(benchmark::State& state) {
  // Nothing reads the keys, so DoNotOptimize keeps the compiler from dropping them.
  for (auto _ : state)
    for (CardRef card : CardDB::load_cards()) benchmark::DoNotOptimize(Explain::keys_for_card(card));
}
BENCHMARK(terms_of_all_cards)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace qm
