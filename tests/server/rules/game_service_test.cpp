// The service's rules, asked as the game asks them: a player with a purse, requests, matches, and a clock that moves.
#include <set>

#include "base/random.h"
#include "base/text.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "platform/steam_platform.h"
#include "server/rules/game_service_memory.h"
#include "support/fixture.h"

namespace qm {
namespace {

constexpr const char* ME = "wren";
constexpr int DAY = DailyChallenge::SECONDS_PER_DAY;

class GameServiceTest : public Fixture {
 protected:
  GamePlayer& me() { return memory.player(ME); }

  // The answer's body, or the code of the refusal. Every request gets an operation of its own unless it names one.
  Json ask(const std::string& request, Json body = Json::object()) {
    const size_t space = request.find(' ');
    if (request[0] == 'P' && !body.contains("opId")) body["opId"] = "operation " + std::to_string(++operations);
    const GameAnswer answer = memory.answer(ME, {request.substr(0, space), request.substr(space + 1), body});
    return answer.ok() ? answer.body : answer.body["code"];
  }

  void play(MatchReport match) {
    match.id = "match " + std::to_string(++operations);
    if (match.mode.empty()) match.mode = "quick";
    if (match.turns == 0) match.turns = 8;
    match.seats[0].account = ME;
    memory.report(match);
  }
  void win(const std::string& mode = "quick") {
    MatchReport match;
    match.mode = mode;
    match.winner = 0;
    play(match);
  }

  void pass_days(int days) { set_unix_time(unix_time() + double(days) * DAY); }
  Json mission(std::string_view distribution, std::string_view state) {
    const Json missions = ask("GET /game/missions")["missions"];
    for (const Json& mission : missions)
      if (mission["distribution"] == distribution && mission["state"] == state) return mission;
    return {};
  }
  // Every mission with that distribution is as good as done.
  void complete(std::string_view distribution) {
    const Json missions = ask("GET /game/missions")["missions"];
    for (size_t i = 0; i < missions.size(); ++i)
      if (missions[i]["distribution"] == distribution) {
        me().missions[i].progress = {1000};
        me().missions[i].state = Mission::completed;
      }
  }

