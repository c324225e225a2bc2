#include <gtest/gtest.h>

#include <set>

#include "base/files.h"
#include "core/player/conquest_path.h"
#include "core/player/daily_challenge.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "core/player/expedition.h"
#include "core/player/progression_data.h"
#include "support/fixture.h"

namespace qm {
namespace {

using Names = std::vector<std::string>;
class Runs : public Fixture {};

TEST_F(Runs, TheGamesOwnProgressionDataIsSound) {
  EXPECT_EQ(DailyChallenge::problems(), Names{});
  EXPECT_EQ(ConquestPath::validate(), Names{});
  for (const ConquestNode& node : ConquestPath::nodes()) EXPECT_NE(ConquestPath::text_key(node, "name"), "");
  for (CardRef card : CardDB::load_cards())
    EXPECT_TRUE(ProgressionData::has_item(ProgressionData::item_of(card))) << card->name;
  EXPECT_EQ(ProgressionData::tutorial_deck_names().size(), 25u);
}

// Expedition

TEST_F(Runs, AnExpeditionIsAChainOfFightsAndRewards) {
  const std::string starter = Expedition::starters(10)[0];
  ExpeditionRun run = Expedition::new_run(10, starter);
  EXPECT_EQ(run, Expedition::new_run(10, starter));
  EXPECT_EQ(run.rivals.size(), 8u);
  EXPECT_FALSE(contains(run.rivals, starter));
  EXPECT_EQ(Expedition::match_seed(run), 323);
  Expedition::record(run, false);
  EXPECT_EQ(Expedition::match_seed(run), 424);
  EXPECT_EQ(Expedition::losses_left(run), 2);

  for (int fight = 0; fight < 7; ++fight) {
    EXPECT_EQ(Expedition::level(run), Expedition::LEVELS[fight]);
    const std::string rival = Expedition::rival(run);
    EXPECT_EQ(rival, run.rivals[fight]);
    Expedition::record(run, true);
    ASSERT_EQ(run.phase, RunPhase::reward);
    ASSERT_EQ(run.options.size(), 3u);
    for (const std::string& name : run.options) {
      EXPECT_LT(std::count(run.deck.begin(), run.deck.end(), name), 2);
      EXPECT_FALSE(CardDB::card_named(name)->is_module());
    }
    const ExpeditionRun before = run;
    Expedition::record(run, true);
    EXPECT_FALSE(Expedition::pick_reward(run, "Not offered"));
    EXPECT_EQ(run, before);
    Expedition::save(run);
    EXPECT_EQ(Expedition::load_run(), run);
    EXPECT_TRUE(Expedition::pick_reward(run, run.options[1]));
    EXPECT_EQ(Expedition::prepare(run).deck.size(), run.deck.size());
  }
  Expedition::record(run, true);
  EXPECT_TRUE(Expedition::is_over(run));
  EXPECT_EQ(run.result, RunResult::won);
  EXPECT_TRUE(run.options.empty());
}

TEST_F(Runs, ThreeLossesEndAnExpeditionAndABrokenFileIsNoRun) {
  ExpeditionRun run = Expedition::new_run(1, Expedition::deck_ids()[0]);
  for (int i = 0; i < 3; ++i) Expedition::record(run, false);
  EXPECT_EQ(run.result, RunResult::lost);
  for (const char* text : {"{\"deck\": [", "{\"deck\": []}", "[]"}) {
    write_file(Expedition::path(), text);
    EXPECT_TRUE(Expedition::load_run().empty()) << text;
  }
  EXPECT_TRUE(file_exists(Expedition::path() + ".broken"));
  write_file(Expedition::path(), R"({"deck": ["Flare"], "rivals": [], "fight": -4, "losses": -2147483648,
                                     "phase": "reward", "seed": 9223372036854775807})");
  run = Expedition::load_run();
  EXPECT_EQ(Expedition::losses_left(run), 3);
  EXPECT_EQ(run.phase, RunPhase::fight);  // without a card to choose the run would stand still
  EXPECT_EQ(Expedition::level(run), "novice");
  EXPECT_EQ(Expedition::rival(run), "");
  Expedition::match_seed(run);
  Expedition::clear();
  EXPECT_FALSE(file_exists(Expedition::path()));
}

TEST_F(Runs, AnExpeditionGoesOnAfterAnUpdateTookCardsAndDecksAway) {
  ExpeditionRun run = Expedition::new_run(5, Expedition::deck_ids()[0]);
  Expedition::record(run, true);
  const std::string known = run.options[0];
  run.options = {"Gone card", known};
  run.rivals[1] = "gone_deck";
  Expedition::save(run);
  run = Expedition::load_run();
  EXPECT_EQ(run.options, std::vector{known});
  EXPECT_FALSE(Expedition::prepare(run).rival_deck.empty());
  EXPECT_NE(run.rivals[1], run.starter);
  EXPECT_EQ(std::set<std::string>(run.rivals.begin(), run.rivals.end()).size(), run.rivals.size());

  run.options = {"Gone card"};
  Expedition::save(run);
  EXPECT_EQ(Expedition::load_run().phase, RunPhase::fight);
}

// Daily challenge

TEST_F(Runs, ADayGivesEveryPlayerTheSameChallenge) {
  Json data = {{"opponents", {"0", "1", "2", "3", "4", "5", "6"}},
               {"own_decks", {"a", "b", "c", "0"}},
               {"boards", {"classic", "duo"}},
               {"twists", {{{"id", "plain"}}}}};
  Json with_board = data;
  with_board["twists"] = {{{"id", "plain"}, {"board", "line5"}}};
  std::string opponents;
  std::set<std::string> own_decks;
  for (int day = 0; day < 30; ++day) {
    const DayChallenge challenge = DailyChallenge::for_day(day, data);
    if (day < 7) opponents += challenge.opponent;
    own_decks.insert(challenge.own_deck);
    EXPECT_NE(challenge.own_deck, challenge.opponent);
    EXPECT_GE(challenge.seed, 0);
    EXPECT_LE(challenge.seed, 1073741823);
    // A twist that names the board leaves the other draws as they are.
    DayChallenge same = DailyChallenge::for_day(day, with_board);
    EXPECT_EQ(same.board, "line5");
    same.board = challenge.board;
    EXPECT_EQ(same, challenge);
  }
  EXPECT_EQ(opponents, "0531642");
  EXPECT_GE(own_decks.size(), 3u);
  EXPECT_EQ(DailyChallenge::for_day(3, {}).own_deck, "");  // no data: an empty challenge, no crash
  const PreparedMatch match = DailyChallenge::prepare(DailyChallenge::for_day(20000));
  EXPECT_EQ(match.deck.size(), 25u);
  EXPECT_EQ(match.rival_deck.size(), 25u);
}

TEST_F(Runs, DaysTurnAtMidnight) {
  EXPECT_EQ(DailyChallenge::day_of(86399.9), 0);
  EXPECT_EQ(DailyChallenge::day_of(-1), -1);
  EXPECT_EQ(DailyChallenge::seconds_left(86400), 86400);
  EXPECT_EQ(DailyChallenge::seconds_left(86401.5), 86399);
  EXPECT_EQ(DailyChallenge::day_label(0), "1970-01-01");
  const DailyProgress progress = DailyChallenge::read_progress({{"last_won_day", 10}, {"streak", 4}});
  EXPECT_EQ(DailyChallenge::streak(progress, 10), 4);
  EXPECT_EQ(DailyChallenge::streak(progress, 11), 4);
  EXPECT_EQ(DailyChallenge::streak(progress, 12), 0);
  EXPECT_EQ(DailyChallenge::read_progress({}), DailyProgress{});
}

TEST_F(Runs, MistakesInTheDailyDataAreTold) {
  EXPECT_EQ(DailyChallenge::problems({{"opponents", {"ember_rush"}}}),
            (Names{"own_decks is empty", "boards is empty", "twists is empty"}));
  EXPECT_EQ(DailyChallenge::problems({{"opponents", {"ember_rush", "x", "bedrock", "night_hunt", "curve_out"}},
                                      {"own_decks", {"bedrock"}},
                                      {"boards", {"moon"}},
                                      {"twists", {{{"id", "a"}, {"level", "god"}}, {{"id", "a"}, {"board", "moon"}}}}}),
            (Names{"opponents: unknown deck x", "unknown board moon", "twist a: unknown level",
                   "twist ids must be unique and not empty (a)", "twist a: unknown board",
                   "the opponent list size must not be a multiple of 5 (the day walks it in steps of 5)"}));
}

// Conquest path

TEST_F(Runs, ANodeOpensWhenTheOneBeforeItIsWon) {
  const auto nodes = ConquestPath::nodes();
  const auto id = [&](int index) { return nodes[index].challenge; };
  EXPECT_EQ(ConquestPath::state_of(id(0), {}), "current");
  EXPECT_EQ(ConquestPath::state_of(id(1), {}), "locked");
  const WonMap won = ConquestPath::won_from({{"campaign", {{id(0), 7}, {id(2), 0}, {"elsewhere", 3}}}});
  EXPECT_EQ(won, (WonMap{{id(0), 3}, {id(2), 1}}));
  for (int index : {1, 3}) EXPECT_EQ(ConquestPath::state_of(id(index), won), "current");
  EXPECT_EQ(ConquestPath::current(won), id(1));
  EXPECT_EQ(ConquestPath::total_stars(won), 4);
  EXPECT_EQ(ConquestPath::region_complete(nodes[2].region, won), nodes[2].boss);

  ConquestNode node;
  EXPECT_EQ(ConquestPath::stars_for(node, {true, 0, 10}), 3);
  EXPECT_EQ(ConquestPath::stars_for(node, {true, 0, 11}), 2);
  EXPECT_EQ(ConquestPath::stars_for(node, {true}), 1);
  EXPECT_EQ(ConquestPath::stars_for(node, {false, 0, 1}), 0);
}

TEST_F(Runs, CampaignOpponentsRiseAlongThePath) {
  const auto path = ProgressionData::challenges();
  ASSERT_EQ(path.size(), 14u);
  std::string levels;
  for (const std::string& challenge : path) levels += ProgressionData::opponent("pve", challenge)->level[0];
  EXPECT_EQ(levels, "nnnaaavvveeemm");
  EXPECT_FALSE(ProgressionData::opponent("pve", "elsewhere"));
  const auto tutorial = ProgressionData::opponent("tutorial", "elsewhere");
  EXPECT_EQ(tutorial->names, computer_deck(path[0]).names);
  EXPECT_EQ(tutorial->level, "novice");
}

TEST_F(Runs, ItemsAreNamedByKindAndLocalId) {
  EXPECT_EQ(ProgressionData::local_id("card:a:b"), "a:b");
  EXPECT_EQ(ProgressionData::local_id("plain"), "plain");
  EXPECT_EQ(ProgressionData::kind_of("card:Flare"), "spell");
  EXPECT_EQ(ProgressionData::kind_of("card:Nobody"), "card");
  EXPECT_EQ(ProgressionData::deck_items({"A", "A"}, {{"A", "M"}}, {"c", {"r", "r"}}),
            (std::map<std::string, int>{{"card:A", 2}, {"module:M", 1}, {"character:c", 1}, {"reprisal:r", 1}}));
  const std::string first = ProgressionData::challenges()[0];
  EXPECT_EQ(ProgressionData::reward_source(ProgressionData::fixed_items(first)[0]).challenge, first);
  EXPECT_FALSE(ProgressionData::reward_only("card:Flare"));
}

TEST_F(Runs, OnlyACollectionLimitsWhatADeckMayUse) {
  EXPECT_EQ(Economy::usable("card:High Marshal", 2), 2);
  int told = 0;
  Listening listener = Economy::listen([&] { ++told; });
  Economy::set_collection({{"gold", 30}, {"items", {{"card:High Marshal", {{"copies", 1}, {"preset", nullptr}}}}}});
  listener = {};
  Economy::set_collection(Economy::collection());
  EXPECT_EQ(told, 1) << "only while it listened";
  EXPECT_EQ(Economy::usable("card:High Marshal", 2), 1);
  EXPECT_EQ(Economy::usable("card:Shield Recruit", 2), 2);  // free
  EXPECT_FALSE(Economy::owns("card:Pike Sergeant"));
  EXPECT_EQ(Economy::worn_preset("card:High Marshal"), "");
  EXPECT_EQ(Economy::level(), 1);
  EXPECT_TRUE(Economy::name_confirmed());
  EXPECT_EQ(Economy::daily_progress(), DailyProgress{});
}

}  // namespace
}  // namespace qm
