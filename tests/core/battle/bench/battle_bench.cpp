// The main costs of the opponents' searches: copying a match and resolving a turn on it, with a full classic board.

#include <benchmark/benchmark.h>

#include "../random_match.h"

namespace qm {

namespace {

// Both fields full of units of the game, orders of both seats waiting.
std::unique_ptr<BattleState> full_match(uint64_t seed) {
  Rng chance(seed);
  Cards units;
  for (CardRef card : CardDB::load_cards())
    if (card->is_unit() && !card->is_titan()) units.push_back(card);
  const auto any = [&] { return units[chance.range(0, static_cast<int>(units.size()) - 1)]; };
  Cards decks[2];
  for (Cards& deck : decks)
    for (int i = 0; i < 25; ++i) deck.push_back(any());
  auto match = std::make_unique<BattleState>();
  match->sim_mode = true;
  match->setup(decks[0], decks[1], false, static_cast<int64_t>(seed));
  for (int turn = 0; turn < 5; ++turn) match->start_turn();
  for (PlayerState& seat : match->players)
    for (int slot = 0; slot < match->field_size(); ++slot)
      if (slot % 4 != 3) seat.field[slot] = BattleUnit::make(any(), seat.index, slot, match->layout);
  for (int player : {0, 1})
    for (int slot = 3; slot < 9; slot += 4) (void)match->program_order(player, 0, slot);
  return match;
}

}  // namespace

static void CopyMatch(benchmark::State& state) {
  const auto match = full_match(7);
  BattleState scratch;
  for (auto _ : state) {
    match->copy_for_sim(scratch);
    benchmark::DoNotOptimize(scratch.turn);
  }
}
BENCHMARK(CopyMatch)->Unit(benchmark::kMicrosecond);

// Over a hundred different boards, since one alone says little.
static void CopyAndResolveTurn(benchmark::State& state) {
  std::vector<std::unique_ptr<BattleState>> matches;
  for (uint64_t seed = 0; seed < 100; ++seed) matches.push_back(full_match(seed));
  BattleState scratch;
  size_t next = 0;
  for (auto _ : state) {
    matches[next++ % matches.size()]->copy_for_sim(scratch);
    scratch.resolve_turn();
    benchmark::DoNotOptimize(scratch.winner);
  }
}
BENCHMARK(CopyAndResolveTurn)->Unit(benchmark::kMicrosecond);

static void RandomMatches(benchmark::State& state) {
  uint64_t seed = 0;
  for (auto _ : state) {
    RandomMatch match(seed++);
    match.state.sim_mode = true;
    while (!match.done()) match.turn();
  }
}
BENCHMARK(RandomMatches)->Unit(benchmark::kMicrosecond);

}  // namespace qm
