#include "core/sim/sim_game.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "../battle/match_maker.h"
#include "base/files.h"
#include "core/ai/ai_expert.h"
#include "core/ai/ai_master.h"
#include "core/player/deck_store.h"
#include "core/sim/sim_essence.h"

namespace qm {

namespace {

SimMatch match_between(const char* a, const char* b, int64_t seed = 1) {
  SimMatch match;
  match.seed = seed;
  match.decks = {SimGame::resolve_deck(a, "apprentice", seed, 0), SimGame::resolve_deck(b, "apprentice", seed, 1)};
  match.levels = {"apprentice", "novice"};
  return match;
}

// ----- Matches

TEST(SimGame, OneSeedGivesOneMatch) {
  SimMatch match = match_between("ember_rush", "essence:tri");
  match.events = match.evolve = match.objectives = match.trace = true;
  Json one = SimGame::play(match), two = SimGame::play(match);
  EXPECT_EQ(one["trace"].size(), one["turns"].get<size_t>() + (one["end_reason"] == "base_destroyed" ? 1 : 0));
  one.erase("ms");
  two.erase("ms");
  EXPECT_EQ(one, two);
  match.seed = 2;
  EXPECT_NE(SimGame::play(match)["event_digest"], one["event_digest"]);

  // Whether the match is told changes nothing about it.
  SimMatch silent = match_between("ember_rush", "stone_wall", 5), told = silent;
  told.events = true;
  Json a = SimGame::play(silent), b = SimGame::play(told);
  for (const char* member : {"winner", "turns", "life_end", "cards"}) EXPECT_EQ(a[member], b[member]) << member;
}

TEST(SimGame, EventRowsHoldBothFieldsOnTheSmallestBoards) {
  const auto snapshot = std::make_shared<Snapshot>();
  for (Field& field : snapshot->units) field.resize(2);
  Event event(EventKind::clash, "");
  event.snap = snapshot;
  EXPECT_EQ(SimGame::event_rows({event})[0]["snap"].dump(), R"([["-","-"],["-","-"]])");
}

TEST(SimGame, ListsAreBySideWhereverASits) {
  SimMatch match = match_between("ember_rush", "stone_wall");
  for (int seat : {0, 1}) {
    match.seat_a = seat;
    const Json record = SimGame::play(match);
    EXPECT_EQ(record["first_seat_side"], seat == 0 ? "a" : "b");
    EXPECT_EQ(record["decks"][0]["id"], "ember_rush");
    const int loser = record["winner"] == "a" ? 1 : 0;
    EXPECT_EQ(record["life_end"][loser], 0);
    for (int side : {0, 1}) {
      int copies = 0;
      for (const auto& row : record["cards"][side].items()) {
        const auto& [all, drawn, played, turns, deck, hand, grave] = [&] {
          const Json& r = row.value();
          return std::tuple(r[0].get<int>(), r[1].get<int>(), r[2].get<size_t>(), r[3].size(), r[4].get<int>(), r[5],
                            r[6]);
        }();
        copies += all;
        EXPECT_EQ(drawn, all - deck);
        EXPECT_EQ(played, turns);
      }
      EXPECT_EQ(copies, DeckStore::DECK_SIZE);
    }
  }
}

TEST(SimGame, TheTurnLimitEndsAMatchDrawn) {
  SimMatch match = match_between("ember_rush", "stone_wall");
  match.turn_limit = 3;
  const Json record = SimGame::play(match);
  EXPECT_EQ(record["winner"], "draw");
  EXPECT_EQ(record["end_reason"], "turn_limit");
  EXPECT_EQ(record["turns"], 3);
}

TEST(SimGame, FastModeHalvesTheSamplesAndGivesThemBack) {
  const auto samples = [] {
    return std::array{AIExpert::samples, AIExpert::deep_samples, AIMaster::screen_samples, AIMaster::max_rounds};
  };
  const std::array full = samples();
  std::array half = full;
  for (int& count : half) count /= 2;
  SimGame::fast(true);
  EXPECT_EQ(samples(), half);
  SimGame::fast(true);
  EXPECT_EQ(samples(), half);
  SimGame::fast(false);
  EXPECT_EQ(samples(), full);
}

// ----- Decks

TEST(SimGame, DeckSpecifications) {
  const std::string folder = (std::filesystem::temp_directory_path() / "quillmark_sim_test").string();
  write_file(folder + "/short.json", R"({"cards": {"Flare": 2}, "character": "tempest"})");
  write_file(folder + "/odd.json", R"(["Flare", "No Such Card"])");
  const auto deck = [](const std::string& spec, int side = 0) {
    return SimGame::resolve_deck(spec, "veteran", 4, side);
  };

  for (const char* spec :
       {"ember_rush", "catalog", "random", "random:12", "essence:mono", "essence:tri", "essence:none"}) {
    const SimDeck made = deck(spec);
    EXPECT_EQ(made.error, "") << spec;
    EXPECT_EQ(made.names.size(), 25u) << spec;
    EXPECT_TRUE(std::is_sorted(made.names.begin(), made.names.end()));
  }
  EXPECT_EQ(deck("random:12", 0).names, deck("random:12", 1).names);
  EXPECT_NE(deck("random", 0).names, deck("random", 1).names);
  EXPECT_NE(deck("essence:bi").id, "essence:bi");
  EXPECT_EQ(deck("essence:bi").id, deck("essence:bi").id);

  EXPECT_EQ(deck("essence:pink").error, "unknown essence deck 'essence:pink'");
  EXPECT_EQ(deck("nothing").error, "unknown deck 'nothing'");
  const std::string small = folder + "/short.json", odd = folder + "/odd.json";
  EXPECT_EQ(deck(small).error, "deck '" + small + "' is not a valid 25-card deck (small)");
  EXPECT_EQ(deck(small).id, "short");
  EXPECT_EQ(deck(small).loadout.character, "tempest");
  EXPECT_EQ(deck(odd).error, "deck '" + odd + "' names an unknown card 'No Such Card'");
  delete_folder(folder);
}

// ----- The essence meter

Event essence(int turn, const char* reason, const char* color, int amount) {
  Event event = Event(EventKind::essence, "", 0).with("reason", reason).with("color", color).with("amount", amount);
  event.turn = turn;
  return event;
}

TEST(EssenceMeter, APointKeepsTheTurnInWhichItWasGained) {
  Duel match;
  EssenceMeter meter;
  Event held = Event(EventKind::essence_held, "", 0).with("amount", 1);
  held.turn = 4;
  meter.passed({essence(3, "gain", "green", 2), essence(5, "convert_out", "green", 1),
                essence(5, "convert_in", "red", 1), held, essence(6, "assign", "blue", 1),
                essence(8, "spend", "red", 1), essence(8, "spend", "blue", 1), essence(8, "spend", "yellow", 1)});
  const Json record = meter.side_record(match, 0, "test", {}, {});
  EXPECT_EQ(record["gained"], Json::parse(R"({"green": 2, "red": 0, "yellow": 0, "blue": 1})"));
  EXPECT_EQ(record["moved"], Json::parse(R"({"green": -1, "red": 1, "yellow": 0, "blue": 0})"));
  EXPECT_EQ(record["spent"]["yellow"], 1);  // never seen to be gained: counted, but not in the averages
  EXPECT_EQ(record["retention_turns"], (8 - 3) + (8 - 6));
  EXPECT_EQ(record["retention_points"], 2);
}

TEST(EssenceMeter, FollowsGeneratorsForTwoTurns) {
  const auto generator = [](const char* name, int health) {
    return unit_card(name, 0, health, {ability("on_turn_end", "gain_essence", 1, {{"essence", "green"}})});
  };
  Duel match;
  EssenceMeter meter;
  match.put(1, 0, unit_card("Hunter", 3, 9));
  match.put(1, 1, unit_card("Hunter", 3, 9));
  ASSERT_FALSE(match.order(0, generator("Weak", 2), 0));
  ASSERT_FALSE(match.order(0, generator("Tough", 5), 1));
  meter.programmed(match);
  for (int turn = 0; turn < 2; ++turn) {
    match.resolve_turn();
    meter.resolved(match, match.flush_events());
    match.next_turn();
  }
  const Json record = meter.side_record(match, 0, "test", {}, {});
  EXPECT_EQ(record["orders"], 2);
  EXPECT_EQ(record["generators"], 2);
  EXPECT_EQ(record["generators_lost_turn1"], 1);
  EXPECT_EQ(record["generators_turn2"], 2);
  EXPECT_EQ(record["generators_lost_turn2"], 2);
}

}  // namespace

}  // namespace qm
