/*
 * Prints log lines to standard error and hands them to registered receivers. One mutex guards the
 * list and its counter. log_line copies the list under the lock and calls the receivers after
 * releasing it, so a receiver may itself add or remove receivers without a deadlock.
 */
#include "base/log.h"

#include <cstdio>
#include <mutex>
#include <utility>
#include <vector>

namespace qm {

namespace {

struct Receivers {
  std::mutex lock;
  std::vector<std::pair<int, LogReceiver>> all;
  int last = 0;
};
Receivers& receivers() {
  static auto* registered = new Receivers;  // never deleted: used until the program's end
  return *registered;
}
// One flag for each thread, so delivery on one thread does not silence lines that another thread
// logs meanwhile.
thread_local bool telling = false;

}  // namespace

int add_log_receiver(LogReceiver receiver) {
  std::lock_guard guard(receivers().lock);
  receivers().all.emplace_back(++receivers().last, std::move(receiver));
  return receivers().last;
}

void remove_log_receiver(int number) {
  std::lock_guard guard(receivers().lock);
  auto& all = receivers().all;
  for (size_t i = 0; i < all.size(); ++i)
    if (all[i].first == number) return void(all.erase(all.begin() + static_cast<std::ptrdiff_t>(i)));
}

void print_line(const std::string& text) {
  std::fwrite((text + "\n").data(), 1, text.size() + 1, stdout);
  std::fflush(stdout);
}

void log_line(LogKind kind, const std::string& text, const char* function, const char* file, int line) {
  std::fprintf(stderr, "%s: %s\n", kind == LogKind::error ? "error" : "warning", text.c_str());
  if (telling) return;  // logged by a receiver itself
  std::vector<std::pair<int, LogReceiver>> all;
  {
    // A receiver that is removed after this copy can still get the current line.
    std::lock_guard guard(receivers().lock);
    all = receivers().all;
  }
  telling = true;
  for (const auto& receiver : all) receiver.second({function, file, line, text, kind});
  telling = false;
}

}  // namespace qm
