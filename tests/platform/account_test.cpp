// The account client and the service around it.
#include <sys/stat.h>

#include "base/log.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "core/player/saved_record.h"
#include "platform/auth_service.h"
#include "platform/qk_oauth_flow.h"
#include "support/fixture.h"
#include "test_service.h"

namespace qm {
namespace {

class AccountTest : public Fixture {
 protected:
  AccountTest() {
    service.add("ann");
    service.add("bob");
  }
  template <class Result>
  static Task<> keep(Task<Result> task, std::optional<Result>& result) {
    result = co_await task;
  }
  template <class Result>
  Result wait(Task<Result> task, double most = 1) {
    std::optional<Result> result;
    scope.start(keep(std::move(task), result));
    for (double waited = 0; !result && waited < most; waited += 0.1) advance(0.1);
    EXPECT_TRUE(result);
    return result ? *result : Result();
  }
  QKHttpResult sign_in(const std::string& id) {
    return wait(AuthService::client()->password_login(id, "password of " + id));
  }
  void restart() {
    AuthService::reset();
    service.asked.clear();
  }

  TestService service;
  TaskScope scope;
};

TEST_F(AccountTest, ADamagedSessionIsKeptBeside) {
  const std::string damaged = R"({"account": "ann", "refresh_token": "only key of a gue)";
  write_user_file("qk_auth.dat", damaged);
  EXPECT_FALSE(AuthService::client()->is_signed_in());
  EXPECT_EQ(read_user_file("qk_auth.dat.broken"), damaged);
}

TEST_F(AccountTest, ThePlayerHearsOfASessionThatIsNotSaved) {
  static int told;
  told = 0;
  tell_of_saved_file = [](const std::string&) { ++told; };
  AuthService::client();
  delete_file(user_path("qk_auth.dat"));
  make_folders(user_path("qk_auth.dat"));  // nothing can be written there
  EXPECT_TRUE(sign_in("ann").is_success());
  EXPECT_EQ(told, 1);
  tell_of_saved_file = nullptr;
}

TEST_F(AccountTest, ASessionOutlivesARestartInAFileOfItsOwnersAlone) {
  EXPECT_EQ(wait(AuthService::client()->restore_session()).error_kind, "no_session");
  EXPECT_EQ(wait(AuthService::client()->password_login("ann", "wrong")).error_code(), "INVALID_CREDENTIALS");
  EXPECT_FALSE(AuthService::client()->is_signed_in());
  EXPECT_TRUE(sign_in("ann").is_success());
  const Json device = AuthService::client()->installation_block();

  struct stat facts;
  ASSERT_EQ(stat(user_path("qk_auth.dat").c_str(), &facts), 0);
  EXPECT_EQ(facts.st_mode & 0777, 0600u);
  wait(AuthService::refresh_profile());
  advance(3);
  const QKSessionStore& store = AuthService::client()->store;
  for (const std::string& file : list_files(user_path()))
    for (const std::string& secret : {store.access_token, store.refresh_token, std::string("password of ann")})
      EXPECT_EQ(read_user_file(file).find(secret) != std::string::npos,
                file == "qk_auth.dat" && secret == store.refresh_token)
          << file;

  restart();
  EXPECT_TRUE(wait(AuthService::client()->restore_session()).is_success());
  EXPECT_EQ(AuthService::client()->account_id(), "ann");
  EXPECT_EQ(AuthService::client()->installation_block(), device);

  restart();
  service.online = false;
  EXPECT_EQ(wait(AuthService::client()->restore_session()).error_kind, "not_sent");
  service.online = true;
  service.refreshing.clear();
  EXPECT_EQ(wait(AuthService::client()->restore_session()).error_code(), "UNAUTHENTICATED");
  EXPECT_EQ(wait(AuthService::client()->restore_session()).error_kind, "no_session");
}

TEST_F(AccountTest, AWindowWhoseSessionHasEndedLeavesThatOfAnotherWindow) {
  sign_in("ann");
  const auto other = QKAuthClient::create("other");
  other->store.persist_refresh_token = true;
  wait(other->restore_session());
  wait(AuthService::client()->logout());
  sign_in("bob");
  EXPECT_EQ(wait(other->refresh()).error_code(), "UNAUTHENTICATED");
  restart();
  wait(AuthService::client()->restore_session());
  EXPECT_EQ(AuthService::client()->account_id(), "bob");
}

TEST_F(AccountTest, AnOldTokenIsRenewedOnceForAllRequests) {
  sign_in("ann");
  const auto client = AuthService::client();
  const auto ask_twice = [&] {
    service.asked.clear();
    int answered = 0;
    for (int i = 0; i < 2; ++i)
      scope.start([&]() -> Task<> {
        const QKHttpResult result = co_await client->request("GET", "/game/ranked", nullptr, {false});
        answered += result.is_success();
      });
    advance(0.5);
    EXPECT_EQ(answered, 2);
    EXPECT_EQ(service.count("POST /auth/refresh"), 1);
  };
  service.most_frames = 3;
  advance(900, 1);
  ask_twice();
  service.access.clear();  // ended by the service, before its time
  ask_twice();

  int told = 0;
  const Listening listener = client->session_lost.add([&] { ++told; });
  service.access.clear();
  service.refreshing.clear();
  EXPECT_EQ(wait(client->request("GET", "/game/ranked", nullptr, {false})).error_code(), "UNAUTHENTICATED");
  EXPECT_FALSE(client->is_signed_in());
  EXPECT_EQ(told, 1);
}

TEST_F(AccountTest, APurchaseWhoseAnswerIsLostIsSentAgainWordForWord) {
  sign_in("ann");
  service.bodies.clear();
  service.answers = {"lost", "502"};  // a proxy's word that the server did not answer
  EXPECT_TRUE(wait(Economy::open_pack("standard", false)).ok);
  ASSERT_GE(service.bodies.size(), 2u);
  EXPECT_EQ(service.bodies[0], service.bodies[1]);
  service.bodies.clear();
  service.answers = {"lost"};
  EXPECT_EQ(wait(Economy::swap_mission("1")).code, "lost");
  EXPECT_EQ(service.bodies.size(), 1u);
}

// Nothing that was asked for one player is sent or answered in the name of the next.
TEST_F(AccountTest, PlayersDoNotMix) {
  sign_in("ann");
  wait(AuthService::refresh_profile());
  EXPECT_EQ(AuthService::display_name(), "ann");
  EXPECT_EQ(Economy::gold(), 5);

  const auto client = AuthService::client();
  client->store.renew_access({{"accessToken", "old"}, {"expiresIn", 0}});
  service.most_frames = 5;
  std::optional<QKHttpResult> refused;
  scope.start(keep(client->request("PUT", "/player/data/looks", {{"value", {{"of", "ann"}}}}), refused));
  service.most_frames = 0;
  sign_in("bob");
  EXPECT_EQ(Economy::gold(), 0);
  EXPECT_EQ(AuthService::display_name(), "bob");  // the first letters of the id
  advance(0.5);
  ASSERT_TRUE(refused);
  EXPECT_EQ(refused->error_kind, "no_session");
  EXPECT_EQ(service.count("PUT /player/data/looks"), 0);
  wait(AuthService::refresh_profile());
  EXPECT_EQ(get_text(AuthService::profile, "accountId"), "bob");
  EXPECT_EQ(service.count("GET /account"), 2);  // ann's was not kept for bob
}

TEST_F(AccountTest, TheServersCosmeticsWinFieldByField) {
  MatchConfig::save_cosmetics("default", "moon");
  EXPECT_EQ(wait(AuthService::set_profile("default", "leaf")).status, ProfileSave::local);
  service.accounts["ann"].player = {{"avatar", "flame"}};
  sign_in("ann");
  wait(AuthService::refresh_profile());
  EXPECT_EQ(MatchConfig::my_cosmetics(), (WornCosmetics{"default", "flame"}));
  EXPECT_EQ(wait(AuthService::set_profile("nonsense", "wave")).status, ProfileSave::saved);
  EXPECT_EQ(service.accounts["ann"].player, (Json{{"avatar", "wave"}, {"cardBack", "default"}}));
  EXPECT_EQ(AuthService::avatar(), "wave");
}

TEST_F(AccountTest, UsernamesFollowTheirRules) {
  const std::pair<const char*, const char*> NAMES[] = {{" Ab_9 ", ""},
                                                       {"a!", "profile.name_length"},
                                                       {"abcdefghijklmnopqrstu", "profile.name_length"},
                                                       {"ýrsa", "profile.name_chars"},
                                                       {"a-b-c", "profile.name_chars"}};
  for (const auto& [name, problem] : NAMES) EXPECT_EQ(AuthService::username_problem(name), problem) << name;
  EXPECT_EQ(wait(AuthService::change_username("new_name")).status, UsernameChange::offline);
  sign_in("ann");
  wait(AuthService::refresh_profile());
  EXPECT_EQ(wait(AuthService::change_username(" ANN ")).status, UsernameChange::unchanged);
  EXPECT_EQ(wait(AuthService::change_username("a")).status, UsernameChange::invalid);
  const UsernameChange change = wait(AuthService::change_username(" Ysolde "));
  EXPECT_EQ(change.status, UsernameChange::saved);
  EXPECT_EQ(change.name + AuthService::player_name, "ysoldeysolde");
}

TEST_F(AccountTest, ASignInPageIsWaitedForAndCanBeGivenUp) {
  const std::string begun = R"(200{"authorizationUrl": "http://localhost:1/page", "state": "s/1"})";
  QKOAuthFlow flow(AuthService::client());
  std::vector<std::string> opened;
  flow.opener = [&](const std::string& url) { opened.push_back(url); };
  service.answers = {begun, R"(200{"status": "pending"})", "lost", R"(200{"status": "ready"})",
                     R"(200{"accountId": "ann", "accessToken": "a", "refreshToken": "r"})"};
  EXPECT_TRUE(wait(flow.run("stub", 300), 10).is_success());
  EXPECT_EQ(opened, std::vector<std::string>{"http://localhost:1/page"});
  EXPECT_EQ(service.asked[1], "GET /auth/oauth/status?state=s%2F1");
  EXPECT_TRUE(AuthService::client()->is_signed_in());

  service.answers = {begun, R"(200{"status": "pending"})"};
  std::optional<QKHttpResult> given_up;
  scope.start(keep(flow.run("stub", 300, "link"), given_up));
  flow.cancel();
  ASSERT_TRUE(given_up);
  EXPECT_EQ(given_up->error_kind, "oauth_cancelled");
  service.answers = {begun};
  service.lost_answers = 1;
  EXPECT_EQ(wait(flow.start("stub")).error_kind, "lost");
}

TEST_F(AccountTest, OnlySafePagesAreOpened) {
  for (const char* url :
       {"https://accounts.example/a?b=c", "http://localhost:8787/x", "http://127.0.0.1", "http://[::1]:5/"})
    EXPECT_TRUE(QKOAuthFlow::is_openable(url)) << url;
  for (const char* url : {"", "http://example.org", "http://localhost.example.org", "http://localhost@example.org",
                          "http://localhost:1@example.org/", "https://", "file:///etc/passwd", "https://a b",
                          "https://a\nb", "javascript:alert(1)", "http://example.org\\@localhost"})
    EXPECT_FALSE(QKOAuthFlow::is_openable(url)) << url;
}

TEST_F(AccountTest, TheLogTellsWhatFailedWithoutSecrets) {
  std::string log;
  const int receiver = add_log_receiver([&](const LogLine& line) { log += line.text + "\n"; });
  service.answers = {"500{}", "lost", "502{}"};
  wait(AuthService::client()->password_login("ann", "secret"));
  wait(AuthService::client()->request("GET", "/auth/oauth/status?state=secret"));
  wait(AuthService::client()->start_session("/auth/steam", {{"ticket", "secret"}}));
  remove_log_receiver(receiver);
  EXPECT_EQ(log,
            "POST /auth/login failed: 500\n"
            "GET /auth/oauth/status failed: the service did not answer\n"
            "POST /auth/steam failed: the service behind the proxy did not answer\n");
}

}  // namespace
}  // namespace qm
