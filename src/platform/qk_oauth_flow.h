// Signing in through a provider's page, or adding that provider to the account: the game opens the page in the player's
// browser and waits until the service has heard from the provider.
//
//   POST /auth/oauth/start     {provider, purpose}                  gives {authorizationUrl, state, expiresAt}
//   GET  /auth/oauth/status?state=STATE                             gives {status}: "pending", "ready" or the problem
//   POST /auth/oauth/complete  {provider, state, purpose, replace}  gives a session, or nothing when linking
//
// The two POSTs also carry the installation block.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "platform/qk_auth_client.h"

namespace qm {

class QKOAuthFlow {
 public:
  explicit QKOAuthFlow(std::shared_ptr<QKAuthClient> client) : _client(std::move(client)) {}

  // The whole sign-in, within `limit` seconds. `purpose`: "login" or "link". "oauth_failed", "oauth_expired" and
  // "oauth_cancelled" are kinds of failure.
  Task<QKHttpResult> run(std::string provider, double limit, std::string purpose = "login");
  // The second half, for a page that is open already
  Task<QKHttpResult> await_page(std::string provider, std::string state, double limit, std::string purpose = "login");
  void cancel();  // ends the wait at once

  // Its steps
  Task<QKHttpResult> start(std::string provider, std::string purpose = "login");
  Task<std::string> poll_status(std::string state, double limit);  // "ready", or a word for what went wrong
  Task<QKHttpResult> complete(std::string provider, std::string state, std::string replace = "",
                              std::string purpose = "login");
  std::string last_state;

  // The page
  std::function<void(const std::string& url)> opener = open_authorization_url;
  static void open_authorization_url(const std::string& url);
  static bool is_openable(const std::string& url);  // https, or http to this machine; no blanks

 private:
  static constexpr double POLL_SECONDS = 1.5;
  Task<> _poll(std::string state, double limit, Completion<std::string> word);

  std::shared_ptr<QKAuthClient> _client;
  std::optional<Completion<std::string>> _waiting;
  TaskScope _tasks;
};

}  // namespace qm
