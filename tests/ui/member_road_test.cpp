// What a member wins against the real server, followed over the game's own screens.
#include <optional>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "net/remote_session.h"
#include "platform/auth_service.h"
#include "server/account_store.h"
#include "support/own_port.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/result_overlay.h"
#include "ui/game.h"
#include "ui/online/online_screen.h"
#include "ui/progress/conquest_path_screen.h"
#include "ui/progress/daily_challenge_screen.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/ranked_screen.h"
#include "ui/server_program.h"
#include "ui/table_player.h"

namespace qm {
namespace {

// The fixture runs server and client in one process, so the tests talk to the server over
// localhost while run() draws the frames. The server's database lies directly in _home and each
// device gets a folder beneath it, so accounts are shared between devices while local data is not.
class MemberRoadTest : public GameTest {
 protected:
  MemberRoadTest() : _home(user_path()) {
    use_system_clocks();  // the server lives by them
    start_server();
  }

  void start_server() {
    // emplace() destroys a server still held before building the next one. As file and port stay
    // the same, accounts outlive a restart.
    server.emplace(_home + "/server.db", port);
    ASSERT_EQ(server->port, port);
    set_build_setting(MatchConfig::AUTH_URL_SETTING, "http://127.0.0.1:" + std::to_string(port));
    MatchConfig::server_url = "ws://127.0.0.1:" + std::to_string(port);
  }
  // Another device: a folder of its own, and nobody signed in.
  void sit_down_at(const std::string& device) {
    AuthService::reset();
    // Coming back to a name used earlier finds that device's folder again, which is what lets
    // restore_session() work later on.
    set_user_folder(_home + "/" + device);
  }
  void sign_in(Task<QKHttpResult> request) {
    bool done = false;
    // The lambda captures nothing and takes its data as parameters: those are kept in the
    // coroutine's frame, while captures would die with the temporary lambda at the first
    // suspension.
    scope.start([](Task<QKHttpResult> request, bool& done) -> Task<> {
      const QKHttpResult result = co_await request;
      // EXPECT, because the plain return inside ASSERT does not compile in a coroutine.
      EXPECT_TRUE(result.is_success()) << result.message();
      co_await AuthService::refresh_profile();
      done = true;
    }(std::move(request), done));
    ASSERT_TRUE(run([&] { return done && Economy::limited(); }));
  }
  void join(const std::string& name) {
    sign_in(AuthService::client()->register_(name + "@home.org", name, "correct horse"));
  }

  // Draws frames until the condition holds or real time runs out. The condition is tested before
  // the first frame and once more at the end, so it must have no side effects and stay true once
  // met.
  template <class Until>
  bool run(Until until, int most_seconds = 60) {
    for (const int64_t begun = steady_ms(); !until() && steady_ms() < begun + 1000 * most_seconds; usleep(500)) {
      stage.frame(0.05);
      // The local side is played in whichever wait finds a battle on screen, so a test only has to
      // wait for the outcome.
      if (auto* match = dynamic_cast<BattleView*>(ScreenNav::current())) player.act(match->battle());
      if (beside) beside();
    }
    return until();
  }
  template <class T>
  T& open() {
    // Kept only to compare addresses: the new screen is there once the current one differs. A
    // screen of another type then makes screen() throw std::bad_cast.
    const Control* before = ScreenNav::current();
    ScreenNav::go(T::SCENE);
    EXPECT_TRUE(run([&] { return ScreenNav::current() != before; }));
    return screen<T>();
  }
  template <class T>
  static T& screen() {
    return dynamic_cast<T&>(*ScreenNav::current());
  }
  // Null means that the current screen has no such part, so tests can wait for one to appear or
  // vanish.
  template <class T = Control>
  static T* part(std::string_view name) {
    return ScreenNav::current()->find_as<T>(name);
  }
  static bool shows(const std::string& text) {
    const std::vector<Label*> all = ScreenNav::current()->all<Label>();
    return std::any_of(all.begin(), all.end(), [&](const Label* label) { return label->text() == text; });
  }
  // Moves are made by run() itself; this waits until the game over was shown and the result stands
  // open.
  ResultOverlay& play_to_the_end() {
    EXPECT_TRUE(run([] {
      auto* match = dynamic_cast<BattleView*>(ScreenNav::current());
      return match && match->battle().game_over().was_shown() && match->battle().ui.result->is_open();
    }));
    return *screen<BattleView>().battle().ui.result;
  }

