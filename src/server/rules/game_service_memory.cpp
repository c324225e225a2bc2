#include "server/rules/game_service_memory.h"

#include "core/player/economy.h"

namespace qm {

namespace {

struct Member {
  GameServiceMemory* service = nullptr;
  std::string account;
};
Member& signed_in() {
  static Member member;
  return member;
}

Task<QKHttpResult> ask(std::string method, std::string path, Json body) {
  const GameAnswer answer = signed_in().service->answer(signed_in().account, {method, path, body});
  QKHttpResult result;
  result.transport_ok = true;
  result.status = answer.status;
  result.data = answer.body;
  co_return result;
}

}  // namespace

void GameServiceMemory::sign_in(const std::string& account) {
  signed_in() = {this, account};
  Economy::signed_member_answer = [] { return signed_in().service != nullptr; };
  Economy::account_id_answer = [] { return signed_in().account; };
  Economy::send = ask;
}

GameServiceMemory::~GameServiceMemory() {
  if (signed_in().service != this) return;
  signed_in() = {};
  if (Economy::send == ask) Economy::send = nullptr;
}

GamePlayer& GameServiceMemory::player(const std::string& account) {
  const auto found = _players.find(account);
  return found != _players.end() ? found->second : _players.emplace(account, service.new_member()).first->second;
}

GameAnswer GameServiceMemory::answer(const std::string& account, const GameRequest& request) {
  if (request.path == GameService::LEADERBOARD_PATH && !request.guest) {
    std::vector<LadderPlayer> all;
    for (const auto& [name, player] : _players) all.push_back({name, "default", player});
    return {200, service.leaderboard(std::move(all))};
  }
  const std::pair name(account, GameService::kept_under(request));
  if (const auto kept = _kept.find(name); kept != _kept.end()) return kept->second;
  GamePlayer& owner = player(account);
  const GamePlayer before = owner;
  GameAnswer answer = service.answer(owner, request);
  if (!name.second.empty() && !(owner == before)) _kept[name] = answer;
  return answer;
}

void GameServiceMemory::report(const MatchReport& match) {
  if (!_matches.insert(match.id).second) return;
  std::array<GamePlayer*, 2> players{};
  for (size_t seat = 0; seat < players.size(); ++seat)
    if (!match.seats[seat].account.empty()) players[seat] = &player(match.seats[seat].account);
  service.record_match(match, players);
}

}  // namespace qm
