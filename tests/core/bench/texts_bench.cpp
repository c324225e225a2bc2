// Look-ups that happen all the time: a text, a server's sentence, a setting.
#include <benchmark/benchmark.h>

#include "core/i18n.h"
#include "core/settings.h"

namespace qm {
namespace {

void look_up(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(tr("battle.turn_mode_only").size());
}
BENCHMARK(look_up);

// The number in the sentence rises with each pass, so no answer remembered from an earlier pass
// can serve it.
void translate_new_sentences(benchmark::State& state) {
  I18n::use_language("es");
  int number = 0;
  for (auto _ : state)
    benchmark::DoNotOptimize(I18n::translate_english("Pyromancer hits Zed for " + std::to_string(++number) + "."));
}
BENCHMARK(translate_new_sentences);

// Nothing is meant to match here, which times a search that finds no translation; the number again
// keeps each sentence new.
void translate_unknown_sentences(benchmark::State& state) {
  I18n::use_language("es");
  int number = 0;
  for (auto _ : state)
    benchmark::DoNotOptimize(I18n::translate_english("Nobody wrote this sentence, " + std::to_string(++number)));
}
BENCHMARK(translate_unknown_sentences);

void read_a_setting(benchmark::State& state) {
  // Saved outside the loop, so the timing holds only the reading.
  Settings::save("board", "tides");
  for (auto _ : state) benchmark::DoNotOptimize(Settings::text("board"));
}
BENCHMARK(read_a_setting);

}  // namespace
}  // namespace qm
