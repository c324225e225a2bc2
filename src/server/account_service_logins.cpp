// The account and its sign-in methods. A player with at least one is a member; a guest who adds one keeps everything.
#include <algorithm>

#include "base/digest.h"
#include "base/text.h"
#include "platform/auth_service.h"
#include "server/account_service.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

constexpr std::string_view LOGINS_PATH = "/account/identities/", REMOVE = "/remove";

std::string email_in(const Json& body) { return lower(trim(get_text(body, "email"))); }
std::string username_in(const Json& body) { return AuthService::normalize_username(get_text(body, "username")); }

bool is_email(std::string_view text) {
  const size_t at = text.find('@');
  return at != std::string_view::npos && at > 0 && at + 1 < text.size() && text.size() <= 254 &&
         std::none_of(text.begin(), text.end(), [](unsigned char c) { return c <= ' ' || c == 0x7f; });
}

GameAnswer refused(const std::string& code) { return refusal(code, "", code == "INVALID_REQUEST" ? 400 : 409); }

}  // namespace

void AccountService::_answer_account(const Call& call) {
  const std::string& account = call.caller.account;
  if (call.is("GET /account")) return call.reply(_describe(account));
  if (call.is("POST /account/password")) return _add_password(call, account);
  if (call.is("PATCH /account/username")) return _confirm(call, [this, call] { return _rename(call); });
  if (call.method == "POST" && starts_with(call.path, LOGINS_PATH) && ends_with(call.path, REMOVE)) {
    std::string id = call.path.substr(LOGINS_PATH.size());
    id.resize(id.size() - std::min(id.size(), REMOVE.size()));
    return _confirm(call, [this, call, id] { return _remove_login(call, id); });
  }
  call.reply(refusal("NOT_FOUND", "There is nothing here.", 404));
}

GameAnswer AccountService::_describe(const std::string& account) {
  const StoredAccount known = _store.account(account).value_or(StoredAccount{});
  Json identities = Json::array();
  std::string email;
  for (const Login& login : _store.logins(account)) {
    identities.push_back({{"id", login.id}, {"provider", login.provider}, {"email", login.email}});
    if (login.provider == AccountStore::PASSWORD) email = login.email;
  }
  return {200,
          {{"accountId", account},
           {"username", known.username},
           {"email", email},
           {"isGuest", known.guest},
           {"identities", std::move(identities)}}};
}

// A password

std::string AccountService::_login_problem(const Json& wanted, const std::string& account) {
  const std::string email = email_in(wanted), username = username_in(wanted);
  if (!is_email(email)) return "INVALID_REQUEST";
  if (!AuthService::username_problem(username).empty()) return "INVALID_USERNAME_FORMAT";
  if (length(get_text(wanted, "password")) < MIN_PASSWORD) return "WEAK_PASSWORD";
  for (const Login& login : _store.logins(account))
    if (login.provider == AccountStore::PASSWORD) return "INVALID_REQUEST";  // the account has a password
  if (_store.login(AccountStore::PASSWORD, email)) return "EMAIL_ALREADY_REGISTERED";
  const std::string holder = _store.account_named(username);
  return holder.empty() || holder == account ? "" : "USERNAME_ALREADY_TAKEN";
}

void AccountService::_add_password(const Call& call, const std::string& account) {
  // A guest whose answer was lost asks again, and has this login by then.
  const auto known = _store.login(AccountStore::PASSWORD, email_in(call.body));
  if (known && known->account == account)
    return _check_password(account, known->password, call, "password", [this, call] { return _rename(call); });
  if (const std::string problem = _login_problem(call.body, account); !problem.empty())
    return call.reply(refused(problem));
  const bool member = _store.player(account).has_value();  // anybody can be a guest
  const PasswordKeeper::Asker asker = _asker(call, member);
  constexpr size_t MEMBER_BYTES = 4096;  // an account, its login and what it owns from the start
  if (_passwords.is_full(asker) || (!member && !_may_store(call, MEMBER_BYTES))) return call.reply(rate_limited());
  _passwords.store(
      get_text(call.body, "password"),
      [this, call, account](const std::string& stored) {
        if (stored.empty()) return call.reply(refusal("INTERNAL_ERROR", "The password could not be stored.", 500));
        // Somebody else may have taken the name meanwhile.
        if (const std::string problem = _login_problem(call.body, account); !problem.empty())
          return call.reply(refused(problem));
        const std::string email = email_in(call.body), owner = account.empty() ? _store.add_account() : account;
        _store.rename(owner, username_in(call.body));
        _store.add_login({"", owner, std::string(AccountStore::PASSWORD), email, email, stored});
        _make_member(owner, true);
        call.reply(account.empty() ? _open_session(owner, call) : _describe(owner));
      },
      asker);
}

void AccountService::_confirm(const Call& call, std::function<GameAnswer()> then) {
  for (const Login& login : _store.logins(call.caller.account))
    if (login.provider == AccountStore::PASSWORD)
      return _check_password(login.account, login.password, call, "currentPassword", std::move(then));
  call.reply(then());
}

// Changes

GameAnswer AccountService::_rename(const Call& call) {
  const std::string name = username_in(call.body), holder = _store.account_named(name);
  if (!AuthService::username_problem(name).empty()) return refused("INVALID_USERNAME_FORMAT");
  if (!holder.empty() && holder != call.caller.account) return refused("USERNAME_ALREADY_TAKEN");
  _store.rename(call.caller.account, name);
  return _describe(call.caller.account);
}

GameAnswer AccountService::_remove_login(const Call& call, const std::string& id) {
  const std::vector<Login> logins = _store.logins(call.caller.account);
  if (std::none_of(logins.begin(), logins.end(), [&](const Login& login) { return login.id == id; }))
    return refusal("IDENTITY_NOT_FOUND", "The account has no such login.", 404);
  if (logins.size() == 1) return refusal("LAST_CREDENTIAL", "Without it nobody could sign in any more.");
  _store.remove_login(id);
  return _describe(call.caller.account);
}

// Members

std::string AccountService::_account_with(const Login& login) {
  if (const auto known = _store.login(login.provider, login.subject)) return known->account;
  Login added = login;
  if (added.account.empty()) added.account = _store.add_account();
  _store.add_login(added);
  _make_member(added.account, false);
  return added.account;
}

// Creates what a member owns. The game asks later for a name that was not chosen.
void AccountService::_make_member(const std::string& account, bool name_chosen) {
  std::optional<GamePlayer> player = _store.player(account);
  if (!player) {
    player = _rules.new_member(name_chosen);
    if (_store.value(account, std::string(TUTORIAL)).version > 0) _rules.win_tutorial(*player);
  }
  player->name_confirmed |= name_chosen;
  _store.save(account, *player);
  const auto known = _store.account(account);
  if (!known || !known->username.empty()) return;
  std::string name;
  do name = "player_" + to_hex(random_bytes(4));
  while (!_store.account_named(name).empty());
  _store.rename(account, name);
}

}  // namespace qm
