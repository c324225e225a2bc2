// What a decision costs: plans, playouts and whole decisions on a full classic board.

#include <benchmark/benchmark.h>

#include <numeric>

#include "base/clock.h"
#include "core/ai/ai_decks.h"
#include "core/ai/ai_expert.h"
#include "core/ai/ai_master.h"
#include "core/ai/ai_player.h"

namespace qm {

namespace {

// Matches between opponent decks with seven units on each side, full hands and eight mana.
std::vector<std::unique_ptr<BattleState>> full_boards() {
  std::vector<std::unique_ptr<BattleState>> matches;
  const auto& decks = AIDecks::all();
  for (size_t i = 0; i < decks.size(); ++i) {
    const auto cards = [&](size_t deck) {
      return CardDB::deck_from_names(CardDB::load_cards(), decks[deck % decks.size()].names);
    };
    auto match = std::make_unique<BattleState>();
    match->sim_mode = true;
    match->setup(cards(i), cards(i + 1), false, static_cast<int64_t>(i));
    while (match->turn < 8) match->start_turn();
    for (PlayerState& seat : match->players)
      for (int slot = 0, card = 0; slot < match->field_size(); ++slot)
        if (slot % 5 != 3) {
          while (!seat.deck[card % seat.deck.size()]->is_unit() || seat.deck[card % seat.deck.size()]->is_titan())
            ++card;
          seat.field[slot] = BattleUnit::make(seat.deck[card++ % seat.deck.size()], seat.index, slot, match->layout);
        }
    matches.push_back(std::move(match));
  }
  return matches;
}

template <class Work>
void over_boards(benchmark::State& state, Work&& work) {
  const auto matches = full_boards();
  size_t next = 0;
  for (auto _ : state) benchmark::DoNotOptimize(work(*matches[next++ % matches.size()]));
}

}  // namespace

static void GreedyPlan(benchmark::State& state) {
  const AIPlayer player;
  over_boards(state, [&](const BattleState& match) { return player._plan(match, 0).size(); });
}
BENCHMARK(GreedyPlan)->Unit(benchmark::kMicrosecond);

static void VeteranPlan(benchmark::State& state) {
  const AIProfile profile = AIProfile::make("veteran");
  over_boards(state, [&](const BattleState& match) { return AIVeteran::plan(match, 0, profile)->size(); });
}
BENCHMARK(VeteranPlan)->Unit(benchmark::kMicrosecond);

// Turns with both seats planned, on copies, as the searches play them: items are turns.
static void SimulatedTurns(benchmark::State& state) {
  BattleState trial;
  int64_t turns = 0;
  over_boards(state, [&](const BattleState& match) {
    match.copy_for_sim(trial);
    for (int i = 0; i < 15 && !trial.is_over(); ++i, ++turns) AIExpert::_play_turn(trial, false);
    return trial.winner;
  });
  state.SetItemsProcessed(turns);
}
BENCHMARK(SimulatedTurns)->Unit(benchmark::kMicrosecond);

// `slowest_ms` must stay under 300: then every sample of the search is played within the time budget.
static void decide(benchmark::State& state, std::optional<Plan> (*plan)(const BattleState&, int, AIProfile&)) {
  AIProfile profile = AIProfile::make("master", 5);
  int64_t slowest = 0;
  over_boards(state, [&](const BattleState& match) {
    profile.reseed_for(match.turn, 0);
    const int64_t start = steady_ms();
    const size_t orders = plan(match, 0, profile)->size();
    slowest = std::max(slowest, steady_ms() - start);
    return orders;
  });
  state.counters["slowest_ms"] = static_cast<double>(slowest);
}
BENCHMARK_CAPTURE(decide, expert, AIExpert::plan)->Unit(benchmark::kMillisecond)->MinTime(2);
BENCHMARK_CAPTURE(decide, master, AIMaster::plan)->Unit(benchmark::kMillisecond)->MinTime(2);

}  // namespace qm
