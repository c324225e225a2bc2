// What one core of a server holds. The match server runs in a process of its own, tied to one core; the players are as
// light as they can be, so that they do not get in its way.
//
//   build/bin/qm_server_bench                      all figures
//   QUILLMARK_BENCH_MATCHES=200 ...                with fewer matches at once
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <deque>
#include <thread>

#include "base/clock.h"
#include "base/digest.h"
#include "core/battle/seat_view.h"
#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "net/played_match.h"
#include "net/protocol.h"
#include "server/game_server.h"
#include "server/other_process.h"
#include "server/rivals.h"
#include "server/turn_message.h"

namespace qm {
namespace {

// Writing a busy turn for one seat
void write_turn(benchmark::State& run) {
  I18n::use_language("en");
  const auto session = PlayedMatch{}.play();
  BattleState& match = *session->state;
  match.lock_in(0);
  session->ai.take_turn(match, 1);
  match.resolve_turn();
  match.start_turn();
  const Events events = match.flush_events();
  size_t bytes = 0;
  for (auto _ : run) bytes = TurnMessage::write(events, 0, SeatView::view_for(match, 0), match.turn, "playback").size();
  run.counters["bytes"] = static_cast<double>(bytes);
  run.counters["events"] = static_cast<double>(events.size());
}
BENCHMARK(write_turn)->Unit(benchmark::kMillisecond);

bool is(const std::string& text, std::string_view kind) {
  return starts_with(text, R"({"kind":")" + std::string(kind) + '"');
}
bool is_refusal(const std::string& text) { return starts_with(text, R"({"code":)"); }

// What a client says without its player, who keeps the opening hand; null: nothing.
Json reply_to(const std::string& text, int turn) {
  const auto in = [&](std::string_view phase) { return text.find(R"("phase":")" + std::string(phase)) != text.npos; };
  if (starts_with(text, R"({"events":)") && in("playback")) return Protocol::ready(turn);
  if (starts_with(text, R"({"balance)") && in("mulligan")) return Protocol::mulligan({});
  if (starts_with(text, R"({"every":)")) return Protocol::pong();
  return is(text, "play") ? Protocol::played(turn) : Json();
}

// Many matches at once, a turn every 30 seconds

constexpr double TURN_SECONDS = 30;

struct LightPlayer {
  WebSocket socket;
  std::string token;
  int deck = 0, turn = 1;
  bool greeted = false;
  double order_at = 1e18, lock_at = 1e18, asked_at = 0;
  Json own, units;  // its seat and its half of the board, as planning began
};

class Crowd {
 public:
  Crowd(int port, int players) : _url("ws://127.0.0.1:" + std::to_string(port)), _players(players) {
    for (int i = 0; i < players; ++i) {
      _players[i].token = "guest-" + to_hex(random_bytes(12));
      _players[i].deck = i % 2;
    }
  }
  void step() {
    const double now = steady_seconds();
    // Players connect in pairs, spread over the length of a turn, so that the matches don't all start their turns at
    // once.
    while (_connected < _players.size() &&
           now - _began >= TURN_SECONDS * static_cast<double>(_connected) / _players.size())
      _players[_connected++].socket.connect(_url);
    _players[0].socket.poll();  // one call serves all sockets
    for (LightPlayer& player : _players) _work(player, now);
  }

  std::vector<double> waits;  // seconds from an order to its answer
  int accepted = 0, turns = 0;

 private:
  void _work(LightPlayer& player, double now) {
    if (!player.greeted && player.socket.state() == WebSocket::State::open)
      player.greeted = player.socket.send(Protocol::encode(Protocol::hello({player.token, _decks[player.deck]})));
    while (const auto text = player.socket.receive()) _take(player, *text, now);
    if (now >= player.order_at) {
      player.order_at = now + 4;
      player.asked_at = steady_seconds();
      _order(player);
    }
    if (now >= player.lock_at) {
      player.order_at = player.lock_at = 1e18;
      _say(player, Protocol::lock());
    }
  }
  // Orders a unit that the player can pay for, on a slot that may be free.
  void _order(LightPlayer& player) {
    const Json& hand = get_list(player.own, "hand");
    int card = 0, slot = _rng.range(0, static_cast<int>(player.units.size()) - 1);
    for (size_t i = 0; i < hand.size(); ++i)
      if (get_text(hand[i], "type") == "unit" && get_int(hand[i], "cost") <= get_int(player.own, "mana"))
        card = static_cast<int>(i);
    for (size_t tried = 0; tried < player.units.size() && !player.units[static_cast<size_t>(slot)].is_null(); ++tried)
      slot = (slot + 1) % static_cast<int>(player.units.size());
    _say(player, Protocol::order(card, slot, -1));
  }
  void _take(LightPlayer& player, const std::string& text, double now) {
    const bool refused = is_refusal(text);
    if (player.asked_at > 0 && (is(text, "state") || refused)) {
      waits.push_back(steady_seconds() - std::exchange(player.asked_at, 0));
      accepted += !refused;
    }
    if (const Json reply = reply_to(text, player.turn); !reply.is_null()) _say(player, reply);
    if (!is(text, "go")) return;
    const Json view = parse_json(text)["view"];
    const auto seat = static_cast<size_t>(get_int(view, "you"));
    player.turn = static_cast<int>(get_int(view, "turn"));
    player.own = view["players"][seat];
    player.units = view["units"][seat];
    player.order_at = now + _rng.real(0, TURN_SECONDS / 2);
    player.lock_at = now + TURN_SECONDS - _rng.real(0, 2);
    ++turns;
  }
  static void _say(LightPlayer& player, const Json& message) { player.socket.send(Protocol::encode(message)); }

  const std::string _url;
  const std::vector<std::string> _decks[2] = {rival_deck(0, 1), rival_deck(1, 1)};
  std::vector<LightPlayer> _players;
  size_t _connected = 0;
  const double _began = steady_seconds();
  Rng _rng{1};
};

void serve(int port) {
  OtherProcess::stay_on_one_core();
  GameServer server({.anonymous = true});
  const bool open = server.open(port) > 0;
  while (open) server.step(20);
}

void many_matches(benchmark::State& run) {
  I18n::use_language("en");
  CardDB::load_cards();  // before the processes part
  const char* wanted = std::getenv("QUILLMARK_BENCH_MATCHES");
  const int matches = wanted ? std::atoi(wanted) : 1000;
  constexpr int PORT = 19080;
  for (auto _ : run) {
    OtherProcess server([] { serve(PORT); });
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    Crowd crowd(PORT, 2 * matches);
    const auto play = [&](double seconds) {
      for (const double end = steady_seconds() + seconds; steady_seconds() < end;) {
        crowd.step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
    };
    play(2 * TURN_SECONDS);  // everybody arrives and has units on the board
    crowd.waits.clear();
    crowd.turns = crowd.accepted = 0;
    const double busy = server.busy_seconds();
    play(2 * TURN_SECONDS);
    std::sort(crowd.waits.begin(), crowd.waits.end());
    const auto share = [&](double part) {
      return crowd.waits.empty() ? 0 : crowd.waits[static_cast<size_t>(part * (crowd.waits.size() - 1))] * 1000;
    };
    run.counters["matches"] = matches;
    run.counters["turns"] = crowd.turns / 2;
    run.counters["orders"] = static_cast<double>(crowd.waits.size());
    run.counters["accepted"] = crowd.accepted;
    run.counters["ms_median"] = share(0.5);
    run.counters["ms_99"] = share(0.99);
    run.counters["ms_worst"] = share(1);
    run.counters["megabytes"] = server.megabytes();
    run.counters["core_busy"] = (server.busy_seconds() - busy) / (2 * TURN_SECONDS);
  }
}
BENCHMARK(many_matches)->Iterations(1)->Unit(benchmark::kSecond);

// 200 guests end their turns against the computer in the same moment, again and again. Another one keeps asking for an
// order that the rules refuse.

class Guest {
 public:
  explicit Guest(int port) { socket.connect("ws://127.0.0.1:" + std::to_string(port)); }
  void step() {
    if (!_greeted && socket.state() == WebSocket::State::open) _greeted = say(_hello());
    while (const auto text = socket.receive()) {
      refusals += is_refusal(*text);
      if (is(*text, "go")) ++_turn, plans = true;
      if (const Json reply = reply_to(*text, _turn); !reply.is_null()) say(reply);
    }
  }
  bool say(const Json& message) { return socket.send(Protocol::encode(message)); }

  WebSocket socket;
  bool plans = false;
  int refusals = 0;

 private:
  static Json _hello() {
    Protocol::Hello hello{"guest-" + to_hex(random_bytes(12)), rival_deck(0, 1)};
    hello.mode = Protocol::MODE_PVE;
    hello.code = ProgressionData::challenges().front();
    return Protocol::hello(hello);
  }
  bool _greeted = false;
  int _turn = 0;
};

void turns_at_once(benchmark::State& run) {
  constexpr int PORT = 19082, GUESTS = 200, TURNS = 5;
  I18n::use_language("en");
  CardDB::load_cards();
  for (auto _ : run) {
    OtherProcess server([] { serve(PORT); });
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    Guest other(PORT);
    std::deque<Guest> guests;
    for (int i = 0; i < GUESTS; ++i) guests.emplace_back(PORT);
    std::vector<double> waits;  // milliseconds until an answer
    double asked_at = 0;
    int turn = 0;
    const auto step = [&] {
      other.socket.poll();  // serves all connections
      other.step();
      if (std::exchange(other.refusals, 0) > 0) waits.push_back((steady_seconds() - std::exchange(asked_at, 0)) * 1000);
      for (Guest& guest : guests) guest.step();
      if (!std::all_of(guests.begin(), guests.end(), [](const Guest& guest) { return guest.plans; })) return;
      ++turn;
      for (Guest& guest : guests) guest.plans = !guest.say(Protocol::lock());
    };
    while (turn <= TURNS) {
      step();
      if (turn == 0 || asked_at > 0) continue;  // not while everybody arrives
      asked_at = steady_seconds();
      other.say(Protocol::order(99, 0));
    }
    std::sort(waits.begin(), waits.end());
    run.counters["answers"] = static_cast<double>(waits.size());
    run.counters["ms_median"] = waits[waits.size() / 2];
    run.counters["ms_99"] = waits[waits.size() * 99 / 100];
    run.counters["ms_worst"] = waits.back();
  }
}
BENCHMARK(turns_at_once)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace qm
