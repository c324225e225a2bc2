// How long a match waits while a hundred players sign in at once. The server runs in a process of its own; another
// player keeps sending it short requests, whose answers go through the same loop as those to orders.
//
//   build/bin/qm_server_bench --benchmark_filter="sign_ins|guessed_at"
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <optional>
#include <thread>

#include "base/clock.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/http.h"
#include "core/catalogue/card_db.h"
#include "core/i18n.h"
#include "server/account_service.h"
#include "server/game_server.h"
#include "server/other_process.h"

namespace qm {
namespace {

constexpr int PORT = 19081, PLAYERS = 100;
const std::string PLACE = "http://127.0.0.1:" + std::to_string(PORT);

void serve(const std::string& file) {
  AccountService accounts({});
  GameServer server({});
  server.use_pages(&accounts);
  const bool ready = accounts.open(file).empty() && server.open(PORT) > 0;
  while (ready) server.step(20);
}

Task<> ask(HttpRequest request, std::vector<double>& waits, int& good) {
  const double began = steady_seconds();
  const HttpReply reply = co_await http(std::move(request));
  waits.push_back((steady_seconds() - began) * 1000);
  good += reply.ok();
}

HttpRequest sign_in(const std::string& path, int player) {
  const std::string name = "player" + std::to_string(player);
  Json body = {{"installationId", name},
               {"username", name},
               {"email", name + "@home.org"},
               {"password", "correct horse"},
               {"identifier", name}};
  const std::string home = fill("198.51.%d.%d", {player / 250 % 250, player % 250});  // as a proxy names it
  HttpRequest request{"POST", PLACE + path, {{"X-Forwarded-For", home}}, write_json(body)};
  request.timeout = 120;  // this machine may have other work
  return request;
}

struct Wait {
  std::vector<double> words;  // milliseconds that each answer took
  double seconds = 0;
  int signed_in = 0;
};
// Sends a short request every 10 ms until all have signed in, or for 15 seconds when nobody does.
Wait wait_for(const std::string& path) {
  Wait wait;
  std::vector<double> sign_ins;
  int heard = 0;
  TaskScope scope;
  const int players = path.empty() ? 0 : PLAYERS;
  for (int player = 0; player < players; ++player) scope.start(ask(sign_in(path, player), sign_ins, wait.signed_in));
  const double began = steady_seconds();
  double last = began, next = began;
  while (players > 0 ? sign_ins.size() < PLAYERS : last < began + 15) {
    const double now = steady_seconds();
    if (now >= next) {
      scope.start(ask({"GET", PLACE + "/healthz"}, wait.words, heard));
      next = now + 0.01;
    }
    Scheduler::main().end_step();
    Scheduler::main().step(now - last);
    last = now;
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }
  wait.seconds = last - began;
  std::sort(wait.words.begin(), wait.words.end());
  return wait;
}

void sign_ins(benchmark::State& run) {
  I18n::use_language("en");
  CardDB::load_cards();
  const std::string folder = "build/bench-" + to_hex(random_bytes(4));
  for (auto _ : run) {
    OtherProcess server([&] { serve(folder + "/server.db"); });
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    for (const std::string path : {"", "/auth/guest", "/auth/register", "/auth/login"}) {
      const Wait wait = wait_for(path);
      const std::string name = path.empty() ? "nobody" : path.substr(6);
      run.counters[name + "_seconds"] = wait.seconds;
      run.counters[name + "_signed_in"] = wait.signed_in;
      run.counters[name + "_ms_99"] = wait.words[wait.words.size() * 99 / 100];
      run.counters[name + "_ms_worst"] = wait.words.back();
    }
    run.counters["megabytes"] = server.megabytes();
  }
  delete_folder(folder);
}
BENCHMARK(sign_ins)->Iterations(1)->Unit(benchmark::kSecond);

// 200 connections guess passwords, of this player and of unknown names, while she signs in on a device that she has
// used before.
Task<> guess(int stranger, const bool& goes_on, int& guesses) {
  while (goes_on) {
    HttpRequest request = sign_in("/auth/login", stranger % 2 ? 0 : 1000 + guesses);
    Json body = parse_json(request.body);
    body["installationId"] = "stranger" + std::to_string(stranger);
    body["password"] = "a guess";
    request.body = write_json(body);
    co_await http(std::move(request));
    ++guesses;
  }
}

void guessed_at(benchmark::State& run) {
  constexpr int STRANGERS = 200, TIMES = 20;
  I18n::use_language("en");
  CardDB::load_cards();
  const std::string folder = "build/bench-" + to_hex(random_bytes(4));
  for (auto _ : run) {
    OtherProcess server([&] { serve(folder + "/server.db"); });
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    std::vector<double> waits;
    int guesses = 0, good = 0;
    bool goes_on = true;
    TaskScope scope;
    scope.start([](bool& goes_on, int& guesses, std::vector<double>& waits, int& good, TaskScope& scope) -> Task<> {
      co_await ask(sign_in("/auth/register", 0), waits, good);
      waits.clear();
      good = 0;
      for (int stranger = 0; stranger < STRANGERS; ++stranger) scope.start(guess(stranger, goes_on, guesses));
      co_await seconds(3);
      for (int time = 0; time < TIMES; ++time) co_await ask(sign_in("/auth/login", 0), waits, good);
      goes_on = false;
    }(goes_on, guesses, waits, good, scope));
    for (double last = steady_seconds(); !scope.idle();) {
      const double now = steady_seconds();
      Scheduler::main().end_step();
      Scheduler::main().step(now - last);
      last = now;
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    std::sort(waits.begin(), waits.end());
    run.counters["guesses"] = guesses;
    run.counters["signed_in"] = good;
    run.counters["worst_ms"] = waits.back();
  }
  delete_folder(folder);
}
BENCHMARK(guessed_at)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace qm
