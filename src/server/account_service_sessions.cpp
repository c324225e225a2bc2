// Signing in and out. One installation of the game holds one session.
#include <algorithm>

#include "base/clock.h"
#include "base/digest.h"
#include "base/text.h"
#include "platform/steam_platform.h"
#include "server/account_service.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

constexpr size_t TOKEN_BYTES = 32, LONGEST_ID = 64;

GameAnswer signed_out() { return refusal("UNAUTHENTICATED", "This session is over.", 401); }
GameAnswer revoked() { return refusal("INSTALLATION_REVOKED", "Another device took this one's place.", 401); }

Json installations(const std::vector<Device>& devices) {
  Json list = Json::array();
  for (const Device& device : devices)
    list.push_back({{"id", device.installation},
                    {"platform", device.platform},
                    {"lastUsedAt", utc_date(static_cast<double>(device.used))}});
  return list;
}

}  // namespace

void AccountService::_answer_sign_in(const Call& call) {
  if (call.is("POST /auth/refresh")) return call.reply(_refresh(call.body));
  if (call.is("POST /auth/logout")) return call.reply(_log_out(call.body));
  if (const GameAnswer device = _check_device(call); !device.ok()) return call.reply(device);
  if (call.is("POST /auth/steam")) return call.reply(_steam(call));
  if (call.is("POST /auth/guest")) {
    constexpr size_t GUEST_BYTES = 1024;  // an account and its device
    return call.reply(_may_store(call, GUEST_BYTES) ? _open_session(_store.add_account(), call) : rate_limited());
  }
  if (call.is("POST /auth/register")) return _add_password(call, "");
  if (call.is("POST /auth/login")) return _log_in(call);
  call.reply(refusal("NOT_FOUND", "There is nothing here.", 404));
}

void AccountService::_log_in(const Call& call) {
  const std::string identifier = lower(trim(get_text(call.body, "identifier")));
  auto login = _store.login(AccountStore::PASSWORD, identifier);
  if (!login)
    for (Login& other : _store.logins(_store.account_named(identifier)))
      if (other.provider == AccountStore::PASSWORD) login = std::move(other);
  const std::string account = login ? login->account : "";
  // An unknown name may be as long as a request, so its attempts are counted under a digest.
  _check_password(login ? account : sha256(identifier), login ? login->password : "", call, "password",
                  [this, call, account] { return _open_session(account, call, get_text(call.body, "replace")); });
}

GameAnswer AccountService::_steam(const Call& call) {
  if (!_options.dev_logins) return refusal("STEAM_NOT_CONFIGURED", "This server does not know Steam.");
  const std::string ticket = get_text(call.body, "ticket");
  if (ticket.empty() || get_text(call.body, "identity") != SteamPlatform::WEB_IDENTITY)
    return refusal("STEAM_TICKET_INVALID", "The ticket is not valid.", 401);
  const std::string account = _account_with({"", "", "steam", sha256(ticket), "", ""});
  // Steam's sign-in offers no list of devices: the one unused for longest makes room.
  const std::vector<Device> devices = _store.devices(account);
  return _open_session(account, call, devices.size() < MOST_DEVICES ? "" : devices.back().installation);
}

// Sessions

GameAnswer AccountService::_check_device(const Call& call) {
  const std::string installation = get_text(call.body, "installationId");
  if (installation.empty() || installation.size() > LONGEST_ID) return invalid("The request does not name its device.");
  const auto known = _store.device(installation);
  // With Steam the game does not start over as a new device, so a revoked one may return.
  return known && known->revoked && call.path != "/auth/steam" ? revoked() : GameAnswer{};
}

GameAnswer AccountService::_open_session(const std::string& account, const Call& call, const std::string& replace) {
  const Device device{get_text(call.body, "installationId"), account,
                      cut(get_text(call.body, "platform"), 0, LONGEST_ID), static_cast<int64_t>(unix_time())};
  std::vector<Device> others = _store.devices(account);
  std::erase_if(others, [&](const Device& other) { return other.installation == device.installation; });
  const bool replaces = std::erase_if(others, [&](const Device& other) { return other.installation == replace; }) > 0;
  if (others.size() >= MOST_DEVICES) {
    GameAnswer answer = refusal("INSTALLATION_LIMIT_REACHED", "The account is in use on too many devices.");
    answer.body["installations"] = installations(others);
    return answer;
  }
  if (replaces) _store.revoke(replace);
  // The refresh token stays the same until the session ends: with a new one each time, one lost answer would sign the
  // player out.
  const std::string refresh = to_hex(random_bytes(TOKEN_BYTES));
  _store.sign_in(device, refresh);
  return {200,
          {{"accountId", account},
           {"isGuest", _store.account(account).value_or(StoredAccount{}).guest},
           {"accessToken", _new_access(device.installation)},
           {"expiresIn", ACCESS_SECONDS},
           {"refreshToken", refresh}}};
}

std::string AccountService::_new_access(const std::string& installation) {
  const std::string token = to_hex(random_bytes(TOKEN_BYTES));
  const auto now = static_cast<int64_t>(unix_time());
  _store.renew(installation, token, now + ACCESS_SECONDS, now);
  return token;
}

GameAnswer AccountService::_refresh(const Json& body) {
  const auto device = _store.device_refreshing(get_text(body, "refreshToken"));
  if (!device) return signed_out();
  if (device->revoked) return revoked();
  return {200, {{"accessToken", _new_access(device->installation)}, {"expiresIn", ACCESS_SECONDS}}};
}

GameAnswer AccountService::_log_out(const Json& body) {
  const auto device = _store.device_refreshing(get_text(body, "refreshToken"));
  if (!device) return signed_out();
  if (!device->revoked) _store.sign_out(device->installation);
  return {};
}

// Passwords

// For an unknown player, who has no stored password, the answer takes as long as for a wrong password. Strangers who
// guess lock nobody out: a device that the account knows has its own attempts, and comes first.
void AccountService::_check_password(const std::string& whose, const std::string& stored, const Call& call,
                                     std::string_view field, std::function<GameAnswer()> then) {
  const std::string device =
      call.caller.account.empty() ? get_text(call.body, "installationId") : call.caller.installation;
  const bool known = _store.knows(whose, device);
  const std::string tries = known ? whose + " " + device : whose;
  const PasswordKeeper::Asker asker = _asker(call, known);
  if (_passwords.is_full(asker) || !_may_try(tries)) return call.reply(rate_limited());
  _passwords.check(
      get_text(call.body, field), stored,
      [this, tries, reply = call.reply, then = std::move(then)](bool right) {
        if (!right) return reply(refusal("INVALID_CREDENTIALS", "The name or the password is wrong.", 401));
        _wrong.erase(tries);
        reply(then());
      },
      asker);
}

PasswordKeeper::Asker AccountService::_asker(const Call& call, bool known) {
  return {Allowance::network_of(call.from), known};
}

// Counts the attempt at once, so that a hundred guesses sent together are limited, too.
bool AccountService::_may_try(const std::string& whose) {
  const double now = steady_seconds();  // correcting the wall clock must not lock anybody out
  std::erase_if(_wrong, [&](const auto& entry) { return now - entry.second.back() >= WRONG_SECONDS; });
  std::vector<double>& times = _wrong[whose];
  std::erase_if(times, [&](double time) { return now - time >= WRONG_SECONDS; });
  if (times.size() >= MOST_WRONG_PASSWORDS) return false;
  times.push_back(now);
  return true;
}

// The disk

bool AccountService::_may_store(const Call& call, size_t bytes) {
  return _allowance.spend(call.from, bytes, steady_seconds());
}

}  // namespace qm
