// Requests to servers. Requests are awaited in a task; when the task's scope ends, so does the transfer.
//
//   HttpRequest request;  request.url = address;
//   const HttpReply reply = co_await http(request);
//   if (reply.ok()) ...
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "base/task.h"

namespace qm {

struct HttpRequest {
  std::string method = "GET";
  std::string url;  // http and https only; certificates are checked
  std::vector<std::pair<std::string, std::string>> headers;
  std::string body;
  double timeout = 20;                  // seconds, for the whole transfer
  size_t most_bytes = 8 * 1024 * 1024;  // a longer reply fails
  bool gzip = true;
};

struct HttpReply {
  // How the transfer itself ended; the server's answer is in `status`.
  enum class Result { done, refused, no_connection, timed_out, too_long, failed };
  Result result = Result::failed;
  int status = 0;
  std::vector<std::pair<std::string, std::string>> headers;  // names in lower case
  std::string body;
  bool ok() const { return result == Result::done && status == 200; }
  std::string header(std::string_view name) const {
    for (const auto& [known, value] : headers)
      if (known == name) return value;
    return {};
  }
};

Task<HttpReply> http(HttpRequest request);

}  // namespace qm
