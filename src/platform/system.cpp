#include "platform/system.h"

#include <cstdio>

#include "base/files.h"
#include "base/text.h"

#if defined(__linux__) || defined(__APPLE__)
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
extern char** environ;
#endif

namespace qm {

std::string os_name() {
#if defined(__EMSCRIPTEN__)
  return "Web";
#elif defined(__ANDROID__)
  return "Android";
#elif defined(_WIN32)
  return "Windows";
#elif defined(__APPLE__)
  return "macOS";
#else
  return "Linux";
#endif
}

double used_memory_mb() {
#if defined(__linux__)
  long long all = 0, resident = 0;
  if (std::sscanf(read_file("/proc/self/statm").c_str(), "%lld %lld", &all, &resident) == 2)
    return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / (1024 * 1024);
#endif
  return 0;
}

bool open_in_browser(const std::string& url) {
  if (!starts_with(url, "https://") && !starts_with(url, "http://")) return false;
#if (defined(__linux__) && !defined(__ANDROID__)) || defined(__APPLE__)
#if defined(__APPLE__)
  std::string program = "open";
#else
  std::string program = "xdg-open";
#endif
  static pid_t last = 0;
  if (last > 0) waitpid(last, nullptr, WNOHANG);  // the one before has long ended
  std::string address = url;
  char* const arguments[] = {program.data(), address.data(), nullptr};
  return posix_spawnp(&last, program.c_str(), nullptr, nullptr, arguments, environ) == 0;
#else
  return false;
#endif
}

}  // namespace qm
