// JSON requests to the account service and the game server, which share one address (the build setting
// "qk/net/base_url"). Keep the client alive while you await a request.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "base/http.h"
#include "base/qk_http_result.h"

namespace qm {

struct QKHttpOptions {
  bool cache = true;    // a GET may be answered from the cache
  bool bearer = true;   // sends the session's access token
  bool silent = false;  // a request in the background, whose failure is not logged
};

class QKHttpClient {
 public:
  QKHttpClient() = default;  // without a session
  explicit QKHttpClient(const std::string& access_token) : _token(&access_token) {}
  QKHttpClient(const QKHttpClient&) = delete;

  Task<QKHttpResult> get_json(std::string path, QKHttpOptions options = {});
  Task<QKHttpResult> post_json(std::string path, Json body, QKHttpOptions options = {});
  Task<QKHttpResult> send(std::string method, std::string path, Json body, QKHttpOptions options = {});

  // Cached answers belong to one account: drop them at every change of session.
  void invalidate_prefix(std::string_view prefix);  // of paths; an empty one drops all

  static Task<HttpReply> (*transport)(HttpRequest);  // the network; tests and pages for developers answer themselves

 private:
  static constexpr int64_t KEPT_MS = 30'000;
  struct Kept {
    QKHttpResult result;
    int64_t until = 0;
  };
  HttpRequest _request(const std::string& method, const std::string& path, const Json& body, bool bearer) const;

  const std::string* _token = nullptr;
  std::map<std::string, Kept, std::less<>> _kept;  // by path
  int _invalidations = 0;                          // an answer requested before the last one is not cached
};

}  // namespace qm
