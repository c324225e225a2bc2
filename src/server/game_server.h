// The game server: matches, the lobby and pages behind one door, in one thread. A program calls `step` for ever; tests
// call it between the steps of their clients, with clocks that they move.
//
//   GameServer server({.anonymous = true});
//   server.open(9080);
//   for (;;) server.step(20);
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/door.h"
#include "base/json.h"
#include "core/player/progression_link.h"
#include "net/heartbeat.h"
#include "net/lobby.h"
#include "server/accounts.h"
#include "server/contender.h"
#include "server/hosted_match.h"
#include "server/http_pages.h"

namespace qm {

class GameServer {
 public:
  static constexpr double HELLO_SECONDS = 10;  // from the opened connection to its first message
  static constexpr double PING_SECONDS = 10;
  static constexpr double SILENCE_SECONDS = 30;  // after that a connection counts as lost
  static constexpr double TICK_SECONDS = 0.25;   // between two looks at the clocks of all matches
  static constexpr double PAGE_SECONDS = 0.005;  // of each step for pages; the others wait for the next step
  static constexpr size_t MOST_PAGES = 2000;     // that wait at the same time

  struct Options {
    bool to_everybody = false;  // else only this machine can connect
    bool anonymous = false;     // guests without an account may play
  };
  explicit GameServer(Options options);

  // Without an account service only guests can play, and no result is reported.
  void use_accounts(Accounts* accounts, ProgressionLink* progression);
  void use_pages(HttpPages* pages) { _pages = pages; }

  int open(int port) { return _door.open(port, _options.to_everybody); }  // returns the port; 0 when it is taken
  void step(int wait_ms = 0);                                             // waits at most so long for input

  void wind_up();  // before the program ends: ends and reports matches that are decided but still being watched

  bool is_busy() const { return !_due.empty() || !_asked.empty(); }  // there is something to do at once
  HostedMatch* match_of(const std::string& token);                   // for tests and tools

 private:
  struct Client {
    enum class State { greeting, knocking, checking, waiting, playing } state = State::greeting;
    double since = 0;  // when it began greeting or knocking
    Json hello;        // kept while it knocks
    Heartbeat heartbeat{PING_SECONDS, SILENCE_SECONDS};
    bool heard = false;
    Contender player;
    HostedMatch* match = nullptr;
    int seat = -1;
  };

  // Input
  void _take(Door::Arrival& arrival);
  void _take_text(Door::Guest guest, const std::string& text);
  void _take_pages();
  void _take_page(Door::Guest guest, const PageRequest& page);
  void _lose(Door::Guest guest);
  void _send(Door::Guest guest, const Json& message);
  void _refuse(Door::Guest guest, const HelloProblem& problem);  // and ends the connection

  // From the hello to the match
  void _greet(Door::Guest guest, Client& client, const Json& hello);
  HelloProblem _identify(const std::string& token, Account& account) const;
  HostedMatch* _match_with(const std::string& account, bool ended_too = false) const;  // the newest one, or null
  bool _return_to_match(Door::Guest guest, Client& client, const Json& hello);
  bool _gives_way(Door::Guest other, Door::Guest guest, Client& client, const Json& hello, const HelloProblem& problem);
  void _seat_again(Door::Guest guest, Client& client, HostedMatch& match, int seat, bool resume);
  void _take_loadout(Door::Guest guest, const Json& loadout, bool ok);
  void _enter_lobby(Door::Guest guest, Client& client);
  void _hear_lobby();
  void _tell_lobby(const Lobby::Happened& event);
  void _start(std::unique_ptr<HostedMatch> match);

  // Time
  void _tick(double seconds);
  void _watch(HostedMatch& match);  // notes what the match waits for, after each change
  void _finish_round();

  const Options _options;
  Accounts* _accounts = nullptr;
  ProgressionLink* _progression = nullptr;
  HttpPages* _pages = nullptr;
  Door _door;
  Lobby _lobby;
  std::unordered_map<Door::Guest, Client> _clients;
  std::vector<std::unique_ptr<HostedMatch>> _matches;
  std::deque<HostedMatch*> _due;     // matches that have work, the longest waiting first
  std::deque<Door::Arrival> _asked;  // requests for pages
  struct Answered {
    Door::Guest guest;
    PageReply reply;
  };
  std::shared_ptr<std::vector<Answered>> _answers = std::make_shared<std::vector<Answered>>();  // of this round
  double _last_tick;
};

}  // namespace qm
