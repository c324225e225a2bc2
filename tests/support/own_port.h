// A free port of this machine for a test whose server stops and starts again. Meanwhile the system gives it to no other
// program.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace qm {

class OwnPort {
 public:
  OwnPort() : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    const int shared = 1;  // the server can listen there all the same
    setsockopt(_socket, SOL_SOCKET, SO_REUSEADDR, &shared, sizeof shared);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    auto* place = reinterpret_cast<sockaddr*>(&address);
    if (bind(_socket, place, length) == 0 && getsockname(_socket, place, &length) == 0) _port = ntohs(address.sin_port);
  }
  ~OwnPort() { close(_socket); }
  OwnPort(const OwnPort&) = delete;

  operator int() const { return _port; }

 private:
  int _socket, _port = 0;
};

}  // namespace qm
