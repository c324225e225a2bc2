// Connections in a web page: the browser's own.
#include "base/browser.h"
#include "base/text.h"
#include "base/web_socket.h"

namespace qm {

class WebSocket::Line {
 public:
  Line(const std::string& url, size_t most_in) : id(qm_socket_open(url.c_str(), static_cast<double>(most_in))) {}
  ~Line() {
    qm_socket_close(id, "");
    qm_socket_end(id);
  }
  const int id;
};

WebSocket::WebSocket() = default;
WebSocket::~WebSocket() = default;
WebSocket::WebSocket(WebSocket&&) noexcept = default;
WebSocket& WebSocket::operator=(WebSocket&&) noexcept = default;

bool WebSocket::connect(std::string_view url) {
  if (!starts_with(url, "ws://") && !starts_with(url, "wss://")) return false;
  _line = std::make_shared<Line>(std::string(url), most_in);
  return true;
}

void WebSocket::poll() {}

WebSocket::State WebSocket::state() const {
  return _line ? static_cast<State>(qm_socket_state(_line->id)) : State::closed;
}

bool WebSocket::send(std::string text) {
  if (state() != State::open || qm_socket_waiting(_line->id) + text.size() > most_out) return false;
  qm_socket_send(_line->id, text.c_str());
  return true;
}

std::optional<std::string> WebSocket::receive() {
  char* text = _line ? qm_socket_receive(_line->id) : nullptr;
  return text ? std::optional(taken(text)) : std::nullopt;
}

void WebSocket::close(std::string_view reason) {
  if (_line) qm_socket_close(_line->id, std::string(reason).c_str());
}

std::string WebSocket::close_reason() const { return _line ? taken(qm_socket_reason(_line->id)) : ""; }

}  // namespace qm
