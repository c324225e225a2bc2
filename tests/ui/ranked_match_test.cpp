// A ranked match as both players and the leaderboard see it afterwards.
#include "core/i18n.h"
#include "core/player/economy.h"
#include "server/rules/game_service_memory.h"
#include "ui/extras/match_rewards.h"
#include "ui/game.h"
#include "ui/toolkit/screen.h"

namespace qm {
namespace {

class RankedMatchTest : public GameTest {
 protected:
  ~RankedMatchTest() override { Economy::forget(); }
  Task<> fetch() {
    co_await Economy::refresh();
    co_await Economy::refresh_ranked();
  }
  void wait_for_rewards() {
    service.sign_in("wren");
    Economy::forget();
    auto screen = std::make_unique<Screen>();
    screen->start(fetch());
    screen->add<MatchRewards>();
    ScreenNav::show(std::move(screen));
    stage.run_for(1);
  }
  std::string note() const { return ScreenNav::current()->find_as<Label>("Note")->text(); }
  std::string change() const {  // what the result tells
    const auto* delta = ScreenNav::current()->find_as<Panel>("Delta");
    return delta ? delta->all<Label>().front()->text() : "";
  }
  GameServiceMemory service;
};

TEST_F(RankedMatchTest, TheResultTellsHowTheRankHasMovedOnceTheServerKnows) {
  for (const char* account : {"wren", "sable"}) {
    GamePlayer& player = service.player(account);
    player.level = 5;
    player.ranked.rating = player.ranked.best = 190;
  }
  const MatchReport match{
      .id = "m1", .mode = "ranked", .winner = 0, .turns = 9, .seats = {{{.account = "wren"}, {.account = "sable"}}}};
  struct Case {
    const char *account, *delta;
  };
  bool reported = false;
  for (const Case& one : {Case{"wren", "+25"}, Case{"sable", "-20"}}) {
    GamePlayer after = service.player(one.account);
    if (reported) service.player(one.account).ranked = {190, 190};  // as this player last saw it
    service.sign_in(one.account);
    Economy::forget();
    auto screen = std::make_unique<Screen>();
    screen->start(fetch());
    if (reported) service.player(one.account) = after;
    screen->add<RankedRewards>(false);
    ScreenNav::show(std::move(screen));
    stage.run_for(1.7);
    if (!reported) {
      EXPECT_EQ(change(), "") << "the server does not know yet";
      service.report(match);
      reported = true;
    }
    stage.run_for(2.2);
    EXPECT_EQ(change(), one.delta) << one.account;
  }
  const GameAnswer board = service.answer("wren", {"GET", std::string(GameService::LEADERBOARD_PATH), {}});
  EXPECT_EQ(board.body["players"][0]["name"], "wren");
  EXPECT_EQ(board.body["players"][0]["rank"]["index"], 2);
  EXPECT_EQ(board.body["players"][1]["rank"]["index"], 1);
}

TEST_F(RankedMatchTest, ASeasonThatEndsDuringAMatchIsNoLossOfTheMatch) {
  GamePlayer& player = service.player("wren");
  player.level = 5;
  player.ranked = {1900, 1900, 30, 20};
  service.sign_in("wren");
  Economy::forget();
  auto screen = std::make_unique<Screen>();
  screen->start(fetch());
  screen->add<RankedRewards>(false);
  ScreenNav::show(std::move(screen));
  constexpr int SEASON_DAYS = 60;
  set_unix_time(unix_time() + SEASON_DAYS * DailyChallenge::SECONDS_PER_DAY);
  stage.run_for(1.7);
  EXPECT_EQ(ScreenNav::current()->find_as<Panel>("RankChange"), nullptr) << "the server does not know the match yet";
  service.report({.id = "m1", .mode = "ranked", .winner = 0, .turns = 9, .seats = {{{.account = "wren"}, {}}}});
  stage.run_for(2.2);
  ASSERT_NE(ScreenNav::current()->find_as<Panel>("RankChange"), nullptr);
  EXPECT_EQ(change(), "");
}

TEST_F(RankedMatchTest, AServerThatCannotBeReachedIsNoReasonToCallTheMatchShort) {
  wait_for_rewards();
  Economy::send = [](std::string, std::string, Json) -> Task<QKHttpResult> { co_return QKHttpResult(); };
  stage.run_for(MatchRewards::FIRST_WAIT + MatchRewards::WAIT * MatchRewards::ATTEMPTS);
  EXPECT_EQ(note(), tr("account.account_service_not_reachable"));
  Economy::set_collection({});
  EXPECT_EQ(ScreenNav::current()->add<MatchRewards>().find_as<Label>("Note")->text(),
            tr("account.account_service_not_reachable"))
      << "a member whose collection never came";
}

TEST_F(RankedMatchTest, ASessionThatHasEndedUnnoticedDoesNotEmptyTheRewards) {
  wait_for_rewards();
  Economy::signed_member_answer = [] { return false; };
  stage.run_for(MatchRewards::FIRST_WAIT);
  EXPECT_EQ(note(), tr("rewards.signed_out_note"));
}

}  // namespace
}  // namespace qm
