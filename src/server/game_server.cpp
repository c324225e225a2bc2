#include "server/game_server.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "base/digest.h"
#include "base/text.h"
#include "core/catalogue/vocab.h"
#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "net/protocol.h"

namespace qm {

namespace {

const PageReply UNAVAILABLE{503, R"({"code":"UNAVAILABLE"})"};  // the game says it in the player's language

constexpr std::string_view GUEST_TOKEN = "guest-";  // followed by 24 hexadecimal digits, drawn by the client

bool is_guest(std::string_view token) { return starts_with(token, GUEST_TOKEN); }
bool is_sound_guest(std::string_view token) {
  return token.size() == GUEST_TOKEN.size() + 24 &&
         token.find_first_not_of("0123456789abcdef", GUEST_TOKEN.size()) == std::string_view::npos;
}

HelloProblem ranked_locked() {
  const int64_t level = get_int(ProgressionData::config("ranked"), "unlockLevel", 1);
  return {"ranked_locked", fill(tr("menu.hub_ranked_level_n"), {level})};
}

// The first challenge is open to everybody; guests, whose wins are not kept, get no further.
HelloProblem challenge_locked(const Contender& player) {
  const ConquestNode* wanted = player.mode == Protocol::MODE_PVE ? ConquestPath::node(player.code) : nullptr;
  if (!wanted || ConquestPath::is_unlocked(player.code, player.won)) return {};
  const ConquestNode before = ConquestPath::nodes()[static_cast<size_t>(wanted->index - 1)];
  return {"challenge_locked", fill(tr("path.locked_s"), {tr(ConquestPath::text_key(before, "name"))})};
}

}  // namespace

GameServer::GameServer(Options options) : _options(options), _last_tick(steady_seconds()) {}

void GameServer::use_accounts(Accounts* accounts, ProgressionLink* progression) {
  _accounts = accounts;
  _progression = progression;
  _progression->loadout_ready = [this](int64_t guest, const Json& loadout, bool ok) {
    _take_loadout(guest, loadout, ok);
  };
}

void GameServer::step(int wait_ms) {
  for (Door::Arrival& arrival : _door.look(is_busy() ? 0 : wait_ms)) _take(arrival);
  _take_pages();
  const double now = steady_seconds(), passed = now - _last_tick;
  if (passed >= TICK_SECONDS) {
    _last_tick = now;
    _tick(passed);
  }
  _hear_lobby();
  if (!_due.empty()) {  // one part, so that everybody else is served before the next one
    HostedMatch& match = *_due.front();
    if (match.has_work()) match.work();
    if (!match.has_work()) _due.pop_front();
    _watch(match);
  }
  _finish_round();
}

void GameServer::wind_up() {
  for (const auto& match : _matches) {
    match->end_if_decided();
    _watch(*match);
  }
}

HostedMatch* GameServer::match_of(const std::string& token) {
  for (auto match = _matches.rbegin(); match != _matches.rend(); ++match)
    if ((*match)->seat_with(token) >= 0) return match->get();
  return nullptr;
}

// Input

void GameServer::_take(Door::Arrival& arrival) {
  using Kind = Door::Arrival::Kind;
  if (arrival.kind == Kind::opened) _clients[arrival.guest].since = steady_seconds();
  if (arrival.kind == Kind::text) _take_text(arrival.guest, arrival.text);
  if (arrival.kind == Kind::page) _asked.push_back(std::move(arrival));
  if (arrival.kind == Kind::closed) _lose(arrival.guest);
}

void GameServer::_take_text(Door::Guest guest, const std::string& text) {
  const auto found = _clients.find(guest);
  if (found == _clients.end()) return;  // it is being closed
  Client& client = found->second;
  client.heard = true;
  const Json message = Protocol::decode_request(text);
  const std::string kind = get_text(message, "kind");
  if (kind == Protocol::PONG) return;
  if (kind == Protocol::HELLO && client.state == Client::State::greeting) return _greet(guest, client, message);
  if (kind.empty() || kind == Protocol::HELLO || client.state == Client::State::greeting)
    return _refuse(guest, {"bad_message", "net.server_did_not_accept_message"});
  if (client.state == Client::State::playing) {
    client.match->take(client.seat, message);
    return _watch(*client.match);
  }
  if (kind == Protocol::QUEUE_LEAVE) {
    _lobby.leave(guest);
    _send(guest, Protocol::queue_left());
    _door.close(guest);
    _clients.erase(guest);
  }
}

// Some requests take longer than a turn, and a thousand can come at once: matches wait for only a few of them.
void GameServer::_take_pages() {
  for (; _asked.size() > MOST_PAGES; _asked.pop_back()) _door.answer(_asked.back().guest, UNAVAILABLE);
  for (const double end = steady_seconds() + PAGE_SECONDS; !_asked.empty() && steady_seconds() <= end;) {
    const Door::Arrival next = std::move(_asked.front());
    _asked.pop_front();
    _take_page(next.guest, next.page);
  }
}

void GameServer::_take_page(Door::Guest guest, const PageRequest& page) {
  const HttpPages::Answer answer = [answers = std::weak_ptr(_answers), guest](PageReply reply) {
    if (const auto round = answers.lock()) round->push_back({guest, std::move(reply)});
  };
  if (page.path == "/healthz") {
    Json health = {{"status", "ok"}};
    if (_pages) health["logins"] = _pages->logins();
    return answer({200, write_json(health)});
  }
  if (_pages) return _pages->take(page, answer);
  answer({404, R"({"code":"NOT_FOUND","message":"There is nothing here."})"});
}

void GameServer::_lose(Door::Guest guest) {
  const auto found = _clients.find(guest);
  if (found == _clients.end()) return;
  const Client client = std::move(found->second);
  _clients.erase(found);
  if (_accounts) _progression->cancel(guest);
  _lobby.leave(guest);
  if (!client.match) return;
  client.match->lose(client.seat);
  _watch(*client.match);
}

void GameServer::_send(Door::Guest guest, const Json& message) { _door.send(guest, Protocol::encode(message)); }

void GameServer::_refuse(Door::Guest guest, const HelloProblem& problem) {
  _send(guest, Protocol::error(problem.code, problem.text));
  _door.close(guest);
  _lose(guest);
}

// From the hello to the match

void GameServer::_greet(Door::Guest guest, Client& client, const Json& hello) {
  if (const HelloProblem problem = Contender::check_version(hello)) return _refuse(guest, problem);
  Contender& player = client.player;
  player.token = get_text(hello, "token");
  player.guest = guest;
  if (_return_to_match(guest, client, hello)) return;
  const Door::Guest waiting = _lobby.handle_of(player.account.id);
  if (_gives_way(waiting, guest, client, hello, {"already_waiting", "server.already_waiting"})) return;
  _door.close(waiting);
  _lose(waiting);
  if (const HelloProblem problem = player.bring(hello)) return _refuse(guest, problem);
  if (_accounts && player.account.guest && player.mode == Protocol::MODE_RANKED) return _refuse(guest, ranked_locked());
  if (!_accounts || player.account.guest) return _enter_lobby(guest, client);
  client.state = Client::State::checking;
  _progression->fetch_loadout(guest, player.account.id);
}

HelloProblem GameServer::_identify(const std::string& token, Account& account) const {
  if (is_guest(token) && is_sound_guest(token) && _options.anonymous) {
    account.id = token;
    account.guest = true;
    return {};
  }
  const Accounts::Answer answer = is_guest(token) ? Accounts::Answer::invalid
                                  : _accounts     ? _accounts->find(token, account)
                                                  : Accounts::Answer::unavailable;
  if (answer == Accounts::Answer::invalid) return {"auth_invalid", "server.session_not_valid_sign_again"};
  if (answer == Accounts::Answer::unavailable) return {"auth_unavailable", "server.account_service_not_available_try"};
  return {};
}

HostedMatch* GameServer::_match_with(const std::string& account, bool ended_too) const {
  for (auto match = _matches.rbegin(); match != _matches.rend(); ++match)
    if ((*match)->seat_of(account) >= 0 && (ended_too || !(*match)->is_over())) return match->get();
  return nullptr;
}

// A player with a running match gets it back, whatever else was asked for and wherever else it is open: the player sits
// at the newest device. Only a game that asks by itself, when it starts or finds its network again, leaves the match to
// another window in which it is being played. True: the hello is answered, or waits.
bool GameServer::_return_to_match(Door::Guest guest, Client& client, const Json& hello) {
  const bool resume = get_bool(hello, "resume"), only_back = get_bool(hello, "only_back");
  Contender& player = client.player;
  HostedMatch* match = resume ? match_of(player.token) : nullptr;  // the token may have expired since
  if (!match) {
    if (const HelloProblem problem = _identify(player.token, player.account)) return _refuse(guest, problem), true;
    // A restarted game gets a guest's result here: the menu learns only those of members.
    match = _match_with(player.account.id, resume || (only_back && player.account.guest));
    if (!match && (resume || only_back)) return _refuse(guest, {"no_match", "server.there_no_match_come_back"}), true;
    if (!match) return false;
  }
  const int by_token = match->seat_with(player.token);
  const int seat = by_token >= 0 ? by_token : match->seat_of(player.account.id);
  const bool asks_by_itself = resume ? by_token < 0 : only_back;
  if (asks_by_itself && _gives_way(match->player(seat).guest, guest, client, hello,
                                   {"already_connected", "server.account_already_connected_match"}))
    return true;
  _seat_again(guest, client, *match, seat, resume);
  return true;
}

// Leaves the match to another window of the same player, if that is still there. A lost connection is noticed only
// after half a minute, so the other window is asked, and the hello waits for its answer.
bool GameServer::_gives_way(Door::Guest other, Door::Guest guest, Client& client, const Json& hello,
                            const HelloProblem& problem) {
  constexpr double ANSWER_SECONDS = 2;
  const auto asked = _clients.find(other);
  if (asked == _clients.end()) return false;
  const double now = steady_seconds();
  if (client.state != Client::State::knocking) {
    client.state = Client::State::knocking;
    client.since = now;
    asked->second.heard = false;
    _send(other, Protocol::ping(PING_SECONDS));
  } else if (asked->second.heartbeat.since_heard < now - client.since) {
    return _refuse(guest, problem), true;
  } else if (now - client.since >= ANSWER_SECONDS) {
    return false;
  }
  client.hello = hello;
  return true;
}

void GameServer::_seat_again(Door::Guest guest, Client& client, HostedMatch& match, int seat, bool resume) {
  if (const Door::Guest old = match.player(seat).guest) {  // another device: it must not come back for the seat
    _send(old, Protocol::error("already_connected", "server.account_already_connected_match"));
    _door.close(old);
    _clients.erase(old);
  }
  client.state = Client::State::playing;
  client.match = &match;
  client.seat = seat;
  match.take_back(seat, client.player, resume);
  _watch(match);
}

void GameServer::_take_loadout(Door::Guest guest, const Json& loadout, bool ok) {
  const auto found = _clients.find(guest);
  if (found == _clients.end()) return;
  Contender& player = found->second.player;
  if (!ok) return _refuse(guest, {"auth_unavailable", "server.account_service_not_available_try"});
  const std::string problem =
      ProgressionLink::ownership_problem(loadout, player.deck_names, player.equipment_names, player.side.loadout);
  if (!problem.empty()) return _refuse(guest, {"bad_deck", problem});
  const Json& ranked = get_record(loadout, "ranked");
  if (player.mode == Protocol::MODE_RANKED && !get_bool(ranked, "unlocked")) return _refuse(guest, ranked_locked());
  player.account.rating = get_real(ranked, "rating");
  player.won = ConquestPath::won_from(loadout);
  for (const Json& unlock : get_list(loadout, "unlocks"))
    if (unlock.is_string()) player.unlocks.push_back(unlock);
  player.looks = ProgressionLink::worn_looks(loadout, player.deck_names);
  for (const auto& [card, level] : ProgressionLink::mastery_levels(loadout))
    if (contains(player.deck_names, card)) player.looks[card].mastery = level;
  _enter_lobby(guest, found->second);
}

void GameServer::_enter_lobby(Door::Guest guest, Client& client) {
  Contender& player = client.player;
  WornCosmetics& worn = player.cosmetics;
  if (!Cosmetics::is_unlocked("back", worn.card_back, player.unlocks)) worn.card_back = Cosmetics::DEFAULT_ID;
  if (!Cosmetics::is_unlocked("avatar", worn.avatar, player.unlocks)) worn.avatar = Cosmetics::DEFAULT_ID;
  const std::string& account = player.account.id;
  _hear_lobby();  // a player who has just found a rival has a match
  if (_lobby.is_waiting(account)) return _refuse(guest, {"already_waiting", "server.already_waiting"});
  if (HostedMatch* match = _match_with(account))  // two of its devices asked at once
    return _seat_again(guest, client, *match, match->seat_of(account), false);
  if (const HelloProblem problem = challenge_locked(player)) return _refuse(guest, problem);
  if (player.mode == Protocol::MODE_PVE || player.mode == Protocol::MODE_TUTORIAL) {
    auto match =
        HostedMatch::against_computer(to_hex(random_bytes(12)), player,
                                      [this](Door::Guest to, std::string text) { _door.send(to, std::move(text)); });
    if (!match) return _refuse(guest, {"bad_code", "server.room_code_does_not_exist"});
    return _start(std::move(match));
  }
  client.state = Client::State::waiting;
  const WantedMatch wanted = {player.board, player.mode == Protocol::MODE_RANKED ? "ranked" : "quick",
                              player.account.rating};
  std::string refusal;
  if (player.mode == Protocol::MODE_JOIN)
    refusal = _lobby.join(player.code, account, guest, wanted);
  else if (player.mode == Protocol::MODE_CREATE)
    refusal = _lobby.create(account, guest, wanted).empty() ? "room_full" : "";
  else
    refusal = _lobby.enqueue(account, guest, wanted);
  if (refusal == "bad_code") return _refuse(guest, {refusal, "server.room_code_does_not_exist"});
  if (refusal == "room_full") return _refuse(guest, {refusal, "server.room_already_started_match"});
  if (refusal == "room_expired") return _refuse(guest, {refusal, "server.room_no_longer_open"});
}

void GameServer::_hear_lobby() {
  for (const Lobby::Happened& event : _lobby.take_events()) _tell_lobby(event);
}

void GameServer::_tell_lobby(const Lobby::Happened& event) {
  using Kind = Lobby::Happened::Kind;
  if (event.kind == Kind::queued) return _send(event.handle, Protocol::queued(event.position, event.waited));
  if (event.kind == Kind::code) return _send(event.handle, Protocol::room_code(event.code, event.expires_in));
  if (event.kind == Kind::timeout || event.kind == Kind::expired) {
    _send(event.handle, Protocol::queue_timeout());
    _door.close(event.handle);
    _clients.erase(event.handle);
    return;
  }
  const auto first = _clients.find(event.first.handle), second = _clients.find(event.second.handle);
  if (first == _clients.end() || second == _clients.end()) {  // one has just left: the other keeps looking
    const auto left = first == _clients.end() ? second : first;
    return left == _clients.end() ? void() : _enter_lobby(left->first, left->second);
  }
  _start(std::make_unique<HostedMatch>(to_hex(random_bytes(12)),
                                       std::array<Contender, 2>{first->second.player, second->second.player},
                                       [this](Door::Guest to, std::string text) { _door.send(to, std::move(text)); }));
}

void GameServer::_start(std::unique_ptr<HostedMatch> match) {
  for (int seat = 0; seat < 2; ++seat) {
    const auto client = _clients.find(match->player(seat).guest);
    if (client == _clients.end()) continue;
    client->second.state = Client::State::playing;
    client->second.match = match.get();
    client->second.seat = seat;
  }
  _matches.push_back(std::move(match));
  _matches.back()->begin();
}

// Time

void GameServer::_tick(double seconds) {
  _lobby.tick(seconds);
  std::vector<Door::Guest> lost, knocking;
  const double now = steady_seconds();
  for (auto& [guest, client] : _clients) {
    const Heartbeat::Verdict verdict = client.heartbeat.tick(seconds, std::exchange(client.heard, false));
    const bool mute = client.state == Client::State::greeting && now - client.since >= HELLO_SECONDS;
    if (verdict == Heartbeat::Verdict::DEAD || mute) lost.push_back(guest);
    if (verdict == Heartbeat::Verdict::PING) _send(guest, Protocol::ping(PING_SECONDS));
    if (client.state == Client::State::knocking) knocking.push_back(guest);
  }
  for (const Door::Guest guest : lost) {
    _door.close(guest);
    _lose(guest);
  }
  for (const Door::Guest guest : knocking)
    if (const auto client = _clients.find(guest); client != _clients.end())
      _greet(guest, client->second, std::exchange(client->second.hello, {}));
  for (const auto& match : _matches) {
    match->tick();
    _watch(*match);
  }
  std::erase_if(_matches, [&](const auto& match) {
    if (!match->is_forgotten()) return false;
    for (int seat = 0; seat < 2; ++seat)  // also disconnects players who still look at the result
      if (const auto client = _clients.find(match->player(seat).guest); client != _clients.end()) {
        _door.close(client->first);
        _clients.erase(client);
      }
    std::erase(_due, match.get());
    return true;
  });
}

void GameServer::_watch(HostedMatch& match) {
  if (match.has_work() && !contains(_due, &match)) _due.push_back(&match);
  if (!match.is_over() || match.reported) return;
  match.reported = true;
  if (_accounts) _progression->report(match.result());
}

void GameServer::_finish_round() {
  const bool lasting = !_pages || _pages->commit();
  for (auto& [guest, reply] : std::exchange(*_answers, {}))
    _door.answer(guest, lasting ? std::move(reply) : UNAVAILABLE);
}

}  // namespace qm
