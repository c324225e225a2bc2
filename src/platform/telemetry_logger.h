// Gathers the errors that the program reports, from any thread, until the telemetry takes them.
#pragma once

#include <mutex>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/log.h"

namespace qm {

struct ErrorReport {
  std::string message, where;  // "battle.cpp:120"
};

class TelemetryLogger {
 public:
  static constexpr size_t MAX_PER_SESSION = 20, MAX_MESSAGE = 300, MAX_WHERE = 200;  // characters

  void hear(const LogLine& line);                        // errors only
  bool capture(std::string message, std::string where);  // false: known already, or too many
  std::vector<ErrorReport> drain();

 private:
  std::mutex _lock;  // of all below
  std::set<std::pair<std::string, std::string>> _known;
  std::vector<ErrorReport> _gathered;
};

}  // namespace qm
