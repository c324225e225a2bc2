// The result of a request to the account service or the game server. Requests never throw.
#pragma once

#include <string>
#include <string_view>

#include "base/json.h"

namespace qm {

struct HttpReply;

struct QKHttpResult {
  bool transport_ok = false;  // an HTTP answer came
  int status = 0;
  // What went wrong outside the service's own refusals. Without an answer: "not_sent", "lost", "no_session" (there is
  // no session to ask with) or "oauth_..."; with one: "invalid_json", "invalid_response".
  std::string error_kind;
  Json data;  // the answer's body; null when it was empty or no JSON

  bool is_success() const { return transport_ok && error_kind.empty() && status >= 200 && status < 300; }
  bool is_transport_error() const { return !transport_ok; }  // also for "no_session"
  const Json& object() const { return data.is_object() ? data : get_record(data, ""); }
  std::string error_code() const;  // the service's, like "NOT_ENOUGH_DUST"; empty when it sent none
  std::string message() const;     // English, for the log

  static QKHttpResult transport_failure(std::string_view kind, std::string_view message);
  static QKHttpResult of(const HttpReply& reply);

 private:
  std::string _message;
};

}  // namespace qm
