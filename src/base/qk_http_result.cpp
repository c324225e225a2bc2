/*
 * Sorts an HTTP reply into requests that were not sent, answers that were lost and answers that
 * came. The order of steps in of() matters: the body is parsed before the proxy check, because
 * that check looks for a code in it.
 */
#include "base/qk_http_result.h"

#include "base/http.h"

namespace qm {

std::string QKHttpResult::error_code() const { return is_success() ? "" : get_text(data, "code"); }
std::string QKHttpResult::message() const { return is_success() ? "" : get_text(data, "message", _message); }

QKHttpResult QKHttpResult::transport_failure(std::string_view kind, std::string_view message) {
  QKHttpResult result;
  result.error_kind = kind;
  result._message = message;
  return result;
}

QKHttpResult QKHttpResult::of(const HttpReply& reply) {
  using Result = HttpReply::Result;
  if (reply.result == Result::refused || reply.result == Result::no_connection)
    return transport_failure("not_sent", "the service cannot be reached");
  if (reply.result == Result::timed_out || reply.result == Result::failed)
    return transport_failure("lost", "the service did not answer");
  QKHttpResult result;
  result.transport_ok = true;
  result.status = reply.status;
  // Fails even with status 200, since an error kind rules out success. The body is not parsed.
  if (reply.result == Result::too_long) {
    result.error_kind = "invalid_response";
    return result;
  }
  JsonError fault;
  if (!reply.body.empty()) result.data = parse_json(reply.body, &fault);
  // A proxy answers in place of a service that is down. The service's own refusals have a code.
  if (reply.status >= 502 && reply.status <= 504 && result.error_code().empty())
    return transport_failure("lost", "the service behind the proxy did not answer");
  if (!fault.empty() && result.is_success()) result.error_kind = "invalid_json";  // a refusal may come as a page
  return result;
}

}  // namespace qm
