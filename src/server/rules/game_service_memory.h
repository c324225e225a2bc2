// The service with all its players in memory. It answers tests and pages for developers in place of a server, which
// does the same steps with its database.
#pragma once

#include <set>

#include "server/rules/game_service.h"

namespace qm {

class GameServiceMemory {
 public:
  explicit GameServiceMemory(GameService service = GameService()) : service(std::move(service)) {}

  GameAnswer answer(const std::string& account, const GameRequest& request);
  void report(const MatchReport& match);
  // Signs a member in on this device: from now on Economy's requests are answered from here.
  void sign_in(const std::string& account);
  ~GameServiceMemory();
  GameServiceMemory(const GameServiceMemory&) = delete;

  GamePlayer& player(const std::string& account);  // a new member on first use

  const GameService service;

 private:
  std::map<std::string, GamePlayer> _players;
  std::map<std::pair<std::string, std::string>, GameAnswer> _kept;  // by account and name
  std::set<std::string> _matches;
};

}  // namespace qm
