#include "platform/qk_auth_client.h"

#include <algorithm>

#include "base/clock.h"
#include "base/text.h"
#include "platform/system.h"

namespace qm {

namespace {

constexpr QKHttpOptions SIGNING_IN = {false, false, false};
constexpr QKHttpOptions ASKING = {false, true, false};

QKHttpResult no_session() { return QKHttpResult::transport_failure("no_session", "nobody is signed in"); }

bool is_terminal(const std::string& code) {
  const auto& codes = QKAuthClient::TERMINAL_REFRESH_CODES;
  return std::find(codes.begin(), codes.end(), code) != codes.end();
}

// A wrong password has the same status, but another code.
bool is_refused_token(const QKHttpResult& result) {
  return result.status == 401 && (result.error_code().empty() || is_terminal(result.error_code()));
}

}  // namespace

std::shared_ptr<QKAuthClient> QKAuthClient::create(std::string_view name) {
  std::shared_ptr<QKAuthClient> client(new QKAuthClient(name));
  client->store.load();
  return client;
}

// The session

void QKAuthClient::_change_session(bool signed_in) {
  ++_session;
  _signed_in = signed_in;
  _refreshing.reset();
  http.invalidate_prefix("");
  if (on_session_changed) on_session_changed();
}

Task<QKHttpResult> QKAuthClient::restore_session() {
  const auto alive = shared_from_this();
  if (_signed_in) {
    QKHttpResult restored;
    restored.transport_ok = true;
    restored.status = 200;
    co_return restored;
  }
  QKHttpResult result = co_await refresh();
  co_return result;
}

Task<QKHttpResult> QKAuthClient::refresh() {
  const auto alive = shared_from_this();
  if (store.refresh_token.empty()) co_return no_session();
  const bool first = !_refreshing;
  if (first) _refreshing.emplace();
  const Completion<QKHttpResult> done = *_refreshing;
  if (first) _tasks.start(_refresh(_session, done));
  QKHttpResult result = co_await done;
  co_return result;
}

// Runs in the client's own scope: others may wait for it after the screen that asked first has gone.
Task<> QKAuthClient::_refresh(int session, Completion<QKHttpResult> done) {
  Json body = _sign_in_body({{"refreshToken", store.refresh_token}});
  QKHttpResult result = co_await http.post_json("/auth/refresh", std::move(body), SIGNING_IN);
  if (session != _session) {
    result = no_session();
  } else {
    _refreshing.reset();
    if (result.is_success() && !store.renew_access(result.object())) result.error_kind = "invalid_response";
    if (result.is_success() && !_signed_in) _change_session(true);
    if (is_terminal(result.error_code())) {
      store.close_session();
      // A copy of the folder may have signed in under the same name: each would always end the other's session.
      if (result.error_code() == "UNAUTHENTICATED" && store.refresh_token.empty()) store.rename_device();
      const bool was_signed_in = _signed_in;
      _change_session(false);
      if (was_signed_in) session_lost.tell();
    }
  }
  done.finish(result);
}

Task<QKHttpResult> QKAuthClient::logout() {
  const auto alive = shared_from_this();
  if (store.refresh_token.empty()) co_return no_session();
  Json body = _sign_in_body({{"refreshToken", store.refresh_token}});
  store.close_session();
  _change_session(false);
  QKHttpResult result = co_await http.post_json("/auth/logout", std::move(body), SIGNING_IN);
  co_return result;
}

// Signing in

Json QKAuthClient::_sign_in_body(Json fields) const {
  fields.update(installation_block());
  return fields;
}

Task<QKHttpResult> QKAuthClient::guest() { return start_session("/auth/guest", installation_block()); }

Task<QKHttpResult> QKAuthClient::password_login(std::string identifier, std::string password, std::string replace) {
  Json fields = {{"identifier", identifier}, {"password", password}};
  if (!replace.empty()) fields["replace"] = replace;
  return start_session("/auth/login", _sign_in_body(std::move(fields)));
}

Task<QKHttpResult> QKAuthClient::register_(std::string email, std::string username, std::string password) {
  const auto alive = shared_from_this();
  Json body = _sign_in_body({{"email", email}, {"username", username}, {"password", password}});
  QKHttpResult result = co_await start_session("/auth/register", std::move(body));
  // The account is the player's own if an earlier answer was lost. Its password tells.
  if (result.error_code() == "EMAIL_ALREADY_REGISTERED") {
    QKHttpResult entered = co_await password_login(email, password);
    if (entered.is_success()) result = std::move(entered);
  }
  co_return result;
}

Task<QKHttpResult> QKAuthClient::start_session(std::string path, Json body) {
  const auto alive = shared_from_this();
  QKHttpResult result = co_await http.post_json(std::move(path), std::move(body), SIGNING_IN);
  if (!result.is_success()) co_return result;
  if (store.open_session(result.object()))
    _change_session(true);
  else
    result.error_kind = "invalid_response";
  co_return result;
}

// This device

Json QKAuthClient::installation_block() const {
  return {{"client", _name}, {"installationId", store.installation}, {"platform", os_name()}};
}

const Json& QKAuthClient::installations_of(const QKHttpResult& refusal) {
  return get_list(refusal.data, "installations");
}

// Requests

Task<QKHttpResult> QKAuthClient::request(std::string method, std::string path, Json body, QKHttpOptions options) {
  const auto alive = shared_from_this();
  const int session = _session;
  const bool as_player = options.bearer && _signed_in;
  bool renewed = false;
  if (as_player && store.access_is_stale(unix_time())) {
    const QKHttpResult access = co_await refresh();
    if (!access.is_success()) co_return access;
    renewed = true;
  }
  if (session != _session) co_return no_session();
  QKHttpResult result = co_await http.send(method, path, body, options);
  if (!as_player || renewed || session != _session || !is_refused_token(result)) co_return result;
  // The service ended the token early, or the clock here was moved.
  const QKHttpResult access = co_await refresh();
  if (!access.is_success()) co_return access;
  if (session != _session) co_return no_session();
  result = co_await http.send(std::move(method), std::move(path), std::move(body), options);
  co_return result;
}

// The account

namespace {

Task<QKHttpResult> read_account(std::shared_ptr<QKAuthClient> client) {
  QKHttpResult result = co_await client->request("GET", "/account");
  const Json& account = result.object();
  if (result.is_success() && get_text(account, "accountId") == client->account_id() &&
      get_bool(account, "isGuest") != client->store.guest) {
    client->store.guest = !client->store.guest;  // a guest who got a login is none any more
    client->store.save();
  }
  co_return result;
}

Task<QKHttpResult> change_account(std::shared_ptr<QKAuthClient> client, std::string method, std::string path,
                                  Json body) {
  QKHttpResult result = co_await client->request(std::move(method), std::move(path), std::move(body), ASKING);
  client->http.invalidate_prefix("/account");
  co_return result;
}

}  // namespace

Task<QKHttpResult> QKAccountApi::me() const { return read_account(_client); }

Task<QKHttpResult> QKAccountApi::update_username(std::string name, std::string current_password) const {
  return change_account(_client, "PATCH", "/account/username",
                        {{"username", name}, {"currentPassword", current_password}});
}

Task<QKHttpResult> QKAccountApi::link_password(std::string email, std::string username, std::string password) const {
  return change_account(_client, "POST", "/account/password",
                        {{"email", email}, {"username", username}, {"password", password}});
}

Task<QKHttpResult> QKAccountApi::unlink_identity(std::string identity, std::string current_password) const {
  return change_account(_client, "POST", "/account/identities/" + percent_encode(identity) + "/remove",
                        {{"currentPassword", current_password}});
}

}  // namespace qm
