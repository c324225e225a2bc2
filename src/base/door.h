// The server's end of the network: each port takes HTTP requests and web sockets alike. `look` hands over everything
// that has arrived; nothing runs between its calls.
//
//   Door door;  door.open(9080);
//   for (;;)
//     for (Door::Arrival& arrival : door.look(20)) ...
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace qm {

struct PageRequest {
  std::string method, path, query;                           // "/healthz", "all=1"
  std::vector<std::pair<std::string, std::string>> headers;  // names in lower case
  std::string body;
  std::string from;  // the sender's address; behind a proxy, the proxy's
  std::string header(std::string_view name) const;
};
struct PageReply {
  int status = 200;
  std::string body;
  std::string type = "application/json";
  std::vector<std::pair<std::string, std::string>> headers = {};
  std::string file = {};  // sent as the body, and read while it is sent
};

class Door {
 public:
  static constexpr size_t MOST_IN = 64 * 1024 - 1;         // bytes of a text from outside; a longer one is not read
  static constexpr size_t MOST_OUT = 8 * 1024 * 1024;      // bytes that may wait for a client that does not read
  static constexpr size_t MOST_UNREAD = 256 * 1024;        // with more unread bytes, a client is not listened to
  static constexpr size_t LONGEST_PAGE = 2 * 1024 * 1024;  // bytes of a request's body
  static constexpr size_t SHORT = 8 * 1024;              // bytes; longer texts and bodies are handed over one at a time
  static constexpr size_t MOST_LONG = 64 * 1024 * 1024;  // bytes of waiting bodies, each counted like the newest one
  static constexpr double IDLE_SECONDS = 30;             // of a connection that is no web socket
  static constexpr double STUCK_SECONDS = 60;            // within which a text must be sent, even over a slow line

  using Guest = int64_t;  // a connection: above 0, and never used again
  struct Arrival {
    enum class Kind { opened, text, closed, page } kind;  // the first three belong to web sockets
    Guest guest;
    std::string text;
    PageRequest page;  // waits for one `answer`
  };

  Door();
  ~Door();
  Door(const Door&) = delete;

  // Port 0 stands for any free one. Returns the port, or 0 when it is taken.
  int open(int port, bool to_everybody = false);
  // Waits at most this long for something to arrive. Returns one long text or page at most; the rest waits.
  std::vector<Arrival> look(int wait_ms = 0);
  void send(Guest guest, std::string text);
  void close(Guest guest, std::string_view reason = "");  // once it has received what was sent
  void answer(Guest guest, PageReply reply);
  size_t guests() const;  // connections of both kinds

  struct House;

 private:
  std::unique_ptr<House> _house;
};

}  // namespace qm
