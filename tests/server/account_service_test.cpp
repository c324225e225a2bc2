// The account service behind the server's door, asked by the game's own client.
#include "server/account_service.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <optional>

#include "base/log.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "core/player/progression_data.h"
#include "platform/account_sync.h"
#include "platform/auth_service.h"
#include "platform/qk_oauth_flow.h"
#include "platform/steam_platform.h"
#include "server/game_server.h"
#include "server/other_process.h"
#include "server/rivals.h"
#include "support/fixture.h"
#include "support/own_port.h"

namespace qm {
namespace {

const std::string PASSWORD = "correct horse", SECRET(64, 's');

class AccountServiceTest : public Fixture {
 protected:
  AccountServiceTest() : _home(user_path()) { start_server(); }

  void start_server() {
    server.reset();
    service.reset();
    service.emplace(AccountService::Options{SECRET, true, PasswordKeeper::LEAST_MEMORY});
    ASSERT_EQ(service->open(_home + "/server.db"), "");
    server.emplace(options);
    server->use_accounts(&*service, &link);
    server->use_pages(&*service);
    ASSERT_EQ(server->open(port), port);
    link.base_url = "http://127.0.0.1:" + std::to_string(port);
    set_build_setting(MatchConfig::AUTH_URL_SETTING, link.base_url);
  }
  // Changes the store while no server has it open.
  template <class Change>
  void prepare(Change change) {
    server.reset();
    service.reset();
    {
      AccountStore store;
      ASSERT_EQ(store.open(_home + "/server.db"), "");
      change(store);
      ASSERT_TRUE(store.commit());
    }
    start_server();
  }
  // Adds a member who is signed in. Its tokens are its name and "token of NAME".
  static std::string add_member(AccountStore& store, const std::string& name, const GamePlayer& player) {
    const std::string id = store.add_account(name);
    store.add_login({"", id, "stub", name, "", ""});
    store.save(id, player);
    store.sign_in({name, id, "Linux", 0, false}, name);
    store.renew(name, "token of " + name, int64_t{1} << 40, 0);
    return id;
  }
  void go_on_as(const std::string& name, const std::string& id) {
    client()->store.open_session({{"accountId", id}, {"refreshToken", name}, {"accessToken", "token of " + name}});
    EXPECT_EQ(code(client()->restore_session()), "");
  }
  // The program starts anew on another device, or on the same one.
  void start_on(int device) {
    advance(1, 1);  // the list of devices shows the second of each one's last use
    AuthService::reset();
    set_user_folder(_home + "/device" + std::to_string(device));
    AccountSync::start();
  }

  template <class Until>
  bool run(Until until, int most = 20'000, double frame = 0.01) {
    for (; most > 0 && !until(); --most) {
      server->step(0);
      while (service->checks_passwords()) server->step(1);  // in its own time, however busy the machine is
      advance(frame, frame);
    }
    return until();
  }
  template <class Result>
  Result wait(Task<Result> task) {
    std::optional<Result> result;
    scope.start([](Task<Result> task, std::optional<Result>& result) -> Task<> { result = co_await task; }(
                                                                         std::move(task), result));
    EXPECT_TRUE(run([&] { return result.has_value(); }));
    return result ? std::move(*result) : Result();
  }
  std::string code(Task<QKHttpResult> task) {
    const QKHttpResult result = wait(std::move(task));
    return result.is_success() ? "" : result.error_code() + result.error_kind;
  }
  QKHttpResult ask(std::string method, std::string path, Json body = nullptr) {
    return wait(client()->request(std::move(method), std::move(path), std::move(body), {false}));
  }
  static Task<QKHttpResult> sign_in_with_steam() {
    Json body = client()->installation_block();
    body.update({{"ticket", "0a1b"}, {"identity", SteamPlatform::WEB_IDENTITY}});
    return client()->start_session("/auth/steam", std::move(body));
  }
  static std::shared_ptr<QKAuthClient> client() { return AuthService::client(); }

