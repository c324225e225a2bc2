#include <csignal>
#include <cstdlib>

#include "base/clock.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/task.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/versions.h"
#include "server/game_server.h"

namespace qm {
namespace {

constexpr const char* HELP = R"(quillmark-server               matches for players who find each other
  --public                     everybody can connect, not only this machine
  --anonymous                  guests may play without an account
  --port N                     this port alone; else 9080 and 8787, where the game looks for its server
  --leave-when-idle            ends 60 seconds after its last connection)";

constexpr int PORTS[] = {9080, 8787};
constexpr int WAIT_MS = 20;
constexpr double IDLE_SECONDS = 60;

volatile std::sig_atomic_t asked_to_end = 0;

bool open_ports(GameServer& server) {
  const bool chosen = has_option("--port");
  const int wanted = std::atoi(option("--port").c_str());
  bool open = false;
  for (const int port : PORTS) {
    const int opened = server.open(chosen ? wanted : port);
    if (opened)
      print_line(fill("listening on port %d", {opened}));
    else
      QM_ERROR(fill("port %d is taken", {chosen ? wanted : port}));
    open = open || opened;
    if (chosen) break;
  }
  return open;
}

int run() {
  if (has_option("--help")) return print_line(HELP), 0;
  I18n::setup();
  I18n::use_language("en");  // clients turn the texts into their own language
  GameServer server({.to_everybody = has_option("--public"), .anonymous = has_option("--anonymous")});
  if (!open_ports(server)) return 1;
  print_line(fill("quillmark-server %s, balance %s", {game_version(), balance_version()}));

  const bool leaves = has_option("--leave-when-idle");
  double last = steady_seconds();
  while (!asked_to_end && !(leaves && server.idle_seconds() >= IDLE_SECONDS)) {
    server.step(WAIT_MS);
    const double now = steady_seconds();
    Scheduler::main().end_step();
    Scheduler::main().step(now - last);  // requests to the progression service
    last = now;
  }
  return 0;
}

}  // namespace
}  // namespace qm

int main(int count, char** values) {
  qm::set_arguments({values + 1, values + count});
  for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { qm::asked_to_end = 1; });
  return qm::run();
}