  // Ann sits at the screen and wins: bob never plays a card.
  void meet_in_a_ranked_match(RemoteSession& bob) {
    sit_down_at("bob");
    join("bob");
    // Taken before ann sits down, since changing the device resets AuthService and bob's client
    // with it.
    const std::string token = AuthService::client()->store.access_token;
    sit_down_at("ann");
    join("ann");
    // The server lets go of the database before the test edits it, and the block below closes the
    // store before the server starts again.
    server.reset();
    {
      AccountStore store;  // both have played for a while
      ASSERT_EQ(store.open(_home + "/server.db"), "");
      for (const char* name : {"ann", "bob"}) {
        GamePlayer grown = *store.player(store.account_named(name));
        grown.level = 5;
        // Ten points short of 100, so a win carries ann over the edge: 90 + 25 = 115, shown as 15
        // of 100.
        grown.ranked.rating = grown.ranked.best = 90;
        store.save(store.account_named(name), grown);
      }
      ASSERT_TRUE(store.commit());
    }
    start_server();

    open<RankedScreen>();
    ASSERT_TRUE(run([] { return part<Button>("Play") && !part<Button>("Play")->disabled(); }));
    EXPECT_TRUE(shows(tr("ranked.points_n_n", 90, 100)));
    part<Button>("Play")->press();
    Protocol::Hello hello = RemoteSession::own_hello(token, Protocol::MODE_RANKED);
    ASSERT_TRUE(bob.connect_to_server(MatchConfig::server_url, hello));
    bob.auto_play = true;
    // Holds bob by reference and runs in each later run(), so bob must live as long as the test
    // still waits for anything.
    beside = [&bob] {
      bob.poll();
      bob.drain();
      if (bob.phase == "mulligan") bob.mulligan(bob.seat, {});
      if (bob.can_program(bob.seat)) bob.lock_in(bob.seat);
    };
    ASSERT_TRUE(run([] { return dynamic_cast<BattleView*>(ScreenNav::current()); }));
  }

