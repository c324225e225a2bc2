// The client of the account service: it signs the player in, keeps the session and sends requests in the player's name.
// Screens get the one client from AuthService::client() and hold it while they wait for an answer.
//
//   POST /auth/guest                {}                                 gives a session
//   POST /auth/register             {email, username, password}        gives a session
//   POST /auth/login                {identifier, password, replace}    gives a session; `replace`: an installation's id
//   POST /auth/refresh              {refreshToken}                     gives {accessToken, expiresIn}
//   POST /auth/logout               {refreshToken}
//   GET  /account                                                      gives the account
//   PATCH /account/username         {username, currentPassword}
//   POST /account/password          {email, username, password}
//   POST /account/identities/ID/remove  {currentPassword}
//
// A session is {accountId, isGuest, accessToken, expiresIn (seconds), refreshToken}. Requests under "/auth" also carry
// the installation block. A refusal is a 4xx status with {code, message}; one for too many devices also lists their
// `installations`.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/listeners.h"
#include "platform/qk_http_client.h"
#include "platform/qk_session_store.h"

namespace qm {

class QKAuthClient : public std::enable_shared_from_this<QKAuthClient> {
 public:
  // Refusals after which a saved session cannot be brought back
  static constexpr std::array<std::string_view, 3> TERMINAL_REFRESH_CODES = {"UNAUTHENTICATED", "INSTALLATION_REVOKED",
                                                                             "ACCOUNT_NOT_FOUND"};

  static std::shared_ptr<QKAuthClient> create(std::string_view name);  // a public name of the program

  // The session
  bool is_signed_in() const { return _signed_in; }
  std::string account_id() const { return _signed_in ? store.account_id : ""; }
  Json session_info() const { return {{"accountId", account_id()}, {"isGuest", _signed_in && store.guest}}; }
  Task<QKHttpResult> restore_session();  // of the last run; "no_session" when there is none
  Task<QKHttpResult> refresh();          // a new access token
  Task<QKHttpResult> logout();           // ends the session here, whatever the service says
  Listeners session_lost;                // called when it ended without the player's doing

  // Signing in: successful ones open a session in place of the old one
  Task<QKHttpResult> guest();
  Task<QKHttpResult> password_login(std::string identifier, std::string password, std::string replace = "");
  Task<QKHttpResult> register_(std::string email, std::string username, std::string password);
  Task<QKHttpResult> start_session(std::string path, Json body);  // any other way to sign in; `body`: all that is sent

  // This device
  Json installation_block() const;  // {client, installationId, platform}
  void reset_installation() { store.rename_device(); }
  // The devices that this one could replace: {id, platform, lastUsedAt, lastSeenAt, createdAt}
  static const Json& installations_of(const QKHttpResult& refusal);

  // A request in the player's name, or in nobody's when nobody is signed in. It is not sent when another player has
  // signed in meanwhile.
  Task<QKHttpResult> request(std::string method, std::string path, Json body = nullptr, QKHttpOptions options = {});

  QKSessionStore store;
  QKHttpClient http{store.access_token};
  std::function<void()> on_session_changed;  // for the owner: called first when another player, or none, is signed in

 private:
  explicit QKAuthClient(std::string_view name) : _name(name) {}
  Task<> _refresh(int session, Completion<QKHttpResult> done);
  void _change_session(bool signed_in);
  Json _sign_in_body(Json fields) const;

  std::string _name;
  bool _signed_in = false;
  int _session = 0;                                     // counts the changes of session
  std::optional<Completion<QKHttpResult>> _refreshing;  // one at a time: each new access token ends the one before
  TaskScope _tasks;
};

// Requests about the signed-in player's account.
class QKAccountApi {
 public:
  explicit QKAccountApi(std::shared_ptr<QKAuthClient> client) : _client(std::move(client)) {}
  Task<QKHttpResult> me() const;
  Task<QKHttpResult> update_username(std::string name, std::string current_password) const;
  Task<QKHttpResult> link_password(std::string email, std::string username, std::string password) const;
  Task<QKHttpResult> unlink_identity(std::string identity, std::string current_password) const;

 private:
  std::shared_ptr<QKAuthClient> _client;
};

}  // namespace qm
