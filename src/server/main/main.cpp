#include <csignal>
#include <cstdlib>

#include "base/clock.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/task.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/versions.h"
#include "server/account_service.h"
#include "server/game_server.h"
#include "server/site.h"

namespace qm {
namespace {

constexpr const char* HELP = R"(quillmark-server               accounts, and matches for players who find each other
  --public                     everybody can connect, not only this machine
  --anonymous                  guests may play without an account
  --port N                     this port alone; else 9080 and 8787, where the game looks for its server
  --web FOLDER                 serves the game as a web page too; tools/build-web makes the folder
  --data FILE                  where accounts are kept; else server.db in the user folder
  --user-dir FOLDER            the user folder of this run
  --dev-logins                 a sign-in page of our own and any Steam ticket, for this machine alone
  --rehearsal                  for tests: short matches pay too, and passwords are quickly checked and badly kept)";

constexpr int PORTS[] = {9080, 8787};
constexpr int WAIT_MS = 20;
constexpr double FAREWELL_SECONDS = 10;  // for results that are not recorded yet

volatile std::sig_atomic_t asked_to_end = 0;

// The first port that could be had, or 0.
int open_ports(GameServer& server) {
  const bool chosen = has_option("--port");
  const int wanted = std::atoi(option("--port").c_str());
  int first = 0;
  for (const int port : PORTS) {
    const int opened = server.open(chosen ? wanted : port);
    if (opened)
      print_line(fill("listening on port %d", {opened}));
    else
      QM_ERROR(fill("port %d is taken, or only root may open it", {chosen ? wanted : port}));
    if (first == 0) first = opened;
    if (chosen) break;
  }
  return first;
}

int run() {
  if (has_option("--help")) return print_line(HELP), 0;
  if (const std::string unknown = unknown_option(HELP); !unknown.empty())
    return QM_ERROR("There is no option " + unknown + ". --help lists them all."), 2;
  const bool to_everybody = has_option("--public"), dev_logins = has_option("--dev-logins"),
             rehearsal = has_option("--rehearsal");
  if (to_everybody && dev_logins) return QM_ERROR("--dev-logins lets anybody in as anybody: not with --public"), 1;
  if (to_everybody && rehearsal) return QM_ERROR("--rehearsal keeps passwords badly: not with --public"), 1;
  I18n::setup();
  I18n::use_language("en");  // clients turn the texts into their own language

  const std::string secret = to_hex(random_bytes(32));  // between the matches and the accounts, for this run
  // The link ends after the accounts: closing their file makes room on a full disk for the results that still wait.
  ProgressionLink progression("", secret);
  AccountService accounts({secret, dev_logins, rehearsal ? PasswordKeeper::LEAST_MEMORY : PasswordKeeper::MEMORY,
                           rehearsal, has_option("--web")});
  const std::string file = option("--data", user_path("server.db"));
  if (const std::string problem = accounts.open(file); !problem.empty()) return QM_ERROR(problem), 1;
  GameServer server({.to_everybody = to_everybody, .anonymous = has_option("--anonymous")});
  server.use_accounts(&accounts, &progression);
  const std::string site_folder = option("--web");
  if (!site_folder.empty() && !file_exists(site_folder + "/index.html"))
    return QM_ERROR("No page in " + site_folder + ": tools/build-web makes one"), 1;
  Site site(site_folder, accounts);
  server.use_pages(site_folder.empty() ? static_cast<HttpPages*>(&accounts) : &site);
  const int port = open_ports(server);
  if (port == 0) return 1;
  progression.base_url = fill("http://127.0.0.1:%d", {port});
  progression.keep_results_in(file + ".results");
  print_line(fill("quillmark-server %s, balance %s", {game_version(), balance_version()}));
  if (!site_folder.empty()) print_line(fill("Open http://127.0.0.1:%d in a browser. Ctrl+C ends the server.", {port}));

  double last = steady_seconds();
  const auto work = [&] {
    server.step(WAIT_MS);
    const double now = steady_seconds();
    Scheduler::main().end_step();
    Scheduler::main().step(now - last);  // requests to the progression service
    last = now;
  };
  while (!asked_to_end) work();
  server.wind_up();
  for (const double end = last + FAREWELL_SECONDS; progression.is_reporting() && last < end;) work();
  return 0;
}

}  // namespace
}  // namespace qm

int main(int count, char** values) {
  qm::set_arguments({values + 1, values + count});
  for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { qm::asked_to_end = 1; });
  return qm::run();
}