  const std::string _home;
  // Optional, so that a test can stop the server, change its data and start it again.
  std::optional<ServerProgram> server;
  const OwnPort port;
  TablePlayer player;
  std::function<void()> beside;  // what else happens in each frame
  TaskScope scope;
};

TEST_F(MemberRoadTest, AFirstWinOpensTheNextRivalAndPaysAMission) {
  sit_down_at("home");
  join("ann");
  const std::vector<ConquestNode> path = ConquestPath::nodes();
  const int gold = Economy::gold();
  // False on any other screen, so it can be polled while the battle gives way to the road.
  const auto road_leads_to = [](const std::string& challenge) {
    auto* road = dynamic_cast<ConquestPathScreen*>(ScreenNav::current());
    return road && road->selected == challenge;
  };
  open<ConquestPathScreen>();
  ASSERT_TRUE(run([&] { return road_leads_to(path[0].challenge); }));
  bool won = false;
  // A lost or drawn battle is tried again, eight times at most: tries runs from 0 to 7, and 8
  // fails the assertion.
  for (int tries = 0; !won; ++tries) {
    ASSERT_LT(tries, 8);
    part<Button>("Play")->press();
    ASSERT_TRUE(run([] { return dynamic_cast<BattleView*>(ScreenNav::current()) != nullptr; }));
    EXPECT_EQ(screen<BattleView>().battle().match.names[1], tr(ConquestPath::text_key(path[0], "name")));
    ResultOverlay& result = play_to_the_end();
    const Battle& table = screen<BattleView>().battle();
    won = table.state()->winner == table.local;
    const auto& session = dynamic_cast<const RemoteSession&>(*table.match.session);
    ASSERT_TRUE(run([&] { return session.over_received; }))
        << "the server pays only once it knows that the turn was shown";
    result.primary->press();
    // A win moves the selection on to the second rival; otherwise the first stays selected for the
    // next try.
    ASSERT_TRUE(run([&] { return road_leads_to(path[won ? 1 : 0].challenge); }));
  }
  EXPECT_GE(Economy::gold(), gold + 100);
  auto& road = screen<ConquestPathScreen>();
  EXPECT_GT(road.map->node(path[0].challenge)->stars, 0);
  EXPECT_EQ(road.map->node(path[1].challenge)->state, ConquestPath::CURRENT);
  EXPECT_EQ(road.selected, path[1].challenge);
  EXPECT_EQ(Economy::packs("standard"), 1);

  open<MissionsScreen>();
  ASSERT_TRUE(run([] { return part("PassBar"); }));
  screen<MissionsScreen>().choose_tab("PERMANENT");
  // Read after the conquest rewards came in, so the 50 below is the mission's alone.
  const int before = Economy::gold();
  const float bar = part<ProgressBar>("PassBar")->value();
  ASSERT_NE(part("Claim_victories.1"), nullptr);
  part<Button>("Claim_victories.1")->press();
  ASSERT_TRUE(run([] { return !part("Claim_victories.1"); }));
  EXPECT_EQ(Economy::gold(), before + 50);
  EXPECT_GT(part<ProgressBar>("PassBar")->value(), bar);
}

TEST_F(MemberRoadTest, AWonDailyChallengeCountsOnEveryDevice) {
  sit_down_at("home");
  join("ann");
  open<DailyChallengeScreen>().start_play();
  ASSERT_TRUE(run([] { return dynamic_cast<BattleView*>(ScreenNav::current()); }));
  Battle& table = screen<BattleView>().battle();
  // The win is set by hand instead of played out; what matters here is how it is counted.
  table.state()->winner = table.local;
  table.game_over().show();
  play_to_the_end().primary->press();
  ASSERT_TRUE(run([] { return Economy::daily_progress().wins == 1; }));

  // The folder is new, so the win seen here has to come from the account.
  sit_down_at("work");
  sign_in(AuthService::client()->password_login("ann", "correct horse"));
  open<DailyChallengeScreen>();
  EXPECT_TRUE(run([] { return part<Button>("Play")->text() == tr("daily.play_again"); }));
  EXPECT_EQ(Economy::daily_progress().streak, 1);
}

TEST_F(MemberRoadTest, ARankedMatchMovesBothPlayersAndTheLeaderboardAgrees) {
  RemoteSession bob;
  meet_in_a_ranked_match(bob);
  play_to_the_end();
  ASSERT_TRUE(run([] { return part("Delta"); }));
  EXPECT_EQ(part("Delta")->all<Label>().front()->text(), "+25");

  // Both started at 90: ann's 115 shows as 15, and bob lost 20. Each device signs in from its own
  // saved session, without a password.
  for (const auto& [name, points] : {std::pair{"ann", 15}, {"bob", 70}}) {
    SCOPED_TRACE(name);
    sit_down_at(name);
    sign_in(AuthService::client()->restore_session());
    open<RankedScreen>();
    ASSERT_TRUE(run([] { return part("Player_2"); }));
    EXPECT_TRUE(shows(tr("ranked.points_n_n", points, 100)));
    EXPECT_TRUE(part("Player_1")->all<Label>()[1]->text() == "ann");
    EXPECT_TRUE(part("Player_2")->all<Label>()[1]->text() == "bob");
  }
}

TEST_F(MemberRoadTest, AMemberWhoseSessionEndsDuringTheMatchIsPaidAndToldSo) {
  RemoteSession bob;
  meet_in_a_ranked_match(bob);
  const int gold = Economy::gold();
  bool signed_out = false;
  scope.start([](bool& done) -> Task<> {
    const auto here = AuthService::client(), elsewhere = QKAuthClient::create(AuthService::AUTH_KEY);
    // The logout has to come first: the refresh that follows is how the client in use finds its
    // session gone.
    co_await elsewhere->logout();
    co_await here->refresh();
    done = true;
  }(signed_out));
  ASSERT_TRUE(run([&] { return signed_out; }));
  ASSERT_FALSE(Economy::signed_member());
  play_to_the_end();
  EXPECT_EQ(part<Label>("Note")->text(), tr("rewards.signed_out_note"));
  EXPECT_EQ(part("AddAccount"), nullptr) << "ann has one";

  sign_in(AuthService::client()->password_login("ann", "correct horse"));
  // The gold was noted before the session ended, so the gain shows that the win was credited while
  // ann was signed out.
  EXPECT_GT(Economy::gold(), gold);
  open<RankedScreen>();
  EXPECT_TRUE(run([] { return shows(tr("ranked.points_n_n", 15, 100)); }));
}

}  // namespace
}  // namespace qm
