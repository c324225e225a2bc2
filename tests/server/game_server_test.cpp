#include "server/game_server.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <optional>

#include "core/player/match_config.h"
#include "core/player/progression_data.h"
#include "server/rivals.h"
#include "support/fixture.h"
#include "support/own_port.h"

namespace qm {
namespace {

// A client whose connection the test can cut: closed, or silently, so that the server does not notice.
struct Player : RemoteSession {
  explicit Player(std::string token) : token(std::move(token)) {}
  void connect(int port, std::string_view mode = "quick", std::string code = "", bool only_back = false) {
    Protocol::Hello hello = own_hello(token, mode, std::move(code));
    hello.only_back = only_back;
    hello.deck = rival_deck(token.back() % 2, 1);
    hello.board = "duo";
    ASSERT_TRUE(connect_to_server("ws://127.0.0.1:" + std::to_string(port), hello));
  }
  void cut(bool silently) {
    _good_url = std::exchange(_url, "ws://127.0.0.1:1");
    if (silently) _lost.push_back(std::move(_socket));
    _socket = WebSocket();
  }
  void mend() { _url = _good_url; }
  bool is_asking_back() const { return is_reconnecting && _socket.state() == WebSocket::State::open; }

  const std::string token;
  bool plays = true;  // orders, locks in and watches by itself
  std::string doing;  // the step at which it stands still: "hand", "plan", "ready", "play", "watch" or "played"
  std::string stop_at;
  Rng rng{7};

  // One frame of the battle screen.
  void frame() {
    poll();
    if (_shown) return _watch();
    while (has_updates() && !_shown) {
      Update update = take_update();
      if (update.kind == Update::Kind::events && update.turn >= 0) {
        _shown = std::move(update);
        _ready = false;
        return _watch();
      }
      apply_update(update);
    }
    if (!plays || !state) return;
    if (phase == "mulligan" && _halt("hand")) mulligan(seat, {0});
    if (!can_program(seat)) return;
    const std::vector<Wish> allowed = wishes(*this, seat, rng);
    if (_ordered != state->turn && !allowed.empty()) {
      _ordered = state->turn;
      program_order(seat, allowed[0].hand_index, allowed[0].slot, allowed[0].side, {}, {});
      _halt("plan");
    } else if (_halt("plan")) {
      lock_in(seat);
    }
  }

 private:
  bool _halt(std::string_view step) {
    if (stop_at == step) doing = step;
    return stop_at != step;
  }
  void _watch() {
    if (!_ready && !_halt("ready")) return;
    if (!_ready) send_ready(_shown->turn);
    _ready = true;
    if (play_turn < _shown->turn && !over_received) return (void)_halt("play");
    if (!_halt("watch") || !_halt("played")) return;
    apply_update(*_shown);
    send_played(_shown->turn);
    _shown.reset();
  }

  std::string _good_url;
  std::vector<WebSocket> _lost;
  std::optional<Update> _shown;
  bool _ready = false;
  int _ordered = 0;
};

struct GameServerTest : Fixture {
  GameServerTest() { start_server(); }
  void start_server() {
    server.emplace(GameServer::Options{.anonymous = true});
    ASSERT_EQ(server->open(port), port);
  }
  static std::string guest(char last) { return "guest-" + std::string(23, '0') + last; }

  // Runs clients and server until `until` holds, for at most `most_seconds` of the test's clocks.
  template <class Until>
  bool run(Until until, double most_seconds = 20, double frame = 0.05) {
    for (double passed = 0; passed < most_seconds; passed += frame) {
      for (int i = 0; i < 3; ++i) {
        if (server) server->step(0);
        for (Player* player : players) player->frame();
      }
      if (until()) return true;
      advance(frame, frame);
    }
    return false;
  }
  void pair() {
    a.connect(port);
    b.connect(port);
    ASSERT_TRUE(run([&] { return a.started && b.started; }));
  }
  bool plays_on() {  // both plan a turn that neither has seen yet
    const int turn = std::max(a.state->turn, b.state->turn);
    return run([&] { return (a.state->turn > turn && b.state->turn > turn) || (a.ended && b.ended); }, 200, 0.2);
  }

