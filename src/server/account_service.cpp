#include "server/account_service.h"

#include <algorithm>

#include "base/clock.h"
#include "base/digest.h"
#include "base/text.h"
#include "core/player/cosmetics.h"
#include "platform/account_sync.h"
#include "platform/telemetry.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

constexpr std::string_view BEARER = "Bearer ", LOADOUT_PATH = "/internal/loadout/", PAGE_PATH = "/auth/oauth/page";

std::string token_of(const PageRequest& request) {
  const std::string given = request.header("authorization");
  return starts_with(given, BEARER) ? given.substr(BEARER.size()) : "";
}

bool is_own_machine(std::string_view address) { return starts_with(address, "127.") || address == "::1"; }

// The client's address: behind a proxy on this machine, the last one that the proxy names.
std::string asker(const PageRequest& request) {
  const std::string passed_on = request.header("x-forwarded-for");
  if (passed_on.empty() || !is_own_machine(request.from)) return request.from;
  return std::string(trim(std::string_view(passed_on).substr(passed_on.rfind(',') + 1)));
}

GameAnswer nothing_here() { return refusal("NOT_FOUND", "There is nothing here.", 404); }

}  // namespace

AccountService::AccountService(Options options, GameService rules)
    : _options(std::move(options)), _rules(std::move(rules)), _passwords(_options.password_memory) {}

void AccountService::take(const PageRequest& request, const HttpPages::Answer& answer) {
  if (request.path == PAGE_PATH) return answer(_page(request));
  Call call{request.method, request.path, request.query, request.header("host"), asker(request), Json::object(), {},
            nullptr,        nullptr};
  call.reply = [answer](const GameAnswer& given) { answer({given.status, write_json(given.body)}); };
  call.reply_text = [answer](std::string json) { answer({200, std::move(json)}); };
  if (!request.body.empty()) call.body = parse_json(request.body);
  if (!call.body.is_object()) return call.reply(invalid("The request's body is no JSON object."));
  const std::string token = token_of(request);
  if (starts_with(call.path, "/internal/")) {
    // The time to compare digests does not tell how much of a guess was right.
    const bool known = !_options.secret.empty() && sha256(token) == sha256(_options.secret);
    if (!known || !is_own_machine(request.from)) return call.reply(nothing_here());
    return call.reply(_answer_match_server(call));
  }
  if (!token.empty())
    if (const auto device = _store.device_asking(token, static_cast<int64_t>(unix_time()))) call.caller = *device;
  _answer(call);
}

bool AccountService::commit() {
  _passwords.tell();
  if (const double now = steady_seconds(); now >= _next_removal) {
    _next_removal = now + REMOVAL_SECONDS;
    _store.remove_old(static_cast<int64_t>(unix_time()));
  }
  return _store.commit();
}

Accounts::Answer AccountService::find(const std::string& token, Account& account) {
  const auto device = _store.device_asking(token, static_cast<int64_t>(unix_time()));
  if (!device) return Accounts::Answer::invalid;
  const auto known = _store.account(device->account);
  if (!known) return Accounts::Answer::unavailable;
  account = {known->id, known->username, 0, known->guest};
  return Accounts::Answer::known;
}

void AccountService::_answer(const Call& call) {
  if (call.is("POST /game/telemetry")) return call.reply(_take_telemetry(call));
  if (starts_with(call.path, "/auth/oauth/")) return call.reply(_answer_oauth(call));
  if (starts_with(call.path, "/auth/")) return _answer_sign_in(call);
  if (call.caller.account.empty()) return call.reply(refusal("UNAUTHENTICATED", "Nobody is signed in.", 401));
  if (starts_with(call.path, "/account")) return _answer_account(call);
  if (call.path == "/game/me") return call.reply(_me(call));
  for (const std::string_view kind : AccountSync::KEYS)
    if (call.path == std::string(AccountSync::DATA_PATH).append(kind))
      return call.method == "GET" ? call.reply_text(_stored_data(call.caller.account, std::string(kind)))
                                  : call.reply(_put_data(call, std::string(kind)));
  if (call.is("POST /game/tutorial")) return call.reply(_keep_tutorial_win(call));
  call.reply(starts_with(call.path, "/game/") ? _play(call) : nothing_here());
}

// The player's things

GameAnswer AccountService::_me(const Call& call) {
  StoredAccount account = _store.account(call.caller.account).value_or(StoredAccount{});  // if damaged, no answer lasts
  if (call.method == "PATCH") {
    const std::vector<std::string> unlocks = _store.player(account.id).value_or(GamePlayer()).unlocks;
    const auto wear = [&](std::string_view kind, const Json* wanted, auto sanitize, std::string& worn) {
      if (const std::string id = wanted ? sanitize(*wanted) : ""; wanted && Cosmetics::is_unlocked(kind, id, unlocks))
        worn = id;
    };
    wear("back", qm::find(call.body, "cardBack"), Cosmetics::sanitize_card_back, account.card_back);
    wear("avatar", qm::find(call.body, "avatar"), Cosmetics::sanitize_avatar, account.avatar);
    _store.dress(account.id, account.card_back, account.avatar);
  } else if (call.method != "GET") {
    return nothing_here();
  }
  Json me = {{"username", account.username}};
  if (!account.card_back.empty()) me["cardBack"] = account.card_back;  // else the device keeps its own
  if (!account.avatar.empty()) me["avatar"] = account.avatar;
  return {200, me};
}