  Rng chance{7};
  int operations = 0;
  GameServiceMemory memory{
      GameService(unix_time, [this] { return uint64_t{chance.next()} << 32 | uint64_t{chance.next()}; })};
};

std::string card_of(std::string_view rarity) {
  for (const std::string& id : ProgressionData::published_items())
    if (ProgressionData::rarity_of(id) == rarity && !ProgressionData::is_free(id) && !ProgressionData::reward_only(id))
      return id;
  return "";
}

// The collection

TEST_F(GameServiceTest, CopiesAreCraftedConvertedAndInvested) {
  const std::string card = card_of("rare");
  me().dust = 100 + 99;
  EXPECT_EQ(ask("POST /game/collection/craft", {{"item", card}}), Json::object());
  EXPECT_EQ(ask("POST /game/collection/craft", {{"item", card}}), "NOT_ENOUGH_DUST");
  EXPECT_EQ(me().dust, 99);
  EXPECT_EQ(ask("POST /game/collection/invest", {{"item", card}}), Json::object());
  EXPECT_EQ(ask("POST /game/collection/invest", {{"item", card}}), "NOT_ENOUGH_COPIES");
  EXPECT_EQ(ask("POST /game/collection/convert", {{"item", card}, {"count", 1}}), "NOT_ENOUGH_COPIES");
  EXPECT_EQ(ask("POST /game/collection/convert", {{"item", card}, {"count", -5}}), "INVALID_REQUEST");

  me().items[card].copies = 6;
  EXPECT_EQ(ask("POST /game/collection/convert", {{"item", card}, {"count", 1}}), (Json{{"dust", 25}}));
  me().items["card:Shield Recruit"].copies = 9;  // free: its copies are worth nothing
  const int extra = 5 - ProgressionData::deck_limit(card);
  EXPECT_EQ(ask("POST /game/collection/convert"), (Json{{"dust", 25 * extra}}));
  EXPECT_EQ(me().dust, 99 + 25 + 25 * extra);
  EXPECT_EQ(me().item(card), (OwnedItem{5 - extra, 1, {}, "", 0, 0}));

  me().items["character:tempest"].copies = 1;  // won, and nowhere else to be had
  EXPECT_EQ(ask("POST /game/collection/invest", {{"item", "character:tempest"}}), "NOT_ENOUGH_COPIES");

  me().items[card] = {.copies = 3, .invested = 2};
  EXPECT_EQ(ask("POST /game/collection/invest", {{"item", card}}), "ENOUGH_INVESTED");
  EXPECT_EQ(me().item(card).copies, 3);

  me().dust = 10'000;
  for (const char* item : {"card:Shield Recruit", "character:tempest", "card:Nobody"})
    EXPECT_EQ(ask("POST /game/collection/craft", {{"item", item}}), "INVALID_REQUEST") << item;
}

TEST_F(GameServiceTest, FinishesAreBoughtOnceAndWorn) {
  const std::string card = card_of("common");
  const Json foil = {{"item", card}, {"preset", "foil"}}, none = {{"item", card}, {"preset", nullptr}};
  me().dust = 149;
  EXPECT_EQ(ask("POST /game/collection/preset/unlock", foil), "ITEM_NOT_OWNED");
  me().items[card].copies = 1;
  EXPECT_EQ(ask("POST /game/collection/preset/unlock", {{"item", card}, {"preset", "cosmos"}}), "PRESET_LOCKED");
  EXPECT_EQ(ask("POST /game/collection/preset/unlock", foil), "NOT_ENOUGH_DUST");
  EXPECT_EQ(ask("PUT /game/collection/preset", foil), "PRESET_LOCKED");
  me().dust = 151;
  for (int time = 0; time < 2; ++time) EXPECT_EQ(ask("POST /game/collection/preset/unlock", foil), Json::object());
  EXPECT_EQ(me().dust, 1);
  EXPECT_EQ(ask("PUT /game/collection/preset", foil), Json::object());
  EXPECT_EQ(memory.service.loadout(me())["presets"], (Json{{card, "foil"}}));
  EXPECT_EQ(ask("PUT /game/collection/preset", none), Json::object());
  EXPECT_EQ(me().item(card).worn, "");
}

TEST_F(GameServiceTest, ARepeatedRequestGetsTheFirstAnswerAndPaysOnce) {
  const Json pack = {{"pack", "standard"}, {"fromStock", false}, {"opId", "a"}};
  const Json cards = ask("POST /game/packs/open", pack);
  const GamePlayer after = me();
  EXPECT_EQ(after.gold, 100);
  EXPECT_EQ(ask("POST /game/packs/open", pack), cards);
  EXPECT_EQ(me(), after);
  EXPECT_NE(memory.answer("somebody else", {"POST", "/game/packs/open", pack}).body, cards);
  const Json refused = {{"pack", "collection"}, {"fromStock", false}, {"opId", "b"}};  // nothing is kept of it
  EXPECT_EQ(ask("POST /game/packs/open", refused), "NOT_ENOUGH_GOLD");
  me().gold = 1000;
  EXPECT_TRUE(ask("POST /game/packs/open", refused).is_object());
  EXPECT_EQ(memory.answer(ME, {"POST", "/game/packs/open", {{"pack", "standard"}}}).status, 400);
}

TEST_F(GameServiceTest, GuestsAreRefusedEverywhere) {
  for (const char* path : {"/game/collection", "/game/missions", "/game/ranked", "/game/ranked/leaderboard"})
    EXPECT_EQ(memory.answer(ME, {"GET", path, nullptr, true}).body["code"], "GUEST_NO_PROGRESS") << path;
}

// What the game reads is what the service wrote, and the store loses nothing.
TEST_F(GameServiceTest, RecordsSurviveTheStoreAndAreReadByTheGame) {
  me().gold = 5'000;
  for (int i = 0; i < 12; ++i) ask("POST /game/packs/open", {{"pack", "collection"}});
  complete("DAILY");
  for (int i = 0; i < 4; ++i) win("ranked");
  pass_days(61);
  ask("GET /game/ranked");
  me().items.begin()->second.worn = "foil";
  EXPECT_FALSE(me().auto_claimed.empty());
  EXPECT_FALSE(me().ranked.rewards.empty());
  EXPECT_EQ(GamePlayer::read(parse_json(write_json(me().record()))), me());

  Economy::set_collection(ask("GET /game/collection"));
  EXPECT_EQ(Economy::gold(), me().gold);
  EXPECT_EQ(Economy::packs("standard"), me().packs["standard"]);
  EXPECT_TRUE(Economy::name_confirmed());
  for (const auto& [id, item] : me().items) {
    EXPECT_EQ(Economy::copies(id), item.copies);
    EXPECT_EQ(Economy::presets(id).size(), item.finishes.size());
    EXPECT_EQ(Economy::worn_preset(id), item.worn);
  }
}

TEST_F(GameServiceTest, TheGamesOwnRequestsAreAnswered) {
  memory.sign_in(ME);
  TaskScope scope;
  std::vector<std::string> codes;
  scope.start([&codes]() -> Task<> {
    const EconomyOutcome opened = co_await Economy::open_pack("standard", false);
    codes.push_back(opened.ok ? std::to_string(get_list(opened.data, "cards").size()) : opened.code);
    const EconomyOutcome refused = co_await Economy::open_pack("standard", true);
    codes.push_back(refused.code);
    const EconomyOutcome missions = co_await Economy::refresh_missions();
    codes.push_back(missions.code);
    const EconomyOutcome swapped =
        co_await Economy::swap_mission(get_text(get_list(Economy::missions, "missions").at(0), "id"));
    codes.push_back(swapped.code);
    const EconomyOutcome leaders = co_await Economy::refresh_leaderboard();
    codes.push_back(leaders.code);
  });
  advance(1);
  EXPECT_EQ(codes, (std::vector<std::string>{"5", "NO_PACK", "", "", ""}));
  EXPECT_EQ(Economy::gold(), 100);
  EXPECT_EQ(Economy::collection(), me().collection());
}

// Packs

TEST_F(GameServiceTest, PacksArePaidFromThePurseOrTheStock) {
  EXPECT_EQ(ask("POST /game/packs/open", {{"pack", "collection"}}), "NOT_ENOUGH_GOLD");
  EXPECT_EQ(ask("POST /game/packs/open", {{"pack", "standard"}, {"fromStock", true}}), "NO_PACK");
  EXPECT_EQ(ask("POST /game/packs/open", {{"pack", "golden"}}), "INVALID_REQUEST");
  for (int i = 0; i < 2; ++i) EXPECT_EQ(ask("POST /game/packs/open", {{"pack", "standard"}})["cards"].size(), 5u);
  EXPECT_EQ(me().gold, 0);
  me().packs["standard"] = 1;
  EXPECT_EQ(ask("POST /game/packs/open", {{"pack", "standard"}, {"fromStock", true}})["cards"].size(), 5u);
  EXPECT_EQ(me().packs["standard"], 0);
  int copies = 0;
  for (const auto& [id, item] : me().items) copies += item.copies;
  EXPECT_EQ(copies, 15);
}

TEST_F(GameServiceTest, AHundredThousandPacksKeepTheOddsAndHoldOnlyWhatIsPublished) {
  const std::vector<std::string> published = ProgressionData::published_items();
  const std::set<std::string> allowed(published.begin(), published.end());
  for (const char* kind : {"standard", "collection"}) {
    const Json& pack = ProgressionData::config("packs")[kind];
    const int packs = kind == std::string("standard") ? 100'000 : 20'000;
    std::map<std::string, double> share;
    int finishes = 0;
    GamePlayer player = memory.service.new_member();
    player.packs[kind] = packs;
    for (int i = 0; i < packs; ++i) {
      const GameAnswer answer = memory.service.answer(
          player, {"POST", "/game/packs/open", {{"pack", kind}, {"fromStock", true}, {"opId", "a"}}});
      for (const Json& card : answer.body["cards"]) {
        const std::string item = card["item"];
        ASSERT_TRUE(allowed.count(item) && !ProgressionData::is_free(item)) << item;
        share[card["rarity"]] += 100.0 / (packs * 5);
        finishes += !card["preset"].is_null();
      }
    }
    for (const auto& odds : pack["odds"].items()) EXPECT_NEAR(share[odds.key()], odds.value().get<double>(), 0.5);
    EXPECT_NEAR(finishes / (packs * 5.0), pack["preset_chance"].get<double>(), 0.005);
  }
}

TEST_F(GameServiceTest, TheCollectionPackPrefersWhatIsMissingAndARepeatedFinishIsDust) {
  GamePlayer& player = me();
  for (const std::string& id : ProgressionData::published_items()) player.items[id].copies = 1;
  const std::string missing = card_of("common");
  player.items.erase(missing);
  for (auto& [id, item] : player.items)
    for (const Json& finish : ProgressionData::config("presets")["pack"]) item.finishes.push_back({finish, "pack"});
  player.packs["collection"] = 100;
  std::vector<std::string> fresh;
  int repeated = 0;
  std::string first_common;
  for (int i = 0; i < 100; ++i) {
    const Json cards = ask("POST /game/packs/open", {{"pack", "collection"}, {"fromStock", true}})["cards"];
    for (const Json& card : cards) {
      if (card["isNew"] == true) fresh.push_back(card["item"]);
      if (card["rarity"] == "common" && first_common.empty()) first_common = card["item"];
      repeated += get_text(card, "preset").rfind("repeat:", 0) == 0;
    }
  }
  EXPECT_EQ(first_common, missing);
  EXPECT_EQ(fresh, std::vector<std::string>{missing});
  EXPECT_GT(repeated, 0);
  EXPECT_EQ(player.dust, repeated * 50);
}

// Matches

TEST_F(GameServiceTest, ARankedMatchGivenUpAtItsStartCostsPointsAndWinsNone) {
  const int before = me().ranked.rating = 200;
  memory.player("sable").ranked.rating = before;
  for (const auto& [turns, gained] : {std::pair{2, 0}, {3, 25}}) {
    MatchReport match = MatchReport::read(parse_json(R"({"mode": "ranked", "winner": 0, "gaveUp": 1,
        "seats": [{"account": "wren"}, {"account": "sable"}]})"));
    match.id = std::to_string(match.turns = turns);
    const int rival = memory.player("sable").ranked.rating;
    memory.report(match);
    EXPECT_EQ(me().ranked.rating, before + gained);
    EXPECT_LT(memory.player("sable").ranked.rating, rival);
  }
}

TEST_F(GameServiceTest, AMatchPaysOnceAndOneGivenUpAtItsStartPaysNobody) {
  MatchReport match = MatchReport::read(parse_json(R"({"matchId": "m", "mode": "quick", "winner": 0, "turns": 2,
      "gaveUp": 1, "seats": [{"account": "wren"}, {"account": "sable"}]})"));
  const int gold = me().gold;
  memory.player("sable");
  memory.report(match);
  EXPECT_EQ(me().gold, gold);
  EXPECT_EQ(me().xp, 0);
  match.id = "m2";
  match.turns = 9;
  match.seconds = 59;  // two programs against each other
  memory.report(match);
  EXPECT_EQ(me().gold, gold);
  match.id = "n";
  match.turns = 3;
  match.seconds = 60;
  for (int time = 0; time < 2; ++time) memory.report(match);
  EXPECT_EQ(me().gold, gold + 20);
  EXPECT_EQ(me().xp, 60);
  EXPECT_EQ(memory.player("sable").gold, gold + 5);
}

TEST_F(GameServiceTest, LevelsAndMasteryPayWhatTheyPass) {
  me().xp = 950;  // one win before level 6
  me().level = 4;
  const std::string card = card_of("common");
  me().items[card] = {1, 0, {}, "", 1395, 3};
  MatchReport match;
  match.winner = 0;
  match.seats[0].items = {{card, {{"played", 9}}}, {card_of("rare"), {{"played", 1}}}};
  play(match);
  EXPECT_EQ(me().level, 6);
  EXPECT_EQ(me().unlocks, (std::vector<std::string>{"avatar:thorn"}));
  const int counted = ProgressionData::deck_limit(card);  // more than a deck can hold does not count
  EXPECT_EQ(me().item(card), (OwnedItem{1, 0, {{"mastery_foil", "mastery"}}, "", 1395 + 10 * counted + 10, 4}));
  EXPECT_FALSE(me().item(card_of("rare")).owned());  // borrowed: no mastery

  me().items[card].mastery_xp = 2500;
  me().items[card].copies = 2;
  ask("POST /game/collection/invest", {{"item", card}});
  EXPECT_EQ(me().item(card).mastery_level, 4);
  ask("POST /game/collection/invest", {{"item", card}});
  EXPECT_EQ(me().item(card).mastery_level, 5);
  EXPECT_TRUE(me().item(card).has_finish("mastery_gold"));
  me().items["card:Mend"] = {0, 0, {}, "", 2499, 4};  // free: there are no copies to invest
  match.seats[0].items = {{"card:Mend", {{"played", 1}}}};
  play(match);
  EXPECT_EQ(me().item("card:Mend").mastery_level, 5);
}

TEST_F(GameServiceTest, ACampaignNodeKeepsItsBestStarsAndPaysItsFirstWin) {
  const ConquestNode node = ConquestPath::nodes()[0];
  MatchReport match;
  match.mode = "pve";
  match.challenge = node.challenge;
  match.winner = 0;
  match.turns = node.fast_turns + 1;
  match.seats[0].lives_lost = 1;
  play(match);
  EXPECT_EQ(me().campaign, (WonMap{{node.challenge, 1}}));
  EXPECT_EQ(me().gold, 200 + 20 + 100);
  EXPECT_EQ(me().packs["standard"], 1);
  for (const std::string& item : ConquestPath::reward_items(node.challenge))
    EXPECT_EQ(me().item(item).copies, ProgressionData::is_free(item) ? 0 : 1) << item;
  for (const std::string& item : ConquestPath::fixed_items(node.challenge)) EXPECT_EQ(me().item(item).copies, 1);

  match.turns = 3;
  match.seats[0].lives_lost = 0;
  play(match);
  match.seats[0].lives_lost = 2;
  play(match);
  EXPECT_EQ(me().campaign, (WonMap{{node.challenge, 3}}));
  EXPECT_EQ(me().gold, 200 + 3 * 20 + 100);

  match.challenge = ConquestPath::nodes()[1].challenge;
  match.seconds = 40;  // of somebody who plays fast
  play(match);
  EXPECT_EQ(me().campaign.size(), 2u);
  EXPECT_EQ(me().gold, 200 + 3 * 20 + 2 * 100);
}

TEST_F(GameServiceTest, TheCollectionBeginsWithTheRarest) {
  for (const char* rarity : {"rare", "common", "legendary", "epic"}) me().items[card_of(rarity)].copies = 1;
  const Json items = ask("GET /game/collection")["items"];
  std::vector<std::string> rarities;
  for (const auto& item : items.items()) rarities.push_back(ProgressionData::rarity_of(item.key()));
  EXPECT_EQ(rarities, (std::vector<std::string>{"legendary", "epic", "rare", "common"}));
}

TEST_F(GameServiceTest, TheFirstWonTutorialGivesItsPack) {
  for (int time = 0; time < 2; ++time) win("tutorial");
  EXPECT_TRUE(ask("GET /game/collection")["tutorialDone"]);
  EXPECT_EQ(me().packs["standard"], 1);
}

// Missions and the season pass

TEST_F(GameServiceTest, MissionsCountMatchesAndAreClaimedOnce) {
  const Json list = ask("GET /game/missions");
  std::map<std::string, int> count;
  for (const Json& mission : list["missions"]) ++count[mission["distribution"]];
  EXPECT_EQ(count, (std::map<std::string, int>{{"DAILY", 3}, {"WEEKLY", 2}, {"MONTHLY", 1}, {"PERMANENT", 6}}));
  EXPECT_EQ(ask("GET /game/missions")["missions"], list["missions"]);

  const std::string first = "/game/missions/victories.1/claim", second = "/game/missions/victories.2/claim";
  EXPECT_EQ(ask("POST " + first), "MISSION_NOT_COMPLETED");
  win();
  EXPECT_EQ(mission("PERMANENT", "COMPLETED")["campaign"], "victories");
  const int gold = me().gold;
  EXPECT_EQ(ask("POST " + first)["granted"]["gold"], 50);
  EXPECT_EQ(me().gold, gold + 50);
  EXPECT_EQ(ask("POST " + first), "MISSION_ALREADY_CLAIMED");
  EXPECT_EQ(ask("POST " + second), "MISSION_NOT_COMPLETED");
  EXPECT_EQ(ask("POST /game/missions/daily_win.123/claim"), "MISSION_EXPIRED");
  EXPECT_EQ(ask("GET /game/missions")["pass"]["points"], 20);
}

TEST_F(GameServiceTest, DailyMissionsAskForOneFactionThatThePlayerHas) {
  const auto asked_within = [&](int days) {
    std::set<std::string> factions;
    for (; days > 0; --days, pass_days(1)) {
      const Json missions = ask("GET /game/missions")["missions"];
      int with_faction = 0;
      for (const Json& mission : missions) {
        if (mission["distribution"] != "DAILY") continue;
        const std::string faction = get_text(get_record(mission["objectives"][0], "filters"), "faction");
        with_faction += !faction.empty();
        factions.insert(faction);
      }
      EXPECT_LE(with_faction, 1);
    }
    return factions;
  };
  EXPECT_EQ(asked_within(60), (std::set<std::string>{"", "empire", "forge", "primordials", "wild"}));
  int cards = 0;
  for (const std::string& id : ProgressionData::published_items())
    if (cards < 3 && starts_with(id, "card:") && ProgressionData::faction_of(id) == "veil")
      ++me().items[id].copies, ++cards;
  EXPECT_TRUE(asked_within(60).contains("veil"));
}

TEST_F(GameServiceTest, CardStatsFillTheMissionsThatAskForThem) {
  me().missions = {{"daily_units"}, {"daily_spells"}, {"daily_damage"},
                   {"daily_hunt"},  {"daily_empire"}, {"weekly_duels"}};
  for (Mission& mission : me().missions) mission.expires = 1'000'000;
  MatchReport match;
  match.winner = 0;
  match.seats[0].base_damage = 7;
  match.seats[0].unit_damage = 5;
  match.seats[0].units_defeated = 3;
  match.seats[0].items = {{"card:Shield Recruit", {{"played", 2}}},
                          {"card:Mend", {{"played", 1}}},
                          {"card:Spoils of War", {{"played", 1}}},
                          {"module:Reinforced Plating", {{"played", 1}}}};
  play(match);
  std::map<std::string, int> progress;
  for (const Mission& mission : me().missions)
    progress[mission.campaign] = mission.progress.empty() ? 0 : mission.progress[0];
  EXPECT_EQ(progress["daily_units"], 2);
  EXPECT_EQ(progress["daily_spells"], 2);
  EXPECT_EQ(progress["daily_damage"], 12);
  EXPECT_EQ(progress["daily_hunt"], 3);
  EXPECT_EQ(progress["daily_empire"], 3);
  EXPECT_EQ(progress["weekly_duels"], 1);
}

TEST_F(GameServiceTest, OneDailyMissionADayIsSwapped) {
  const auto swap = [&](const Json& mission) {
    return ask("POST /game/missions/" + mission["id"].get<std::string>() + "/swap");
  };
  EXPECT_EQ(swap(mission("WEEKLY", "ASSIGNED")), "MISSION_NOT_SWAPPABLE");
  const Json before = ask("GET /game/missions")["missions"];
  EXPECT_EQ(swap(before[0]), Json::object());
  for (const Json& old : before) EXPECT_NE(mission("DAILY", "ASSIGNED")["campaign"], old["campaign"]);
  EXPECT_EQ(swap(mission("DAILY", "ASSIGNED")), "NO_SWAPS_LEFT");
  pass_days(1);
  EXPECT_EQ(ask("GET /game/missions")["swapsLeft"], 1);
  EXPECT_EQ(swap(mission("DAILY", "ASSIGNED")), Json::object());
}

TEST_F(GameServiceTest, EveryReachedPassStepPaysAtOnce) {
  complete("MONTHLY");
  me().pass_points = 195;  // the 100 points of a monthly mission reach step 2; another 100 the third
  const int gold = me().gold, dust = me().dust;
  ask("POST /game/missions/" + mission("MONTHLY", "COMPLETED")["id"].get<std::string>() + "/claim");
  EXPECT_EQ(ask("GET /game/missions")["pass"]["step"], 2);
  EXPECT_EQ(me().gold, gold);
  EXPECT_EQ(me().dust, dust + 30);
}

// Time

TEST_F(GameServiceTest, NothingIsPaidTwiceOrLostWhileASeasonAMonthAndThreeDaysPass) {
  // Three missed days: what was completed is claimed and listed once, and the day's missions are new.
  complete("DAILY");
  const Json old = ask("GET /game/missions");
  const int gold = me().gold, dust = me().dust;
  pass_days(3);
  Json now = ask("GET /game/missions");
  EXPECT_EQ(now["autoClaimed"].size(), 3u);
  int paid_gold = 0, paid_dust = 0;
  for (const Json& entry : now["autoClaimed"]) {
    paid_gold += entry["granted"]["gold"].get<int>();
    paid_dust += entry["granted"]["dust"].get<int>();
  }
  EXPECT_GT(paid_gold + paid_dust, 0);
  EXPECT_EQ(me().gold, gold + paid_gold);
  EXPECT_EQ(me().dust, dust + paid_dust);
  EXPECT_EQ(now["pass"]["points"], 30);
  EXPECT_EQ(ask("GET /game/missions")["autoClaimed"], Json::array());
  EXPECT_EQ(ask("POST /game/missions/" + old["missions"][0]["id"].get<std::string>() + "/claim"), "MISSION_EXPIRED");
  EXPECT_EQ(me().gold, gold + paid_gold);
  EXPECT_TRUE(mission("DAILY", "COMPLETED").is_null());

  // A month: its mission ends on the first day of the next one.
  complete("MONTHLY");
  const int packs = me().packs["collection"];
  set_unix_time(START);
  EXPECT_EQ(DailyChallenge::day_label(mission("MONTHLY", "COMPLETED")["expiresAt"].get<int64_t>() / 1000 / DAY),
            "2027-02-01");
  pass_days(16);  // the last day of January
  EXPECT_EQ(ask("GET /game/missions")["autoClaimed"], Json::array());
  pass_days(1);
  now = ask("GET /game/missions");
  const Json granted = {{"gold", 0}, {"dust", 0}, {"packs", {{"collection", 1}}}};
  ASSERT_EQ(now["autoClaimed"].size(), 1u);
  EXPECT_EQ(now["autoClaimed"][0]["granted"], granted);
  EXPECT_EQ(me().packs["collection"], packs + 1);

  // A season: the pass begins anew; what was completed in the old one still fills that one's pass.
  const int season = now["pass"]["season"];
  complete("DAILY");
  me().pass_points = 90;
  me().gold = 0;
  std::erase_if(me().missions, [](const Mission& mission) { return mission.state != Mission::completed; });
  pass_days(80);
  now = ask("GET /game/missions");
  EXPECT_EQ(now["pass"]["season"], season + 1);
  EXPECT_EQ(now["pass"]["points"], 0);
  EXPECT_GE(me().gold, 50);  // the first step of the old pass
  EXPECT_EQ(now["autoClaimed"].size(), 3u);
}

TEST_F(GameServiceTest, MissionsAreDailyAgainAfterTheClockWasAYearAhead) {
  const auto claim_those_given_in = [this](int days) {
    pass_days(days);
    complete("DAILY");
    pass_days(-days);
    for (int i = 0; i < 3; ++i)
      ask("POST /game/missions/" + mission("DAILY", "COMPLETED")["id"].get<std::string>() + "/claim");
  };
  claim_those_given_in(365);
  EXPECT_EQ(mission("DAILY", "ASSIGNED")["expiresAt"], (DailyChallenge::today() + 1) * DAY * 1000);
  EXPECT_TRUE(mission("DAILY", "CLAIMED").is_null());
  claim_those_given_in(1);
  EXPECT_TRUE(mission("DAILY", "ASSIGNED").is_null()) << "a clock that is set back past midnight gives no more";
}

TEST_F(GameServiceTest, TheDailyRecordTakesTodayAndYesterday) {
  const int64_t today = DailyChallenge::today();
  const auto report = [&](int64_t day, Json won) { return ask("POST /game/daily", {{"day", day}, {"won", won}}); };
  for (int64_t day : {today - 2, today + 1}) EXPECT_EQ(report(day, true), "INVALID_REQUEST");
  EXPECT_EQ(report(today, "yes"), "INVALID_REQUEST");
  const GamePlayer before = me();
  report(today - 1, true);
  report(today, false);
  report(today, true);
  report(today, true);
  EXPECT_EQ(me().daily, (DailyProgress{4, 3, today, 2, 2}));
  EXPECT_EQ(me().gold, before.gold);
  pass_days(2);
  report(today + 2, true);
  EXPECT_EQ(me().daily, (DailyProgress{5, 4, today + 2, 1, 2}));
}

// Ranks

TEST_F(GameServiceTest, ARankedMatchMovesBothPlayersAndTheLeaderboardAgrees) {
  EXPECT_FALSE(ask("GET /game/ranked")["unlocked"]);
  me().level = 5;
  me().ranked.rating = 190;
  memory.player("sable").ranked.rating = 410;
  MatchReport match;
  match.mode = "ranked";
  match.winner = 0;
  match.seats[1].account = "sable";
  play(match);
  const Json mine = ask("GET /game/ranked");
  EXPECT_TRUE(mine["unlocked"]);
  EXPECT_EQ(mine["rank"], (Json{{"tier", "bronze"}, {"division", 2}, {"points", 15}, {"index", 2}}));
  EXPECT_EQ(mine["streak"], 1);
  EXPECT_EQ(memory.service.loadout(me())["ranked"], (Json{{"unlocked", true}, {"rating", 215}}));
  const Json players = ask("GET /game/ranked/leaderboard")["players"];
  ASSERT_EQ(players.size(), 2u);
  EXPECT_EQ(players[0]["name"], "sable");
  EXPECT_EQ(players[0]["rank"], (Json{{"tier", "bronze"}, {"division", 1}, {"points", 90}, {"index", 3}}));
  EXPECT_EQ(players[1]["rank"], mine["rank"]);
  EXPECT_GT(GameService::ladder_place(memory.player("sable")), GameService::ladder_place(me()));

  match.winner = -1;  // a draw moves nobody
  play(match);
  EXPECT_EQ(ask("GET /game/ranked")["rank"], mine["rank"]);
  match.winner = 1;
  match.gave_up = 0;  // giving up early is no way out of a loss
  match.turns = 1;
  play(match);
  EXPECT_EQ(me().ranked.rating, 195);
}

TEST_F(GameServiceTest, ASeasonsBestTierIsPaidOnceAndListedForADay) {
  me().ranked.rating = 1'190;
  win("ranked");
  MatchReport lost;
  lost.mode = "ranked";
  lost.winner = 1;
  for (int i = 0; i < 3; ++i) play(lost);
  me().missions.clear();  // theirs would be paid as well
  const int gold = me().gold;
  const Json granted = {{"gold", 250}, {"dust", 0}, {"packs", {{"collection", 1}}}};
  pass_days(70);
  for (int time = 0; time < 2; ++time) {
    const Json ranked = ask("GET /game/ranked");
    ASSERT_EQ(ranked["seasonRewards"].size(), 1u);
    EXPECT_EQ(ranked["seasonRewards"][0], (Json{{"season", 1}, {"tier", "platinum"}, {"granted", granted}}));
    EXPECT_EQ(ranked["badges"], Json::array({"badge:ranked_s1_platinum"}));
    EXPECT_EQ(ranked["rank"], (Json{{"tier", "silver"}, {"division", 3}, {"points", 0}, {"index", 5}}));
    EXPECT_EQ(ranked["best"], ranked["rank"]);
    EXPECT_EQ(ranked["season"], 2);
  }
  EXPECT_EQ(me().gold, gold + 250);
  EXPECT_EQ(ask("GET /game/ranked/leaderboard")["players"], Json::array());
  pass_days(1);
  EXPECT_EQ(ask("GET /game/ranked")["seasonRewards"], Json::array());
  pass_days(200);
  EXPECT_EQ(ask("GET /game/ranked")["badges"].size(), 1u);
  EXPECT_EQ(me().gold, gold + 250);
}

TEST_F(GameServiceTest, EveryStageOfALastingMissionHasItsAchievement) {
  size_t lasting = 0;
  for (const Json& mission : get_list(ProgressionData::config("missions"), "list")) {
    if (get_text(mission, "distribution") != "PERMANENT") continue;
    const std::string campaign = get_text(mission, "campaign");
    EXPECT_EQ(get_list(SteamPlatform::achievement_map(), campaign).size(), get_list(mission, "stages").size())
        << campaign;
    ++lasting;
  }
  EXPECT_EQ(SteamPlatform::achievement_map().size(), lasting);
}

}  // namespace
}  // namespace qm