  const std::string _home;
  ProgressionLink link{"", SECRET};
  std::optional<AccountService> service;
  GameServer::Options options;
  std::optional<GameServer> server;
  const OwnPort port;
  TaskScope scope;
};

void put_deck(const std::string& name) {
  DeckData data = DeckStore::load_data();
  data.decks.insert(data.decks.begin(), Deck{name, rival_deck(0, 1), {}, Characters::default_loadout(), ""});
  DeckStore::save_data(data);
}
bool has_deck(const std::string& name) { return DeckStore::load_data().find(name) != nullptr; }

std::string crafted_item() {
  for (const std::string& id : ProgressionData::published_items())
    if (!ProgressionData::is_free(id) && !ProgressionData::reward_only(id)) return id;
  return "";
}
int price(std::string_view table, const std::string& item) {
  return static_cast<int>(get_int(ProgressionData::config(table), ProgressionData::rarity_of(item)));
}

TEST_F(AccountServiceTest, AGuestsDeckFollowsThePlayerToEveryDevice) {
  std::string log;
  const int receiver = add_log_receiver([&](const LogLine& line) { log += line.text; });
  start_on(0);
  EXPECT_EQ(code(client()->guest()), "");
  EXPECT_EQ(code(AuthService::refresh_profile()), "");
  EXPECT_TRUE(AuthService::is_guest());
  EXPECT_EQ(ask("GET", "/game/collection").error_code(), "GUEST_NO_PROGRESS");
  put_deck("Mine");
  EXPECT_EQ(code(QKAccountApi(client()).link_password("ann@home.org", "Ann", PASSWORD)), "");
  EXPECT_EQ(code(AuthService::refresh_profile()), "");
  EXPECT_FALSE(AuthService::is_guest());
  EXPECT_EQ(AuthService::display_name(), "ann");
  run([] { return !Economy::collection().empty(); });
  EXPECT_TRUE(Economy::name_confirmed());
  const std::string account = client()->account_id();
  const std::string secrets[] = {PASSWORD, client()->store.access_token, client()->store.refresh_token};
  wait(AccountSync::sync("decks"));

  const std::string ways[] = {"ann", "ANN@home.org ", "ann", "ann"};
  for (int device = 1; device < static_cast<int>(AccountService::MOST_DEVICES); ++device) {
    start_on(device);
    EXPECT_EQ(code(client()->password_login(ways[device - 1], PASSWORD)), "");
    EXPECT_EQ(client()->account_id(), account);
  }
  EXPECT_EQ(code(AuthService::refresh_profile()), "");
  EXPECT_TRUE(run([] { return has_deck("Mine"); }));

  // One device too many takes the place of the first.
  start_on(9);
  const QKHttpResult refused = wait(client()->password_login("ann", PASSWORD));
  EXPECT_EQ(refused.error_code(), "INSTALLATION_LIMIT_REACHED");
  const Json& devices = QKAuthClient::installations_of(refused);
  ASSERT_EQ(devices.size(), AccountService::MOST_DEVICES);
  EXPECT_EQ(get_text(devices[0], "lastUsedAt").size(), 10u);
  EXPECT_EQ(code(client()->password_login("ann", PASSWORD, get_text(devices.back(), "id"))), "");
  start_on(0);
  EXPECT_EQ(code(client()->restore_session()), "INSTALLATION_REVOKED");
  EXPECT_EQ(code(client()->guest()), "INSTALLATION_REVOKED");
  client()->reset_installation();
  EXPECT_EQ(code(client()->guest()), "");

  // Nobody can sign in with what is left of the first session: in the store, on the devices, in the log.
  for (const std::string& folder : {_home, _home + "/device0", _home + "/device1"})
    for (const std::string& file : list_files(folder))
      for (const std::string& secret : secrets)
        EXPECT_EQ(read_file(folder + "/" + file).find(secret), std::string::npos) << file;
  remove_log_receiver(receiver);
  for (const std::string& secret : secrets) EXPECT_EQ(log.find(secret), std::string::npos);
}

TEST_F(AccountServiceTest, AGuestWhoHeardNothingOfANewPasswordCanSendItAgain) {
  start_on(0);
  wait(client()->guest());
  const auto add = [&](const std::string& email, const std::string& password, const std::string& name = "ann") {
    return code(QKAccountApi(client()).link_password(email, name, password));
  };
  EXPECT_EQ(add("ann@home.org", PASSWORD) + add("Ann@home.org", PASSWORD, "anna"), "");
  EXPECT_EQ(wait(QKAccountApi(client()).me()).data["username"], "anna") << "the name that was asked for last";
  EXPECT_EQ(add("ann@home.org", "another password"), "INVALID_CREDENTIALS");
  EXPECT_EQ(add("other@home.org", PASSWORD), "INVALID_REQUEST");
}

TEST_F(AccountServiceTest, ANewPlayerWhoHeardNothingOfTheAccountCanCreateItAgain) {
  std::string accounts[2];
  for (std::string& account : accounts) {
    start_on(0);
    EXPECT_EQ(code(client()->register_("ann@home.org", "ann", PASSWORD)), "");
    account = client()->account_id();
    client()->store.close_session();  // as if the answer had never come
  }
  EXPECT_EQ(accounts[0], accounts[1]);
}

TEST_F(AccountServiceTest, AGuestsTutorialPaysTheAccountThatItBecomesOnce) {
  start_on(0);
  EXPECT_FALSE(wait(Economy::keep_tutorial_win())) << "nobody is signed in";
  const auto become = [this](const std::string& name) {
    EXPECT_EQ(code(QKAccountApi(client()).link_password(name + "@home.org", name, PASSWORD)), "");
    EXPECT_EQ(code(AuthService::refresh_profile()), "");
    EXPECT_TRUE(run([] { return Economy::limited(); }));
  };
  wait(client()->guest());
  for (int time = 0; time < 2; ++time) EXPECT_TRUE(wait(Economy::keep_tutorial_win()));
  become("ann");
  EXPECT_TRUE(Economy::tutorial_done());
  EXPECT_EQ(Economy::packs("standard"), 1);
  EXPECT_EQ(ask("POST", "/game/tutorial").status, 404) << "members win theirs on the server";
  const Json missions = get_list(ask("GET", "/game/missions").data, "missions");
  EXPECT_TRUE(std::any_of(missions.begin(), missions.end(), [](const Json& mission) {
    return get_text(mission, "id") == "first_orders.1" && get_text(mission, "state") == "COMPLETED";
  })) << missions.dump();

  start_on(1);
  wait(client()->guest());
  become("bob");
  EXPECT_FALSE(Economy::tutorial_done());
  EXPECT_EQ(Economy::packs("standard"), 0);
}

TEST_F(AccountServiceTest, WhatCannotBeIsRefusedByName) {
  start_on(0);
  EXPECT_EQ(code(client()->register_("ann@home.org", "ann", PASSWORD)), "");
  const struct {
    const char *email, *name, *password, *code;
  } cases[] = {
      {"ann@home.org", "other", "long enough", "EMAIL_ALREADY_REGISTERED"},
      {"bob@home.org", "ANN", "long enough", "USERNAME_ALREADY_TAKEN"},
      {"bob@home.org", "b ob", "long enough", "INVALID_USERNAME_FORMAT"},
      {"bob@home.org", "bob", "short", "WEAK_PASSWORD"},
      {"bob", "bob", "long enough", "INVALID_REQUEST"},
  };
  start_on(1);
  for (const auto& [email, name, password, expected] : cases)
    EXPECT_EQ(code(client()->register_(email, name, password)), expected);
  EXPECT_EQ(code(client()->register_("bob@home.org", "bob", PASSWORD)), "");
  wait(AuthService::refresh_profile());

  EXPECT_EQ(wait(AuthService::change_username("ann", PASSWORD)).result.error_code(), "USERNAME_ALREADY_TAKEN");
  EXPECT_EQ(wait(AuthService::change_username("rob", "wrong")).result.error_code(), "INVALID_CREDENTIALS");
  EXPECT_EQ(wait(AuthService::change_username("rob", PASSWORD)).status, UsernameChange::saved);
  const std::string login = get_text(AuthService::profile["identities"][0], "id");
  EXPECT_EQ(code(QKAccountApi(client()).unlink_identity("nothing", PASSWORD)), "IDENTITY_NOT_FOUND");
  EXPECT_EQ(code(QKAccountApi(client()).unlink_identity(login, PASSWORD)), "LAST_CREDENTIAL");

  // Only the match server may send these requests.
  EXPECT_EQ(ask("GET", "/internal/loadout/" + client()->account_id()).status, 404);
  EXPECT_EQ(code(client()->logout()), "");
  EXPECT_EQ(ask("GET", "/account").error_code(), "UNAUTHENTICATED");
}

TEST(PasswordKeeperTest, AGuessCostsWhoeverStoleTheFileMuchMemory) {
  PasswordKeeper keeper;
  std::string stored;
  keeper.store(PASSWORD, [&](const std::string& form) { stored = form; });
  for (; !keeper.is_idle(); keeper.tell()) usleep(1000);
  EXPECT_NE(stored.find("$argon2id$v=19$m=65536,t=2,"), std::string::npos) << stored;
}

TEST_F(AccountServiceTest, GuessingPasswordsEndsAfterTenAndShutsOnlyStrangersOut) {
  start_on(0);
  EXPECT_EQ(code(client()->register_("ann@home.org", "ann", PASSWORD)), "");
  wait(client()->logout());
  start_on(1);
  for (const char* name : {"ann", "nobody"}) {
    for (size_t i = 0; i < AccountService::MOST_WRONG_PASSWORDS; ++i)
      EXPECT_EQ(code(client()->password_login(name, "a guess")), "INVALID_CREDENTIALS");
    EXPECT_EQ(code(client()->password_login(name, PASSWORD)), "RATE_LIMITED");
  }
  start_on(0);
  EXPECT_EQ(code(client()->password_login("ann", PASSWORD)), "") << "where she was signed in before";
  start_on(1);
  run([] { return false; }, 100, AccountService::WRONG_SECONDS / 100);
  EXPECT_EQ(code(client()->password_login("ann", PASSWORD)), "");
}

// Strangers, whose guesses wait for each other, players on devices they have used before, and one who is both.
TEST(PasswordKeeperTest, TheKnownComeBeforeStrangersAndNobodyTakesAllPlaces) {
  PasswordKeeper keeper(PasswordKeeper::LEAST_MEMORY);
  // It is at work on this one, which takes long, until all have asked.
  const std::string costly = "$argon2id$v=19$m=65536,t=2,p=1$" + std::string(22, 'A') + "$" + std::string(43, 'A');
  keeper.check("a guess", costly, [](bool) {}, {"0"});
  std::string order;
  const auto fill_from = [&](const PasswordKeeper::Asker& asker, char sign) {
    while (!keeper.is_full(asker))
      keeper.check(
          "a guess", "", [&order, sign](bool) { order += sign; }, asker);
  };
  fill_from({"1"}, 's');
  fill_from({"1", true}, 'k');
  const PasswordKeeper::Asker her{"2", true};
  ASSERT_FALSE(keeper.is_full(her));
  keeper.check(
      PASSWORD, "", [&](bool) { order += 'h'; }, her);
  for (; !keeper.is_idle(); keeper.tell()) usleep(100);
  EXPECT_EQ(std::count(order.begin(), order.end(), 's'), static_cast<int>(PasswordKeeper::MOST_WAITING / 3));
  EXPECT_LT(order.find('h'), order.size() / 4);
  EXPECT_LT(order.rfind('k'), order.rfind('s'));
}

TEST(PasswordKeeperTest, TwoOfOneHouseDoNotWaitUntilNobodyElseComes) {
  for (const bool known : {false, true}) {  // whether those who keep coming are known
    PasswordKeeper keeper(PasswordKeeper::LEAST_MEMORY);
    int home = 2, others = 0;
    const auto others_come = [&] {
      while (!keeper.is_full({"", known})) keeper.check(PASSWORD, "", [](bool) {}, {std::to_string(++others), known});
    };
    others_come();
    for (int i = 0; i < 2; ++i) keeper.check(PASSWORD, "", [&](bool) { --home; }, {"home"});
    while (home > 0 && others < 5000) {
      keeper.tell();
      others_come();
    }
    EXPECT_EQ(home, 0) << known;
  }
}

TEST_F(AccountServiceTest, StrangersCannotFillTheDisk) {
  const std::string megabyte(1'000'000, 'x');
  const auto ask_as = [&](const std::string& address, std::string method, std::string path, Json body,
                          const std::string& token = "") {
    PageReply reply;
    service->take(
        {std::move(method), std::move(path), "", {{"authorization", "Bearer " + token}}, write_json(body), address},
        [&](PageReply given) { reply = std::move(given); });
    service->commit();
    return reply;
  };
  int stored = 0, told = 0;
  for (int64_t guest = 1; guest < 20; ++guest) {
    const PageReply opened = ask_as("203.0.113.1", "POST", "/auth/guest", {{"installationId", std::to_string(guest)}});
    const std::string token = get_text(parse_json(opened.body), "accessToken");
    const Json decks = {{"value", {{"decks", megabyte}}}, {"version", 0}};
    stored += ask_as("203.0.113.1", "PUT", "/player/data/decks", decks, token).status == 200;
  }
  EXPECT_EQ(stored, 8);
  const Json batch = {{"events", {std::string(100'000, 'x')}}};
  for (int i = 0; i < 100; ++i) told += ask_as("203.0.113.2", "POST", "/game/telemetry", batch).status == 200;
  EXPECT_EQ(told, 78);
  EXPECT_EQ(ask_as("203.0.113.2", "POST", "/game/telemetry", batch).status, 429);
  EXPECT_EQ(ask_as("203.0.113.3", "POST", "/game/telemetry", batch).status, 200);
  set_unix_time(START - Allowance::SECONDS);  // the machine's clock was wrong
  EXPECT_EQ(ask_as("203.0.113.3", "POST", "/game/telemetry", batch).status, 200);
}

TEST(AllowanceTest, WhoeverTakesAllTheyCanLeavesRoomForNewcomers) {
  constexpr size_t KILOBYTE = 1 << 10;
  constexpr double NOW = 1000, LATER = NOW + Allowance::SECONDS / 2;
  Allowance allowance;
  const auto pour = [&](const std::string& address, double now) {  // until it is refused
    size_t taken = 0;
    while (allowance.spend(address, KILOBYTE, now)) taken += KILOBYTE;
    return taken >> 20;  // megabytes
  };
  EXPECT_EQ(pour("203.0.113.1", NOW), 7);
  EXPECT_EQ(pour("2001:db8::1", NOW), 7);
  EXPECT_EQ(pour("2001:db8:0:7::2", NOW), 0) << "the same customer";
  EXPECT_EQ(pour("203.0.113.1", LATER), 4);
  size_t all = 0;
  for (int i = 1; i <= 100; ++i) all += pour("198.51.100." + std::to_string(i), LATER);
  EXPECT_GT(all, 180);
  EXPECT_TRUE(allowance.spend("192.0.2.1", 200 * KILOBYTE, LATER));
  EXPECT_EQ(pour("203.0.113.9", NOW + 2 * Allowance::SECONDS), 7);
}

TEST_F(AccountServiceTest, AProvidersPageAndSteamOpenAccountsToo) {
  start_on(0);
  QKOAuthFlow flow(client());
  std::string name = "ann";
  flow.opener = [&](const std::string& url) {
    EXPECT_TRUE(QKOAuthFlow::is_openable(url));
    scope.start([](std::string url, std::string name) -> Task<> {
      HttpRequest form{"POST", url, {{"Content-Type", "text/plain"}}, "name=" + name + "\r\n"};
      const HttpReply reply = co_await http(form);
      EXPECT_EQ(reply.status, 200);
    }(url, name));
  };
  EXPECT_EQ(code(flow.run("google", 60)), "FEATURE_DISABLED");
  EXPECT_EQ(code(flow.run("stub", 60)), "");
  wait(AuthService::refresh_profile());
  const std::string ann = client()->account_id();
  EXPECT_EQ(AuthService::identity_email(), "ann@example.com");
  run([] { return !Economy::collection().empty(); });
  EXPECT_FALSE(Economy::name_confirmed());  // nobody chose it
  EXPECT_TRUE(wait(Economy::confirm_name()).ok);
  EXPECT_TRUE(Economy::name_confirmed());

  start_on(1);
  EXPECT_EQ(code(sign_in_with_steam()), "");
  EXPECT_NE(client()->account_id(), ann);
  QKOAuthFlow second(client());
  second.opener = flow.opener;
  EXPECT_EQ(code(second.run("stub", 60, "link")), "SOCIAL_IDENTITY_CONFLICT");
  name = "bob";
  EXPECT_EQ(code(second.run("stub", 60, "link")), "");
  EXPECT_EQ(get_list(ask("GET", "/account").data, "identities").size(), 2u);
}

// Signing in with Steam shows no list of devices, so the least recently used one makes room, and may come back.
TEST_F(AccountServiceTest, WithSteamTheLastUsedDevicesStay) {
  for (int device = 0; device <= static_cast<int>(AccountService::MOST_DEVICES); ++device) {
    start_on(device);
    EXPECT_EQ(code(sign_in_with_steam()), "");
    advance(10, 1);
  }
  start_on(0);
  EXPECT_EQ(code(client()->restore_session()), "INSTALLATION_REVOKED");
  EXPECT_EQ(code(sign_in_with_steam()), "");
}

TEST_F(AccountServiceTest, AValueIsStoredOnTheVersionThatItChanges) {
  start_on(0);
  wait(client()->guest());
  const auto put = [&](int value, int64_t version) {
    const QKHttpResult result = ask("PUT", "/player/data/looks", {{"value", {{"n", value}}}, {"version", version}});
    return result.is_success() ? get_int(result.data, "version") : -result.status;
  };
  EXPECT_EQ(ask("GET", "/player/data/looks").data, Json({{"value", Json::object()}, {"version", 0}}));
  EXPECT_EQ(put(1, 0), 1);
  EXPECT_EQ(put(2, 1), 2);
  EXPECT_EQ(put(1, 0), 1);  // its first answer was lost
  EXPECT_EQ(put(3, 0), -409);
  EXPECT_EQ(put(3, INT64_MAX), -409);
  EXPECT_EQ(ask("GET", "/player/data/looks").data, Json({{"value", {{"n", 2}}}, {"version", 2}}));
}

TEST_F(AccountServiceTest, APurchaseWhoseAnswerIsLostIsPaidOnce) {
  std::string ann;
  prepare([&](AccountStore& store) {
    GamePlayer player = GameService().new_member();
    player.dust = 5000;
    ann = add_member(store, "ann", player);
  });
  start_on(0);
  go_on_as("ann", ann);
  wait(Economy::refresh());
  ASSERT_EQ(Economy::dust(), 5000);
  static int lost;
  lost = 0;
  QKHttpClient::transport = [](HttpRequest request) -> Task<HttpReply> {
    const bool loses = request.method == "POST" && lost++ == 0;
    HttpReply reply = co_await http(std::move(request));
    if (loses) reply = HttpReply();
    co_return reply;
  };
  const std::string item = crafted_item();
  EXPECT_TRUE(wait(Economy::craft(item)).ok);
  EXPECT_EQ(lost, 2);
  EXPECT_EQ(Economy::dust(), 5000 - price("craft", item));
  EXPECT_EQ(Economy::copies(item), 1);
}

// Two members who own everything, and the matches that they ask for.
class MembersMatchTest : public AccountServiceTest {
 protected:
  struct Player : RemoteSession {
    void cut() { _socket.close(); }
  };
  void add_both(const GamePlayer& player) {
    prepare([&](AccountStore& store) {
      GamePlayer owner = player;
      for (const std::string& item : ProgressionData::published_items()) owner.items[item].copies = 4;
      for (int i = 0; i < 2; ++i) ids[i] = add_member(store, i == 0 ? "ann" : "bob", owner);
    });
  }
  void connect(int player, const std::string& token, std::string_view mode, const std::string& code = "") {
    Protocol::Hello hello = RemoteSession::own_hello(token, mode, code);
    hello.deck = rival_deck(player, 1);
    ASSERT_TRUE(players[player].emplace().connect_to_server("ws://127.0.0.1:" + std::to_string(port), hello));
  }
  template <class Until>
  bool play(Until until) {
    return run([&] {
      for (auto& player : players) {
        if (!player) continue;
        player->poll();
        player->drain();
      }
      return until();
    });
  }

  std::string ids[2];
  std::optional<Player> players[2];
};

// Two members play for their rank: what each owns decides what it may bring, and both hear of the result.
TEST_F(MembersMatchTest, MatchesKnowWhatMembersOwnAndTellHowTheyEnded) {
  options.to_everybody = true;  // then the own machine has another address
  GamePlayer player = GameService().new_member();
  player.level = 5;
  add_both(player);
  connect(0, "token of ann", Protocol::MODE_RANKED);
  connect(1, "token of bob", Protocol::MODE_RANKED);
  ASSERT_TRUE(play([&] { return players[0]->started && players[1]->started; }));

  // A player may return to a match with a newer token, or with the one that began it.
  start_on(0);
  go_on_as("ann", ids[0]);
  for (const std::string& newer : {client()->store.access_token, std::string()}) {
    players[0]->token_refresher = [newer] { return newer; };
    players[0]->cut();
    ASSERT_TRUE(play([&] { return players[0]->is_reconnecting; }));
    ASSERT_TRUE(play([&] { return !players[0]->is_reconnecting; }));
    EXPECT_TRUE(players[0]->errors.empty());
    wait(client()->refresh());  // ends the newer one
  }
  server->match_of("token of bob")->state.turn = 3;
  players[1]->forfeit(0);
  ASSERT_TRUE(play([&] { return link.reports_sent == 1; }));

  wait(Economy::refresh_leaderboard());
  const Json& ladder = get_list(Economy::leaderboard, "players");
  ASSERT_EQ(ladder.size(), 2u);
  EXPECT_EQ(get_text(ladder[0], "name"), "ann");
  EXPECT_EQ(get_int(ladder[0], "wins"), 1);
  EXPECT_EQ(get_int(ladder[1], "losses"), 1);

  // Two games of one player that ask at once get one match, and the last one keeps it.
  for (int player : {0, 1}) connect(player, "token of bob", Protocol::MODE_TUTORIAL);
  EXPECT_TRUE(play([&] { return players[0]->started || players[1]->started; }));
  EXPECT_TRUE(play([&] { return players[0]->is_closed() != players[1]->is_closed(); }));

  // A guest plays with any deck, but not for a rank; a member only with what it owns.
  start_on(1);
  wait(client()->guest());
  connect(0, client()->store.access_token, Protocol::MODE_RANKED);
  EXPECT_TRUE(play([&] { return players[0]->failure_code == "ranked_locked"; }));
  connect(0, client()->store.access_token, Protocol::MODE_QUICK);
  EXPECT_TRUE(play([&] { return players[0]->queued; }));
  start_on(2);
  wait(client()->register_("eve@home.org", "eve", PASSWORD));
  connect(1, client()->store.access_token, Protocol::MODE_QUICK);
  EXPECT_TRUE(play([&] { return players[1]->failure_code == "bad_deck"; }));
}

TEST_F(MembersMatchTest, TheCampaignIsFoughtInItsOrder) {
  const std::vector<ConquestNode> path = ConquestPath::nodes();
  GamePlayer player = GameService().new_member();
  player.campaign = {{path[0].challenge, 1}};
  add_both(player);
  connect(0, "token of ann", Protocol::MODE_PVE, path[2].challenge);
  ASSERT_TRUE(play([&] { return !players[0]->failure.empty(); }));
  EXPECT_EQ(players[0]->failure_code, "challenge_locked");
  EXPECT_EQ(players[0]->failure, tr("path.locked_s", tr(ConquestPath::text_key(path[1], "name"))));
  connect(0, "token of ann", Protocol::MODE_PVE, path[1].challenge);
  EXPECT_TRUE(play([&] { return players[0]->started; }));
}

// The last turn may still be playing on both screens.
TEST_F(MembersMatchTest, AServerThatEndsRecordsWhatIsDecided) {
  add_both(GameService().new_member());
  connect(0, "token of ann", Protocol::MODE_QUICK);
  connect(1, "token of bob", Protocol::MODE_QUICK);
  ASSERT_TRUE(play([&] { return players[0]->started && players[1]->started; }));
  BattleState& match = server->match_of("token of ann")->state;
  server->wind_up();
  EXPECT_FALSE(link.is_reporting()) << "nobody has won yet";
  match.turn = 9;
  advance(60, 1);  // a shorter match pays nothing
  match.forfeit(1 - players[0]->seat);
  server->wind_up();
  EXPECT_TRUE(link.is_reporting());
  ASSERT_TRUE(run([&] { return !link.is_reporting(); }));
  start_on(0);
  go_on_as("ann", ids[0]);
  wait(Economy::refresh());
  EXPECT_EQ(Economy::gold(), GameService().new_member().gold + 20);
}

// While it exists, no file can grow.
struct FullDisk {
  FullDisk() {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit nothing{0, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &nothing);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &usual); }
  rlimit usual{};
};

TEST_F(MembersMatchTest, ResultsWaitUntilTheDiskHasRoomAndPayOnce) {
  add_both(GameService().new_member());
  const std::string file = user_path("results");
  const auto report = [&](ProgressionLink& from, const char* match) {
    from.report({{"matchId", match},
                 {"mode", Protocol::MODE_QUICK},
                 {"winner", 0},
                 {"turns", 9},
                 {"seconds", 600},
                 {"seats", {{{"account", ids[0]}}, {{"account", ids[1]}}}}});
  };
  {
    ProgressionLink before{link.base_url, SECRET};
    before.keep_results_in(file);
    const FullDisk full;
    for (const char* match : {"first", "second", "third"}) report(before, match);
    run([] { return false; }, 60, 1);
    EXPECT_EQ(before.reports_sent + before.reports_failed, 0);
  }
  link.keep_results_in(file);  // after a restart
  report(link, "second");
  ASSERT_TRUE(run([&] { return !link.is_reporting(); }));
  EXPECT_FALSE(file_exists(file));
  start_on(0);
  go_on_as("ann", ids[0]);
  wait(Economy::refresh());
  EXPECT_EQ(Economy::gold(), GameService().new_member().gold + 3 * 20);
  EXPECT_EQ(get_text(Economy::last_match, "match"), "third");
}

// Power cuts in the middle of purchases. A request without an answer is repeated with the same id.
TEST_F(AccountServiceTest, NothingIsPaidTwiceWhenTheServiceIsKilled) {
  const char* wanted = std::getenv("QUILLMARK_PURCHASES");
  const int purchases = wanted ? std::atoi(wanted) : 150;
  constexpr int DUST = 1'000'000, COPIES = 1000;
  const std::string item = crafted_item();
  prepare([&](AccountStore& store) {
    GamePlayer player = GameService().new_member();
    player.dust = DUST;
    player.items[item].copies = COPIES;
    add_member(store, "ann", player);
  });
  server.reset();
  service.reset();
  std::optional<OtherProcess> other;
  const auto start = [&] {
    other.emplace([&] {
      start_server();
      for (;;) server->step(20);
    });
  };
  start();
  Rng rng(3);
  const auto ask = [&](std::string method, std::string path, Json body, bool may_kill) {
    for (;;) {
      HttpRequest request{method,
                          "http://127.0.0.1:" + std::to_string(port) + path,
                          {{"Authorization", "Bearer token of ann"}},
                          body.is_null() ? "" : write_json(body)};
      std::optional<HttpReply> reply;
      scope.start([](HttpRequest request, std::optional<HttpReply>& reply) -> Task<> {
        reply = co_await http(request);
      }(request, reply));
      const bool kills = std::exchange(may_kill, false) && rng.chance(0.5);  // then it is given time to start
      for (int left = kills ? rng.range(0, 12) : -1; !reply; --left) {
        if (left == 0) start();  // which ends the old one first
        usleep(500);
        advance(0.001, 0.001);
      }
      if (reply->status == 200) return parse_json(reply->body);
    }
  };
  int dust = DUST, copies = COPIES;
  for (int i = 0; i < purchases; ++i) {
    const bool crafts = rng.chance(0.5);
    const Json body = {{"opId", std::to_string(i)}, {"item", item}, {"count", 1}};
    ask("POST", crafts ? "/game/collection/craft" : "/game/collection/convert", body, true);
    dust += crafts ? -price("craft", item) : price("convert", item);
    copies += crafts ? 1 : -1;
  }
  const Json owned = ask("GET", "/game/collection", nullptr, false);
  EXPECT_EQ(get_int(owned, "dust"), dust);
  EXPECT_EQ(get_int(get_record(get_record(owned, "items"), item), "copies"), copies);
}

TEST_F(AccountServiceTest, AnswersAndTelemetryAreKeptForAWhile) {
  constexpr int64_t NOW = 1'000'000'000, MANY = 2 * AccountStore::MOST_REMOVED - 1;
  const std::string file = user_path("kept.db");
  {
    AccountStore store;
    ASSERT_EQ(store.open(file), "");
    for (int64_t i = 0; i < MANY; ++i) {
      store.keep("ann", std::to_string(i), {}, NOW - AccountStore::ANSWER_SECONDS - 1);
      store.add_telemetry(NOW - AccountStore::TELEMETRY_SECONDS - 1, "old");
    }
    store.keep("ann", "young", {}, NOW - AccountStore::ANSWER_SECONDS);
    store.add_telemetry(NOW - AccountStore::TELEMETRY_SECONDS, "young");
    store.remove_old(NOW);
    ASSERT_TRUE(store.commit());
  }
  const auto left = [&] {
    Database data;
    EXPECT_EQ(data.open(file, AccountStore::schema()), "");
    Database::Rows rows = data.read("SELECT (SELECT COUNT(*) FROM answer), (SELECT COUNT(*) FROM telemetry)");
    EXPECT_TRUE(rows.next());
    return std::pair(rows.number(0), rows.number(1));
  };
  constexpr int64_t REST = MANY - AccountStore::MOST_REMOVED + 1;
  EXPECT_EQ(left(), std::pair(REST, REST)) << "a few at a time";
  {
    AccountStore store;
    ASSERT_EQ(store.open(file), "");
    store.remove_old(NOW);
    EXPECT_TRUE(store.answer("ann", "young"));
    ASSERT_TRUE(store.commit());
  }
  EXPECT_EQ(left(), std::pair(int64_t{1}, int64_t{1}));
}

TEST_F(AccountServiceTest, AFileThatMayOnlyBeReadIsCalledThat) {
  const std::string path = user_path("guarded.db");
  ASSERT_EQ(AccountStore().open(path), "");
  chmod(path.c_str(), 0444);
  chmod(user_path().c_str(), 0755);
  constexpr uid_t NOBODY = 65534;
  const bool root = geteuid() == 0;  // who may write everything
  if (root) ASSERT_EQ(seteuid(NOBODY), 0);
  const std::string problem = AccountStore().open(path);
  if (root) ASSERT_EQ(seteuid(0), 0);
  EXPECT_EQ(problem, path + " is read-only");
}

TEST_F(AccountServiceTest, ASecondServerIsToldThatTheFileIsInUse) {
  const std::string path = user_path("shared.db");
  AccountStore first, second;
  ASSERT_EQ(first.open(path), "");
  EXPECT_NE(second.open(path).find("is in use"), std::string::npos);
}

TEST_F(AccountServiceTest, AStoreIsRaisedAfterACopyAndNeverLowered) {
  const std::string path = user_path("old.db");
  const Database::Schema old = {"CREATE TABLE card (name TEXT)"};
  const Database::Schema raised = {old[0], "ALTER TABLE card ADD cost INTEGER; UPDATE card SET cost = 3"};
  {
    Database data;
    ASSERT_EQ(data.open(path, old), "");
    data.write("INSERT INTO card VALUES (?)", {"Ember"});
    EXPECT_TRUE(data.commit());
    data.write("INSERT INTO card VALUES (?)", {"Frost"});
    data.write("INSERT INTO nowhere VALUES (1)");
    EXPECT_FALSE(data.commit());  // which also undoes the writes that went well
  }
  {
    Database data;
    ASSERT_EQ(data.open(path, raised), "");
    Database::Rows rows = data.read("SELECT name, cost FROM card");
    ASSERT_TRUE(rows.next());
    EXPECT_EQ(rows.text(0) + std::to_string(rows.number(1)), "Ember3");
    EXPECT_FALSE(rows.next());
  }
  Database copy, refused;
  EXPECT_NE(refused.open(path, old), "");
  ASSERT_EQ(copy.open(path + ".1", old), "");
  EXPECT_TRUE(copy.read("SELECT name FROM card").next());
}

}  // namespace
}  // namespace qm