  const OwnPort port;
  std::optional<GameServer> server;
  Player a{guest('1')}, b{guest('2')};
  std::vector<Player*> players = {&a, &b};
};

TEST_F(GameServerTest, TwoWhoSearchPlayAMatchToItsEnd) {
  pair();
  EXPECT_EQ(a.state->layout->id, "duo");
  EXPECT_TRUE(run([&] { return a.ended && b.ended; }, 5000, 0.5));
  EXPECT_EQ(a.state->winner, b.state->winner);
  EXPECT_TRUE(a.errors.empty() && b.errors.empty());
}

TEST_F(GameServerTest, WhoHasSeenTheEndIsFreeWhileTheRivalStillWatches) {
  pair();
  const BattleState& match = server->match_of(a.token)->state;
  while (!match.is_over()) {
    b.stop_at = b.doing = "";
    ASSERT_TRUE(run([&] { return b.phase == "planning"; }, 200, 0.2));
    b.stop_at = "watch";
    ASSERT_TRUE(run([&] { return b.doing == "watch"; }, 200, 0.2));
  }
  ASSERT_TRUE(run([&] { return a.ended; }));
  a.close();
  Player again(a.token);
  players = {&b, &again};
  again.connect(port);
  EXPECT_TRUE(run([&] { return again.queued; }, 3));
  EXPECT_FALSE(b.ended);
  b.stop_at = "";
  EXPECT_TRUE(run([&] { return b.ended; }));

  Player restarted(b.token);  // a guest's game, closed before it showed the result
  b.cut(false);
  players = {&restarted};
  restarted.connect(port, "quick", "", true);
  ASSERT_TRUE(run([&] { return restarted.ended; }));
  EXPECT_EQ(restarted.state->winner, b.state->winner);
}

TEST_F(GameServerTest, AFriendJoinsByCodeAndWhoLeavesLoses) {
  a.connect(port, "create");
  ASSERT_TRUE(run([&] { return !a.code.empty(); }));
  b.connect(port, "join", a.code);
  ASSERT_TRUE(run([&] { return a.started && b.started; }));
  b.forfeit(0);
  EXPECT_TRUE(run([&] { return a.ended && b.ended; }));
  EXPECT_EQ(a.state->winner, a.seat);
}

TEST_F(GameServerTest, WhoLeavesTheQueueOrWaitsTooLongHearsOfIt) {
  a.connect(port);
  ASSERT_TRUE(run([&] { return a.queued; }));
  Player twin(a.token);
  players.push_back(&twin);
  twin.connect(port);
  EXPECT_TRUE(run([&] { return twin.failure_code == "already_waiting"; }));
  a.leave_queue();
  EXPECT_TRUE(run([&] { return a.queue_result == "left"; }));
  b.connect(port);
  EXPECT_TRUE(run([&] { return b.queue_result == "timeout"; }, 130, 1));
  EXPECT_EQ(a.failure + b.failure, "");
}

TEST_F(GameServerTest, WhoseRivalLeavesInTheSameMomentLooksOn) {
  a.connect(port);
  ASSERT_TRUE(run([&] { return a.queued; }));
  WebSocket socket;
  socket.connect("ws://127.0.0.1:" + std::to_string(port));
  ASSERT_TRUE(run([&] { return socket.poll(), socket.state() == WebSocket::State::open; }));
  Protocol::Hello hello{guest('3'), rival_deck(1, 1)};
  hello.board = "duo";
  socket.send(Protocol::encode(Protocol::hello(hello)));
  socket.poll();
  a.leave_queue();
  a.poll();
  ASSERT_TRUE(run([&] { return a.queue_result == "left"; }));
  b.connect(port);
  EXPECT_TRUE(run([&] { return socket.poll(), b.started; }));
}

TEST_F(GameServerTest, TheComputerPlaysChallengesAndTheTutorial) {
  a.connect(port, "tutorial");
  b.connect(port, "pve", ProgressionData::challenges()[0]);
  ASSERT_TRUE(run([&] { return a.started && b.started; }));
  EXPECT_TRUE(plays_on());

  b.cut(false);  // the program is gone, and a new one asks for something else
  Player again(b.token);
  players = {&a, &again};
  again.connect(port);
  ASSERT_TRUE(run([&] { return again.started; }));
  EXPECT_EQ(again.challenge(), ProgressionData::challenges()[0]);
}

// A player who is cut off at any step can return to the match, even if the server hasn't noticed, or if the game itself
// was restarted.
TEST_F(GameServerTest, AShortBreakIsAPause) {
  constexpr double MOST = HostedMatch::PLANNING_SECONDS / 2;  // no clock has to lock anybody in
  for (const std::string step : {"hand", "plan", "ready", "play", "watch", "played"})
    for (const bool silently : {false, true}) {
      SCOPED_TRACE(step + (silently ? " silently" : ""));
      Player first(guest('3')), second(guest('4'));
      players = {&first, &second};
      first.connect(port);
      second.connect(port);
      first.stop_at = step;
      if (step == "play") second.stop_at = "ready";  // so that there is somebody to wait for
      ASSERT_TRUE(run([&] { return first.doing == step; }, 200));
      first.cut(silently);
      run([] { return false; }, 5);
      first.stop_at = second.stop_at = "";
      first.mend();
      ASSERT_TRUE(run([&] { return !first.is_reconnecting; }));
      const int turn = first.state->turn;
      EXPECT_TRUE(run([&] { return first.state->turn > turn + 1 && second.state->turn > turn + 1; }, MOST, 0.2));

      first.cut(false);  // the program is gone
      Player again(first.token);
      players = {&again, &second};
      run([] { return false; }, 1);
      again.connect(port);
      ASSERT_TRUE(run([&] { return again.started; }));
      const int then = again.state->turn;
      EXPECT_TRUE(
          run([&] { return (again.state->turn > then && second.state->turn > then) || again.ended; }, MOST, 0.2));
      second.forfeit(0);
      EXPECT_TRUE(run([&] { return again.ended && second.ended; }, 400, 0.2));
    }
}

// A quick player gives orders, changes them and locks in before the server has answered, and may even lose the
// connection meanwhile. All of it counts, for the cards that were meant.
TEST_F(GameServerTest, OrdersThatOvertakeTheAnswersCountAsTheyWereMeant) {
  a.plays = b.plays = false;
  pair();
  Rng& rng = a.rng;
  Cards cards = CardDB::load_cards();
  std::erase_if(cards, [](CardRef card) { return card->evolutions.empty() && !card->is_module(); });
  BattleState& match = server->match_of(a.token)->state;
  PlayerState& seat = match.players[a.seat];
  const auto enrich = [&] {
    for (PlayerState& player : match.players) player.life_hp[player.life_index] = 99;
    for (Unit& unit : seat.field) unit = nullptr;
    seat.hand.resize(8);
    for (CardRef& card : seat.hand) card = cards[rng.range(0, static_cast<int>(cards.size()) - 1)];
    seat.hand[2] = seat.hand[4] = CardDB::card_named("Standing Orders");  // draws as soon as the server hears of it
    seat.mana = 30;
    seat.essence = {4, 4, 4, 4};
    seat.essence_unassigned = 2;
  };
  const auto told = [](const Orders& orders) {
    std::string text;
    for (const Order& order : orders)
      text += fill("%s %s at %d of %d for %s %s\n",
                   {text_of(order.kind), order.card->name, order.slot, order.target_side,
                    write_json(essence_record(order.essence)), order.route ? order.route->id : ""});
    return text;
  };
  MatchSession& session = a;
  const auto give_one = [&] {
    const int orders = static_cast<int>(a.state->players[a.seat].orders.size()), chance = rng.range(0, 9);
    const int order = rng.range(0, std::max(orders - 1, 0)), slot = rng.range(0, a.state->field_size() - 1);
    if (chance == 0) return session.cancel_order(a.seat, order);
    if (chance == 1) return session.retarget_order(a.seat, order, slot).empty();
    if (chance == 2) return session.assign_essence(a.seat, {EssenceKind::red}).empty();
    for (const EvolutionOption& option : session.evolution_options(a.seat, slot))
      if (chance < 6 && session.program_evolution(a.seat, slot, option.route->id).empty()) return true;
    const std::vector<Wish> allowed = wishes(a, a.seat, rng);
    return !allowed.empty() &&
           session.program_order(a.seat, allowed[0].hand_index, allowed[0].slot, allowed[0].side).empty();
  };

  int given = 0;
  for (Player* player : players) player->mulligan(0, {});
  for (int turn = 0; turn < 15 && !match.is_over() && !HasFailure(); ++turn) {
    enrich();
    ASSERT_TRUE(run([&] { return a.phase == "planning" && !a.state->players[a.seat].locked; }, 100));
    if (turn == 0) a.mulligan(0, {0});  // too late
    for (int i = rng.range(1, 12); i > 0; --i) {
      given += give_one();
      if (rng.range(0, 2) == 0) server->step(0), a.frame();
    }
    if (rng.range(0, 2) == 0) a.cut(rng.range(0, 1) == 0), a.mend();
    const std::string meant = told(a.state->players[a.seat].orders);
    a.lock_in(a.seat);
    EXPECT_FALSE(give_one()) << "after the lock-in";
    ASSERT_TRUE(run([&] { return seat.locked; }));
    EXPECT_EQ(told(seat.orders), meant);
    if (turn == 0) a.notice.clear();  // tells about the hand
    EXPECT_EQ(a.notice, "");
    b.lock_in(b.seat);
    ASSERT_TRUE(run([&] { return a.phase == "playback" || a.ended; }));
  }
  EXPECT_GT(given, 30);
}

// As when the connection breaks while a card is dragged
TEST_F(GameServerTest, AnOrderGivenDuringTheReturnCountsOnce) {
  a.plays = b.plays = false;
  pair();
  PlayerState& seat = server->match_of(a.token)->state.players[a.seat];
  seat.hand = Cards(4, CardDB::card_named("Field Medic"));
  seat.mana = 30;
  for (Player* player : players) player->mulligan(0, {});
  ASSERT_TRUE(run([&] { return a.can_program(a.seat); }));
  a.cut(false), a.mend();
  for (a.frame(); a.is_reconnecting && !a.is_asking_back(); advance(0.1, 0.1)) server->step(0), a.frame();
  EXPECT_EQ(a.program_order(a.seat, 0, 0, a.seat, {}, {}), "");
  run([] { return false; }, 2);
  EXPECT_EQ(seat.orders.size(), 1u);
  EXPECT_EQ(a.notice, "");
}

// As when the line stalls for half a minute while the time runs out
TEST_F(GameServerTest, WhatWasMeantForTheLastTurnDoesNotCountInTheNext) {
  a.plays = b.plays = false;
  pair();
  BattleState& match = server->match_of(a.token)->state;
  PlayerState& seat = match.players[a.seat];
  seat.hand = Cards(4, CardDB::card_named("Field Medic"));
  seat.mana = 30;
  for (Player* player : players) player->mulligan(0, {});
  const std::function<void()> late[] = {[&] { EXPECT_EQ(a.program_order(a.seat, 0, 0, a.seat, {}, {}), ""); },
                                        [&] { a.lock_in(a.seat); }};
  for (const auto& ask : late) {
    const int turn = match.turn;
    ASSERT_TRUE(run([&] { return a.can_program(a.seat) && b.phase == "planning"; }));
    run([] { return false; }, HostedMatch::PLANNING_SECONDS - 5, 0.5);
    players = {&b};
    ASSERT_TRUE(run([&] { return b.state->turn > turn && b.phase == "planning"; }, 25));
    ask();
    players = {&a, &b};
    ASSERT_TRUE(run([&] { return a.state->turn > turn && a.can_program(a.seat); }));
    EXPECT_TRUE(seat.orders.empty());
    EXPECT_FALSE(seat.locked);
    EXPECT_TRUE(a.errors.empty());
  }
  EXPECT_EQ(a.notice, tr("battle.too_late_for_s", "Field Medic"));
  a.lock_in(a.seat);
  EXPECT_TRUE(run([&] { return seat.locked; }, 1)) << "what is meant for this turn counts";
}

// A game that returns to its match by itself, and one that searches, give way to a window that still answers.
TEST_F(GameServerTest, AWindowThatNoLongerAnswersMakesRoomForTheNext) {
  for (const bool plays : {false, true}) {
    Player first(guest('3')), second(first.token), third(first.token);
    players = {&first};
    if (plays) players.push_back(&b);
    for (Player* player : players) player->connect(port);
    ASSERT_TRUE(run([&] { return plays ? first.started : first.queued; }));
    players.push_back(&second);
    second.connect(port, "quick", "", plays);
    EXPECT_TRUE(run([&] { return !second.failure.empty(); }, 1));
    EXPECT_EQ(second.failure_code, plays ? "already_connected" : "already_waiting");
    first.cut(true);
    players.push_back(&third);
    third.connect(port, "quick", "", plays);
    EXPECT_TRUE(run([&] { return plays ? third.started : third.queued; }, 3)) << third.failure;
    third.leave_queue();
    run([] { return false; }, 1);
  }
}

TEST_F(GameServerTest, ADeviceThatWasLeftForAnotherDoesNotTakeTheMatchBack) {
  struct : Accounts {
    Answer find(const std::string& token, Account& account) override {
      account = {token.substr(0, 3), "", 0, true};
      return Answer::known;
    }
  } accounts;
  ProgressionLink link("", std::string(64, 's'));
  server->use_accounts(&accounts, &link);
  Player phone("ann on a phone"), desk("ann at her desk");
  players = {&phone, &b};
  phone.connect(port);
  b.connect(port);
  ASSERT_TRUE(run([&] { return phone.started && b.started; }));
  phone.cut(true);
  players.push_back(&desk);
  desk.connect(port);
  ASSERT_TRUE(run([&] { return desk.started; }, 1));
  phone.mend();
  run([] { return false; }, 10);
  EXPECT_TRUE(phone.is_reconnecting);
  EXPECT_FALSE(desk.is_closed());
  desk.cut(false);
  EXPECT_TRUE(run([&] { return !phone.is_reconnecting && !phone.is_closed(); }));
}

// Two windows of one device, of which the first was cut off and comes back.
TEST_F(GameServerTest, TwoWindowsDoNotTakeAMatchFromEachOther) {
  pair();
  a.cut(false);
  Player other(a.token);
  players.push_back(&other);
  other.connect(port);
  ASSERT_TRUE(run([&] { return other.started; }));
  a.mend();
  ASSERT_TRUE(run([&] { return other.is_closed() && !a.is_reconnecting; }));
  EXPECT_EQ(other.errors.back().code, "already_connected");
  EXPECT_TRUE(plays_on());
  EXPECT_TRUE(a.errors.empty());
}

TEST_F(GameServerTest, TheNewestDeviceTakesTheSeatAtOnce) {
  pair();
  Player other(a.token);
  players.push_back(&other);
  other.connect(port);
  ASSERT_TRUE(run([&] { return other.started; }, 1));
  ASSERT_TRUE(run([&] { return a.is_closed(); }, 1));
  EXPECT_EQ(a.errors.back().code, "already_connected");
  EXPECT_TRUE(run([&] { return other.state->turn > 1; }, 200, 0.2));
}

TEST_F(GameServerTest, DevicesThatAskInTheSameMomentGetOneMatch) {
  b.connect(port);
  ASSERT_TRUE(run([&] { return b.queued; }));
  Player twin(a.token);
  players.push_back(&twin);
  a.connect(port);
  twin.connect(port);
  ASSERT_TRUE(run([&] { return b.started; }));
  EXPECT_TRUE(run([&] { return twin.started; })) << "it waits for another one";
}

TEST_F(GameServerTest, WhoStaysAwayLoses) {
  pair();
  a.cut(false);
  a.reconnect_window = 0;
  EXPECT_TRUE(run([&] { return b.rival_state == "disconnected"; }));
  EXPECT_FALSE(b.ended);
  b.plays = false;
  EXPECT_TRUE(run([&] { return b.ended; }, 70, 0.5));
  EXPECT_EQ(b.state->winner, b.seat);
}

TEST_F(GameServerTest, ARestartedServerTellsWhoReturnsAndServesThemAtOnce) {
  pair();
  server.reset();
  run([] { return false; }, 3);
  start_server();
  ASSERT_TRUE(run([&] { return a.is_closed() && b.is_closed() && !a.is_reconnecting; }, 12));
  EXPECT_EQ(a.errors.back().code, "no_match");
  Player c(a.token), d(b.token);
  players = {&c, &d};
  c.connect(port);
  d.connect(port);
  EXPECT_TRUE(run([&] { return c.started && d.started; }));
}

TEST_F(GameServerTest, ABadHelloIsAnsweredWithItsFirstFault) {
  const struct {
    const char* member;
    Json value;
    const char* code;
  } cases[] = {
      {"v", 3, "version"},
      {"client", "0.0.9", "client_outdated"},
      {"token", "somebody", "auth_unavailable"},
      {"token", "guest-x", "auth_invalid"},
      {"board", "nowhere", "bad_board"},
      {"deck", Json::array({"?"}), "bad_deck"},
      {"deck", Json(std::vector<std::string>(25, "Nobody")), "bad_deck"},
      {"equipment", {{"Nobody", "Nothing"}}, "bad_equipment"},
      {"character", "nobody", "bad_loadout"},
      {"resume", true, "no_match"},
      {"resume", 7, "bad_message"},
  };
  for (const auto& [member, value, code] : cases) {
    Json hello = Protocol::hello({guest('5'), rival_deck(0, 1)});
    hello[member] = value;
    WebSocket socket;
    socket.connect("ws://127.0.0.1:" + std::to_string(port));
    std::optional<std::string> answer;
    bool sent = false;
    run([&] {
      socket.poll();
      if (!sent) sent = socket.send(Protocol::encode(hello));
      answer = socket.receive();
      return answer.has_value();
    });
    EXPECT_EQ(get_text(parse_json(answer.value_or("")), "code"), code) << member << value;
  }
}

TEST_F(GameServerTest, NoiseEndsOnlyItsOwnConnection) {
  pair();
  Rng rng(5);
  const std::string kinds[] = {"hello", "order", "ready", "assign", "mulligan", "forfeit", "?"};
  for (int round = 0; round < 60; ++round) {
    WebSocket socket;
    socket.connect("ws://127.0.0.1:" + std::to_string(port));
    std::string noise = round % 3 ? R"({"turn":-9,"slot":9999999999,"kind":")" + kinds[rng.range(0, 6)] + "\"}" : "";
    for (int i = rng.range(0, 200); round % 3 == 0 && i > 0; --i) noise += static_cast<char>(rng.range(0, 255));
    if (round == 9) noise.assign(70'000, '[');
    run([&] { return socket.poll(), socket.send(noise); });
    EXPECT_TRUE(run([&] { return socket.poll(), socket.state() == WebSocket::State::closed; })) << noise;
  }
  EXPECT_TRUE(plays_on());
}

struct Pages : HttpPages {
  void take(const PageRequest& request, const Answer& answer) override {
    if (request.path == "/later") return (void)(waiting = answer);
    if (request.path == "/slow") set_steady_ms(static_cast<int64_t>(steady_seconds() * 1000) + 10);
    ++in_round;
    if (request.path == "/file") return answer({200, "", "text/plain", {}, user_path("file")});
    answer({200, request.method + " " + request.path + " " + request.query + " " + request.body, "text/plain"});
  }
  bool commit() override {
    most_in_round = std::max(most_in_round, std::exchange(in_round, 0));
    if (waiting && ++rounds > 5) std::exchange(waiting, nullptr)({201, "late"});
    return lasting;
  }
  Answer waiting;
  int rounds = 0, in_round = 0, most_in_round = 0;
  bool lasting = true;
};

TEST_F(GameServerTest, WhatIsNoRequestIsAnsweredBeforeTheLineIsCut) {
  const struct {
    std::string sent, status;
  } rows[] = {
      {"GET /\x01 nonsense\r\n\r\n", "400"},
      {"POST / HTTP/1.1\r\nContent-Length: 3000000\r\n\r\n" + std::string(3'000'000, 'x'), "413"},
      {"GET / HTTP/1.1\r\nX: " + std::string(20'000, 'x') + "\r\n\r\n", "431"},
  };
  for (const auto& [sent, status] : rows) {
    const int line = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(static_cast<uint16_t>(port));
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    connect(line, reinterpret_cast<sockaddr*>(&place), sizeof place);
    size_t written = 0;
    std::string answer;
    EXPECT_TRUE(run([&] {
      const ssize_t wrote = send(line, sent.data() + written, sent.size() - written, MSG_NOSIGNAL);
      if (wrote > 0) written += static_cast<size_t>(wrote);
      char some[1000];
      const ssize_t got = recv(line, some, sizeof some, 0);
      if (got > 0) answer.append(some, static_cast<size_t>(got));
      return got == 0;
    }));
    EXPECT_EQ(answer.substr(0, 12), "HTTP/1.1 " + status);
    close(line);
  }
}

TEST_F(GameServerTest, PagesAreAnsweredAfterTheRoundsCommit) {
  Pages pages;
  server->use_pages(&pages);
  TaskScope scope;
  const auto ask = [&](const std::string& path, const std::string& body = "") {
    HttpReply reply;
    scope.start([&, path, body]() -> Task<> {
      HttpRequest request;
      request.url = "http://127.0.0.1:" + std::to_string(port) + path;
      if (!body.empty()) request.method = "POST";
      request.body = body;
      reply = co_await http(request);
    });
    EXPECT_TRUE(run([&] { return scope.idle(); }));
    return std::to_string(reply.status) + " " + reply.body;
  };
  EXPECT_EQ(ask("/healthz"), R"(200 {"logins":[],"status":"ok"})");
  EXPECT_EQ(ask("/a/b?c=1", "body"), "200 POST /a/b c=1 body");
  EXPECT_EQ(ask("/later"), "201 late");
  const std::string long_text(100'000, 'x');
  write_user_file("file", long_text);
  EXPECT_EQ(ask("/file"), "200 " + long_text);
  pages.lasting = false;
  EXPECT_EQ(ask("/a"), R"(503 {"code":"UNAVAILABLE"})");
}

TEST_F(GameServerTest, AResultThatIsNeverTakenHoldsUpNoOther) {
  struct Records : HttpPages {
    void take(const PageRequest& request, const Answer& answer) override {
      answer({request.body.find("damaged") == std::string::npos ? 200 : 503, ""});
    }
  } records;
  server->use_pages(&records);
  ProgressionLink link("http://127.0.0.1:" + std::to_string(port), std::string(64, 's'));
  const auto report = [&](const char* match) { link.report({{"matchId", match}, {"seats", {{{"account", "ann"}}}}}); };
  for (const char* match : {"damaged", "first", "second"}) report(match);
  EXPECT_TRUE(run([&] { return link.reports_sent == 2; }, 1));
  run([] { return false; }, 30);
  report("third");
  EXPECT_TRUE(run([&] { return link.reports_sent == 3; }, ProgressionLink::MOST_RETRY_SECONDS));
  EXPECT_TRUE(link.is_reporting());
}

TEST_F(GameServerTest, MatchesGoOnBetweenPagesThatTakeLong) {
  for (const auto& [path, at_once] : {std::pair("/slow", 1), {"/quick", 3}}) {
    Pages pages;
    server->use_pages(&pages);
    TaskScope scope;
    for (int i = 0; i < 3; ++i)
      scope.start([&, path]() -> Task<> {
        HttpRequest request;
        request.url = "http://127.0.0.1:" + std::to_string(port) + path;
        EXPECT_EQ((co_await http(request)).status, 200);
      });
    EXPECT_TRUE(run([&] { return scope.idle(); }));
    EXPECT_EQ(pages.most_in_round, at_once) << path;
  }
}

}  // namespace
}  // namespace qm
