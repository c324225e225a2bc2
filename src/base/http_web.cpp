// Requests in a web page: the browser's own, which follows redirections and checks certificates itself.
#include <memory>

#include "base/browser.h"
#include "base/http.h"
#include "base/json.h"
#include "base/text.h"

namespace qm {

namespace {

class Transfer {
 public:
  explicit Transfer(const HttpRequest& request) {
    Json headers = Json::object();
    for (const auto& [name, value] : request.headers) headers[name] = value;
    _id =
        qm_request_begin(request.method.c_str(), request.url.c_str(), write_json(headers).c_str(), request.body.data(),
                         request.body.size(), request.timeout, static_cast<double>(request.most_bytes));
  }
  ~Transfer() { qm_request_end(_id); }
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;

  bool done() const { return qm_request_state(_id) >= 0; }
  HttpReply reply() const {
    HttpReply reply;
    reply.result = static_cast<HttpReply::Result>(qm_request_state(_id));
    reply.status = qm_request_status(_id);
    const std::string headers = taken(qm_request_headers(_id));
    for (const std::string& line : split(headers, "\n"))
      if (const size_t colon = line.find(':'); colon != std::string::npos)
        reply.headers.emplace_back(lower(line.substr(0, colon)), std::string(trim(line.substr(colon + 1))));
    reply.body.resize(qm_request_length(_id));
    if (!reply.body.empty()) qm_request_read(_id, reply.body.data());
    return reply;
  }

 private:
  int _id;
};

}  // namespace

Task<HttpReply> http(HttpRequest request) {
  const auto transfer = std::make_unique<Transfer>(request);
  while (!transfer->done()) co_await next_frame();
  co_return transfer->reply();
}

}  // namespace qm
