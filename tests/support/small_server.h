// A web server on this machine for tests of what fetches files. It answers between two frames, when the test calls
// `step`.
//
//   SmallServer server;  server.files["/list.json"] = "{}";
//   while (!arrived) stage.frame(), server.step();
#pragma once

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>
#include <string>
#include <vector>

namespace qm {

class SmallServer {
 public:
  SmallServer() : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);  // any free port
    socklen_t length = sizeof address;
    auto* place = reinterpret_cast<sockaddr*>(&address);
    if (bind(_socket, place, length) || listen(_socket, 16) || getsockname(_socket, place, &length)) return;
    _port = ntohs(address.sin_port);
  }
  ~SmallServer() {
    for (auto& [client, text] : _clients) close(client);
    close(_socket);
  }
  SmallServer(const SmallServer&) = delete;

  std::string url() const { return "http://127.0.0.1:" + std::to_string(_port); }
  std::map<std::string, std::string> files;  // by path; every other one is "404 Not Found"
  std::vector<std::string> asked;            // paths, in the order in which they were asked for

  // Waits up to a few milliseconds for something to do, so that a test that loops over it leaves the processor alone.
  void step(int wait_ms = 2) {
    std::vector<pollfd> waiting = {{_socket, POLLIN, 0}};
    for (const auto& [client, text] : _clients) waiting.push_back({client, POLLIN, 0});
    if (poll(waiting.data(), waiting.size(), wait_ms) <= 0) return;
    for (const pollfd& ready : waiting) {
      if (!ready.revents) continue;
      if (ready.fd == _socket)
        _clients[accept(_socket, nullptr, nullptr)];
      else
        _read(ready.fd);
    }
  }

 private:
  void _read(int client) {
    char bytes[4096];
    const ssize_t count = recv(client, bytes, sizeof bytes, 0);
    std::string& text = _clients[client];
    if (count > 0) text.append(bytes, static_cast<size_t>(count));
    if (count > 0 && text.find("\r\n\r\n") == std::string::npos) return;
    if (count > 0) _answer(client, text);
    close(client);
    _clients.erase(client);
  }
  void _answer(int client, const std::string& request) {
    const size_t from = request.find(' ') + 1;
    const std::string path = request.substr(from, request.find(' ', from) - from);
    asked.push_back(path);
    const auto file = files.find(path);
    const std::string body = file == files.end() ? "" : file->second;
    std::string reply = file == files.end() ? "HTTP/1.1 404 Not Found\r\n" : "HTTP/1.1 200 OK\r\n";
    reply += "Content-Length: " + std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" + body;
    for (size_t sent = 0; sent < reply.size();) {
      const ssize_t count = send(client, reply.data() + sent, reply.size() - sent, MSG_NOSIGNAL);
      if (count <= 0) return;
      sent += static_cast<size_t>(count);
    }
  }

  int _socket, _port = 0;
  std::map<int, std::string> _clients;  // what each has asked so far
};

}  // namespace qm
