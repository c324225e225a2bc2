// An account service in memory, by the same rules as the real one: sessions, the account, and the player's versioned
// data. It stands in for the network; a test decides when it answers, and which requests or answers are lost.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/digest.h"
#include "base/json.h"
#include "base/random.h"
#include "base/text.h"
#include "platform/qk_http_client.h"

namespace qm {

class TestService {
 public:
  TestService() {
    current() = this;
    QKHttpClient::transport = answer;
  }
  ~TestService() { current() = nullptr; }
  TestService(const TestService&) = delete;

  // The network
  bool online = true;
  double lost_requests = 0, lost_answers = 0;  // shares
  std::string unanswered;                      // a method whose requests arrive, and whose answers do not
  int most_frames = 0;                         // answers take up to this long
  Rng chance{1};
  std::vector<std::string> asked;    // "METHOD /path", in order
  std::vector<std::string> answers;  // to be given before all others: "status body", or "lost"

  // What it holds
  struct Stored {
    Json value;
    int64_t version = 0;
    std::map<std::string, int64_t> earlier;  // what was sent, and the version it became
  };
  struct Account {
    std::string name, password;
    Json player = Json::object();  // of /game/me
    std::map<std::string, Stored> data;
  };
  std::map<std::string, Account> accounts;
  std::map<std::string, std::string> access, refreshing;  // tokens of accounts
  std::vector<Json> bodies;                               // of all requests
  std::vector<Json> stored_values;                        // all that were ever stored

  void add(const std::string& id) { accounts[id] = {id, "password of " + id}; }
  int count(const std::string& request) const {
    return static_cast<int>(std::count(asked.begin(), asked.end(), request));
  }

 private:
  using Answer = std::pair<int, Json>;
  static TestService*& current() {
    static TestService* service = nullptr;
    return service;
  }

  static Task<HttpReply> answer(HttpRequest request) {
    TestService& service = *current();
    HttpReply reply;
    reply.result = HttpReply::Result::no_connection;
    if (!service.online) co_return reply;
    reply.result = HttpReply::Result::failed;
    int frames = service.most_frames > 0 ? service.chance.range(0, service.most_frames) : 0;
    for (; frames > 0; --frames) co_await next_frame();
    if (service.chance.chance(service.lost_requests)) co_return reply;
    const Answer answer = service._answer(request);
    frames = service.most_frames > 0 ? service.chance.range(0, service.most_frames) : 0;
    for (; frames > 0; --frames) co_await next_frame();
    if (answer.first == 0 || request.method == service.unanswered || service.chance.chance(service.lost_answers))
      co_return reply;
    reply.result = HttpReply::Result::done;
    reply.status = answer.first;
    reply.body = write_json(answer.second);
    co_return reply;
  }

  static Answer refuse(int status, const char* code) { return {status, {{"code", code}, {"message", code}}}; }

  Answer _answer(const HttpRequest& request) {
    const std::string path = request.url.substr(request.url.find('/', 8));
    const Json body = parse_json(request.body);
    asked.push_back(request.method + " " + path);
    bodies.push_back(body);
    if (!answers.empty()) {
      const std::string given = answers.front();
      answers.erase(answers.begin());
      return given == "lost" ? Answer{0, {}} : Answer{std::stoi(given), parse_json(given.substr(3))};
    }
    if (starts_with(path, "/auth/")) return _sign_in(path, body);
    std::string token;
    for (const auto& [name, value] : request.headers)
      if (name == "Authorization") token = value.substr(7);
    const auto holder = access.find(token);
    if (path == "/game/telemetry") return {200, Json::object()};
    if (holder == access.end()) return refuse(401, "UNAUTHENTICATED");
    return _ask(accounts[holder->second], holder->second, request.method, path, body);
  }

  Answer _sign_in(const std::string& path, const Json& body) {
    if (path == "/auth/refresh" || path == "/auth/logout") {
      const auto known = refreshing.find(get_text(body, "refreshToken"));
      if (known == refreshing.end()) return refuse(401, "UNAUTHENTICATED");
      const std::string id = known->second;
      if (path == "/auth/logout") return refreshing.erase(known), Answer{200, Json::object()};
      return {200, {{"accessToken", _token(access, id)}, {"expiresIn", 900}}};
    }
    std::string id = get_text(body, "identifier");
    if (path == "/auth/guest")
      add(id = "guest" + std::to_string(accounts.size()));
    else if (!accounts.count(id) || accounts[id].password != get_text(body, "password"))
      return refuse(401, "INVALID_CREDENTIALS");
    return {200,
            {{"accountId", id},
             {"isGuest", path == "/auth/guest"},
             {"accessToken", _token(access, id)},
             {"expiresIn", 900},
             {"refreshToken", _token(refreshing, id)}}};
  }
  std::string _token(std::map<std::string, std::string>& tokens, const std::string& id) {
    const std::string token = to_hex(random_bytes(16));
    tokens[token] = id;
    return token;
  }

  Answer _ask(Account& account, const std::string& id, const std::string& method, const std::string& path,
              const Json& body) {
    if (path == "/account")
      return {200, {{"accountId", id}, {"username", account.name}, {"isGuest", starts_with(id, "guest")}}};
    if (path == "/account/username") return account.name = get_text(body, "username"), Answer{200, Json::object()};
    if (path == "/game/me") {
      if (method == "PATCH") account.player.update(body);
      Json player = account.player;
      player["username"] = account.name;
      return {200, player};
    }
    if (starts_with(path, "/player/data/")) return _data(account.data[path.substr(13)], method, body);
    return {200, {{"gold", 5}}};
  }

  Answer _data(Stored& stored, const std::string& method, const Json& body) {
    const Json now = {{"value", stored.value}, {"version", stored.version}};
    if (method == "GET") return stored.version == 0 ? refuse(404, "NOT_FOUND") : Answer{200, now};
    const std::string sent = sha256(write_json(body));
    if (const auto before = stored.earlier.find(sent); before != stored.earlier.end())
      return {200, {{"version", before->second}}};
    if (get_int(body, "version") != stored.version) return refuse(409, "VERSION_CONFLICT");
    stored.value = get_record(body, "value");
    stored.earlier[sent] = ++stored.version;
    stored_values.push_back(stored.value);
    return {200, {{"version", stored.version}}};
  }
};

}  // namespace qm
