// A server in a process of its own, which a test can kill like a power cut and measure like a stranger.
#pragma once

#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <string>

#include "base/text.h"

namespace qm {

class OtherProcess {
 public:
  template <class Run>
  explicit OtherProcess(Run run) : _process(fork()) {
    if (_process > 0) return;
    run();
    _exit(1);
  }
  ~OtherProcess() {
    kill(_process, SIGKILL);
    waitpid(_process, nullptr, 0);
  }
  OtherProcess(const OtherProcess&) = delete;

  static void stay_on_one_core() {  // for the process that runs
    cpu_set_t one;
    CPU_ZERO(&one);
    CPU_SET(0, &one);
    sched_setaffinity(0, sizeof one, &one);
  }

  double megabytes() const {
    std::ifstream status("/proc/" + std::to_string(_process) + "/status");
    for (std::string line; std::getline(status, line);)
      if (starts_with(line, "VmRSS:")) return std::atof(line.c_str() + 6) / 1024;
    return 0;
  }
  double busy_seconds() const {
    std::ifstream stat("/proc/" + std::to_string(_process) + "/stat");
    std::string word;
    double ticks = 0;
    for (int i = 1; i <= 15 && stat >> word; ++i)
      if (i >= 14) ticks += std::atof(word.c_str());
    return ticks / static_cast<double>(sysconf(_SC_CLK_TCK));
  }

 private:
  const pid_t _process;
};

}  // namespace qm