// The stored text as it is: parsing and writing a long value would take longer than resolving ten turns.
std::string AccountService::_stored_data(const std::string& account, const std::string& kind) {
  const AccountStore::Value stored = _store.value(account, kind);
  return R"({"value":)" + (stored.version == 0 ? "{}" : stored.value) + R"(,"version":)" +
         std::to_string(stored.version) + "}";
}

GameAnswer AccountService::_put_data(const Call& call, const std::string& kind) {
  const std::string& account = call.caller.account;
  const Json *value = qm::find(call.body, "value"), *version = qm::find(call.body, "version");
  if (call.method != "PUT" || !value || !value->is_object() || !version || !version->is_number_integer())
    return invalid("A value and its version are missing.");
  const std::string text = write_json(*value);
  // Only growth counts, so that a player who plays all day is never refused.
  constexpr size_t LEAST = 100;  // bytes that each version leaves behind
  const size_t before = _store.value(account, kind).value.size();
  if (!_may_store(call, std::max(text.size(), before) - before + LEAST)) return rate_limited();
  const int64_t raised = _store.put(account, kind, text, *version);
  if (raised == 0) return refusal("VERSION_CONFLICT", "Another device was faster.");
  return {200, {{"version", raised}}};
}

GameAnswer AccountService::_play(const Call& call) {
  const std::string& account = call.caller.account;
  GameRequest request{call.method, call.path, call.body};
  std::optional<GamePlayer> player = _store.player(account);
  request.guest = !player;
  if (!player) player.emplace();
  if (call.path == GameService::LEADERBOARD_PATH && !request.guest)
    return {200, _rules.leaderboard(_store.best(LADDER_ROWS))};

  const std::string operation = request.guest ? "" : GameService::kept_under(request);
  if (!operation.empty())
    if (const auto before = _store.answer(account, operation)) return *before;
  const GamePlayer before = *player;
  GameAnswer answer = _rules.answer(*player, request);
  if (*player == before) return answer;
  _store.save(account, *player);
  if (!operation.empty()) _store.keep(account, operation, answer, static_cast<int64_t>(unix_time()));
  return answer;
}

// Guests play the tutorial on their device and own nothing: it pays when the account gets a login. Members win theirs
// on the match server.
GameAnswer AccountService::_keep_tutorial_win(const Call& call) {
  const std::string& account = call.caller.account;
  if (_store.player(account)) return nothing_here();
  if (_store.value(account, std::string(TUTORIAL)).version == 0) _store.put(account, std::string(TUTORIAL), "{}", 0);
  return {};
}

GameAnswer AccountService::_take_telemetry(const Call& call) {
  constexpr size_t MOST_BYTES = Telemetry::MAX_BATCH * (Telemetry::MAX_PROPS_BYTES + 4 * Telemetry::MAX_NAME);
  const std::string text = write_json(call.body);
  if (get_list(call.body, "events").empty() || text.size() > MOST_BYTES) return invalid("This is no batch of events.");
  if (!_may_store(call, text.size())) return rate_limited();
  _store.add_telemetry(static_cast<int64_t>(unix_time()), text);
  return {};
}

// The match server

GameAnswer AccountService::_answer_match_server(const Call& call) {
  if (call.is("POST /internal/match-result")) {
    MatchReport match = MatchReport::read(call.body);
    if (_options.pays_short_matches) match.seconds = -1;
    return _record_match(match);
  }
  if (call.method != "GET" || !starts_with(call.path, LOADOUT_PATH)) return nothing_here();
  const std::string account = call.path.substr(LOADOUT_PATH.size());
  std::optional<GamePlayer> player = _store.player(account);
  if (!player) return refusal("GUEST_NO_PROGRESS", "This account owns nothing.", 403);
  const GamePlayer before = *player;
  GameAnswer answer{200, _rules.loadout(*player)};
  if (!(*player == before)) _store.save(account, *player);
  return answer;
}

GameAnswer AccountService::_record_match(const MatchReport& match) {
  if (match.id.empty()) return invalid("The match has no id.");
  if (const auto before = _store.answer(AccountStore::MATCHES, match.id)) return *before;
  std::array<std::optional<GamePlayer>, 2> players;
  for (size_t seat = 0; seat < players.size(); ++seat) players[seat] = _store.player(match.seats[seat].account);
  const auto before = players;
  _rules.record_match(match, {players[0] ? &*players[0] : nullptr, players[1] ? &*players[1] : nullptr});
  for (size_t seat = 0; seat < players.size(); ++seat) {
    if (!players[seat]) continue;
    _store.save(match.seats[seat].account, *players[seat]);
    players[seat]->last_match = before[seat]->last_match;  // ignored below: it may be noted twice
  }
  if (players == before) return {};  // of guests, or given up at once: nothing is paid
  _store.keep(AccountStore::MATCHES, match.id, {}, static_cast<int64_t>(unix_time()));
  return {};
}

}  // namespace qm
