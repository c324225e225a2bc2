// A connection to a server that carries texts both ways. It works only while its owner calls `poll`, once a frame.
//
//   WebSocket socket;
//   socket.connect("wss://play.example.org/");
//   each frame:  socket.poll();  while (auto text = socket.receive()) take(*text);
#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace qm {

class WebSocket {
 public:
  enum class State { closed, connecting, open };

  WebSocket();
  ~WebSocket();  // closes it
  WebSocket(WebSocket&&) noexcept;
  WebSocket& operator=(WebSocket&&) noexcept;

  size_t most_in = 8 * 1024 * 1024;   // bytes of one text; a longer one ends the connection
  size_t most_out = 1 * 1024 * 1024;  // bytes that may wait to be sent

  // "ws://" or "wss://"; the latter checks the certificate and its name against the system's store. False: bad URL.
  bool connect(std::string_view url);
  void poll();
  State state() const;
  bool send(std::string text);           // false: not open, or too much is waiting
  std::optional<std::string> receive();  // the oldest text not taken yet
  void close(std::string_view reason = "");
  std::string close_reason() const;  // that the server gave, if it did

  class Line;  // the connection itself

 private:
  std::shared_ptr<Line> _line;
};

}  // namespace qm
