// Thousands of random legal matches over all boards, in both modes, with every card of the game and with made-up ones.
// QUILLMARK_SOAK="0 100000" plays the matches of these numbers in place of the usual ones.

#include <gtest/gtest.h>

#include <cinttypes>
#include <cstdio>
#include <memory>
#include <set>

#include "base/platform.h"
#include "core/battle/event.h"
#include "random_match.h"

namespace qm {

namespace {

constexpr uint64_t MATCHES = 3000;

void expect_sound(const BattleState& match) {
  for (const PlayerState& seat : match.players) {
    ASSERT_GE(seat.mana, 0);
    ASSERT_GE(seat.essence_unassigned, 0);
    for (int points : seat.essence) ASSERT_GE(points, 0);
    ASSERT_EQ(seat.field.size(), static_cast<uint32_t>(match.field_size()));
    for (int slot = 0; slot < match.field_size(); ++slot) {
      const Unit& unit = seat.field[slot];
      if (!unit) continue;
      ASSERT_FALSE(unit->dead) << unit->def->name;
      ASSERT_EQ(unit->slot, slot) << unit->def->name;
      ASSERT_EQ(unit->owner, seat.index) << unit->def->name;
      ASSERT_GT(unit->hp, 0) << unit->def->name;
      ASSERT_LE(unit->hp, unit->max_hp) << unit->def->name;
      ASSERT_GE(unit->shield, 0) << unit->def->name;
    }
  }
}

// Every placeholder of every text has found its value.
void expect_filled(const Events& events) {
  for (const Event& event : events)
    ASSERT_EQ(event.text.find('%'), std::string::npos) << text_of(event.kind) << ": " << event.text;
}

// The last snapshot that a screen plays back is the board on which the seats plan.
void expect_shown(const Snapshot& picture, const BattleState& match) {
  for (const PlayerState& seat : match.players)
    for (const Unit& unit : seat.field) {
      if (!unit) continue;
      const Unit& shown = picture.units[seat.index][unit->slot];
      ASSERT_EQ(shown->display_signature(), unit->display_signature()) << unit->def->name;
    }
}

uint64_t digest_of_matches(uint64_t from, uint64_t count) {
  StableHash hash;
  for (uint64_t seed = from; seed < from + count; ++seed) {
    RandomMatch match(seed);
    while (!match.done()) {
      match.turn();
      hash.add(static_cast<int64_t>(MatchDigest::of(match.state)));
      for (const Event& event : match.state.flush_events()) hash.add(event.text);
    }
  }
  return hash.value();
}

}  // namespace

TEST(Soak, RandomMatchesStaySoundAndSimulationsAgree) {
  uint64_t first = 0, end = MATCHES;
  const std::string wanted = environment("QUILLMARK_SOAK");
  if (!wanted.empty() && std::sscanf(wanted.c_str(), "%" SCNu64 " %" SCNu64, &first, &end) != 2) FAIL() << wanted;

  std::set<std::string> played;
  std::unique_ptr<MadeUpCards> invented;
  RandomMatch twin(0);
  uint64_t ended = 0;
  for (uint64_t seed = first; seed < end; ++seed) {
    if (!invented || seed % MATCHES == 0) invented = std::make_unique<MadeUpCards>(seed / MATCHES);
    RandomMatch match(seed, seed / 12 % 2 == 0 ? nullptr : invented.get());  // boards and modes change faster
    BattleState& state = match.state;
    state.sim_mode = seed % 10 != 0;  // texts cost most of the time; every tenth match tells its story
    while (!match.done()) {
      SCOPED_TRACE("match " + std::to_string(seed) + ", turn " + std::to_string(state.turn));
      match.act();
      state.copy_for_sim(twin.state);
      twin.chance = match.chance;
      twin.turn();
      match.turn();
      if (!state.objectives_enabled) {  // copies have none, and so no prizes
        ASSERT_EQ(MatchDigest::of(twin.state), MatchDigest::of(state));
      }
      expect_sound(state);
      expect_filled(state.flush_events());
      if (HasFatalFailure()) return;
    }
    ended += state.is_over();
    for (const PlayerState& seat : state.players)
      for (const Played& card : seat.played) played.insert(card.card->name);
  }
  EXPECT_GT(ended, (end - first) * 9 / 10);
  if (end - first < MATCHES) return;
  for (CardRef card : CardDB::load_cards()) EXPECT_TRUE(played.count(card->name)) << card->name << " was never played";
}

TEST(Soak, TellingAMatchDoesNotChangeIt) {
  const MadeUpCards invented(1);
  for (uint64_t seed = 0; seed < 120; ++seed) {
    SCOPED_TRACE("match " + std::to_string(seed));
    const MadeUpCards* cards = seed < 60 ? nullptr : &invented;
    RandomMatch silent(seed, cards), told(seed, cards);
    silent.state.sim_mode = true;
    told.state.capture_snapshots = true;
    told.state.flush_events();
    told.after_action = [&] {  // bonuses are up to date for the next one
      if (!told.state.is_over()) expect_shown(*told.state.snapshot(), told.state);
    };
    while (!silent.done()) {
      silent.turn();
      told.turn();
      ASSERT_EQ(MatchDigest::of(silent.state), MatchDigest::of(told.state));
      const Events events = told.state.flush_events();
      for (const Event& event : events) ASSERT_TRUE(event.snap);
      if (!told.state.is_over()) expect_shown(*events.back().snap, told.state);
      if (HasFatalFailure()) return;
    }
  }
}

TEST(Soak, OneSeedIsOneMatchInEveryProcess) {
  // Names get other numbers in the other process, and memory lies elsewhere.
  FILE* other = popen("/proc/$PPID/exe --gtest_also_run_disabled_tests --gtest_filter=*PrintsDigest", "r");
  ASSERT_NE(other, nullptr);
  std::string answer;
  for (char line[512]; fgets(line, sizeof line, other);)
    if (std::string_view(line).substr(0, 7) == "digest ") answer = line;
  pclose(other);
  EXPECT_EQ(answer, "digest " + std::to_string(digest_of_matches(0, 40)) + "\n");
}

TEST(Soak, DISABLED_PrintsDigest) {
  for (int i = 0; i < 500; ++i) name_id("somebody else " + std::to_string(i));
  std::printf("\ndigest %llu\n", static_cast<unsigned long long>(digest_of_matches(0, 40)));
}

}  // namespace qm
