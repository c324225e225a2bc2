#include "platform/qk_http_client.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/player/match_config.h"

namespace qm {

Task<HttpReply> (*QKHttpClient::transport)(HttpRequest) = http;

namespace {

const bool registered = (on_reset([] { QKHttpClient::transport = http; }), true);

std::string base_url() {
  std::string url = MatchConfig::baked_setting(MatchConfig::AUTH_URL_SETTING);
  if (url.empty()) url = MatchConfig::DEFAULT_AUTH_URL;
  while (ends_with(url, "/")) url.pop_back();
  return url;
}

// Leaves out the query, which may hold a secret.
void report(const std::string& method, const std::string& path, const QKHttpResult& result) {
  if (result.is_success() || (result.transport_ok && result.status >= 400 && result.status < 500)) return;
  const std::string reason = !result.transport_ok        ? result.message()
                             : result.error_kind.empty() ? std::to_string(result.status)
                                                         : "the answer cannot be read";
  QM_WARN(method + " " + path.substr(0, path.find('?')) + " failed: " + reason);
}

}  // namespace

Task<QKHttpResult> QKHttpClient::get_json(std::string path, QKHttpOptions options) {
  return send("GET", std::move(path), nullptr, options);
}

Task<QKHttpResult> QKHttpClient::post_json(std::string path, Json body, QKHttpOptions options) {
  return send("POST", std::move(path), std::move(body), options);
}

HttpRequest QKHttpClient::_request(const std::string& method, const std::string& path, const Json& body,
                                   bool bearer) const {
  HttpRequest request;
  request.method = method;
  request.url = base_url() + path;
  request.headers = {{"Accept", "application/json"}};
  if (bearer && _token && !_token->empty()) request.headers.emplace_back("Authorization", "Bearer " + *_token);
  if (!body.is_null()) {
    request.headers.emplace_back("Content-Type", "application/json");
    request.body = write_json(body);
  }
  return request;
}

Task<QKHttpResult> QKHttpClient::send(std::string method, std::string path, Json body, QKHttpOptions options) {
  const bool keeps = method == "GET" && options.cache;
  if (keeps)
    if (const auto kept = _kept.find(path); kept != _kept.end() && steady_ms() < kept->second.until)
      co_return kept->second.result;
  const int invalidations = _invalidations;
  const HttpRequest request = _request(method, path, body, options.bearer);
  const HttpReply reply = co_await transport(request);
  QKHttpResult result = QKHttpResult::of(reply);
  if (!options.silent) report(method, path, result);
  if (keeps && result.is_success() && invalidations == _invalidations) _kept[path] = {result, steady_ms() + KEPT_MS};
  co_return result;
}

void QKHttpClient::invalidate_prefix(std::string_view prefix) {
  ++_invalidations;
  for (auto kept = _kept.begin(); kept != _kept.end();)
    kept = starts_with(kept->first, prefix) ? _kept.erase(kept) : std::next(kept);
}

}  // namespace qm
