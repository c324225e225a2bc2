#include "platform/qk_oauth_flow.h"

#include <algorithm>

#include "base/text.h"
#include "platform/system.h"

namespace qm {

Task<QKHttpResult> QKOAuthFlow::run(std::string provider, double limit, std::string purpose) {
  const QKHttpResult begun = co_await start(provider, purpose);
  if (!begun.is_success()) co_return begun;
  const std::string url = get_text(begun.object(), "authorizationUrl");
  if (last_state.empty() || !is_openable(url))
    co_return QKHttpResult::transport_failure("oauth_failed", "the service named no page to open");
  opener(url);
  QKHttpResult result = co_await await_page(provider, last_state, limit, purpose);
  co_return result;
}

Task<QKHttpResult> QKOAuthFlow::await_page(std::string provider, std::string state, double limit, std::string purpose) {
  last_state = state;
  const std::string word = co_await poll_status(state, limit);
  if (word != "ready") co_return QKHttpResult::transport_failure("oauth_" + word, "the login did not become ready");
  QKHttpResult result = co_await complete(provider, state, "", purpose);
  co_return result;
}

void QKOAuthFlow::cancel() {
  if (!_waiting) return;
  const Completion<std::string> waiting = *_waiting;
  _waiting.reset();
  _tasks.stop_all();
  waiting.finish("cancelled");
}

Task<QKHttpResult> QKOAuthFlow::start(std::string provider, std::string purpose) {
  Json body = _client->installation_block();
  body.update({{"provider", provider}, {"purpose", purpose}});
  QKHttpResult result = co_await _client->request("POST", "/auth/oauth/start", std::move(body));
  last_state = get_text(result.object(), "state");
  co_return result;
}

Task<std::string> QKOAuthFlow::poll_status(std::string state, double limit) {
  cancel();
  _waiting.emplace();
  const Completion<std::string> word = *_waiting;
  _tasks.start(_poll(std::move(state), limit, word));
  std::string answer = co_await word;
  co_return answer;
}

// Keeps asking without a connection, since the player is on the provider's page meanwhile.
Task<> QKOAuthFlow::_poll(std::string state, double limit, Completion<std::string> word) {
  const std::string path = "/auth/oauth/status?state=" + percent_encode(state);
  std::string status = "pending";
  for (double waited = 0; status == "pending" && waited < limit; waited += POLL_SECONDS) {
    const QKHttpResult result = co_await _client->request("GET", path, nullptr, {false, false, true});
    if (result.is_success()) status = get_text(result.object(), "status", "failed");
    if (result.status >= 400 && result.status < 500) status = "failed";
    if (status == "pending") co_await real_seconds(POLL_SECONDS);
  }
  _waiting.reset();
  word.finish(status == "pending" ? "expired" : status);
}

Task<QKHttpResult> QKOAuthFlow::complete(std::string provider, std::string state, std::string replace,
                                         std::string purpose) {
  Json body = _client->installation_block();
  body.update({{"provider", provider}, {"state", state}, {"purpose", purpose}});
  if (!replace.empty()) body["replace"] = replace;
  if (purpose != "link") {
    QKHttpResult session = co_await _client->start_session("/auth/oauth/complete", std::move(body));
    co_return session;
  }
  QKHttpResult linked = co_await _client->request("POST", "/auth/oauth/complete", std::move(body));
  _client->http.invalidate_prefix("/account");
  co_return linked;
}

// The page

void QKOAuthFlow::open_authorization_url(const std::string& url) {
  if (is_openable(url)) open_in_browser(url);
}

bool QKOAuthFlow::is_openable(const std::string& url) {
  if (!std::all_of(url.begin(), url.end(), [](char c) { return c > ' ' && c < '\x7f'; })) return false;
  const bool secure = starts_with(url, "https://");
  if (!secure && !starts_with(url, "http://")) return false;
  const size_t from = url.find("://") + 3;
  const std::string place = url.substr(from, url.find_first_of("/\\?#", from) - from);
  if (place.empty() || place.find('@') != std::string::npos) return false;  // a name before an "@" hides the real place
  const std::string host = place[0] == '[' ? place.substr(0, place.find(']') + 1) : place.substr(0, place.find(':'));
  return secure ? !host.empty() : host == "localhost" || host == "127.0.0.1" || host == "[::1]";
}

}  // namespace qm
