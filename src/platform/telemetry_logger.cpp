#include "platform/telemetry_logger.h"

#include "base/platform.h"
#include "base/text.h"

namespace qm {

void TelemetryLogger::hear(const LogLine& line) {
  if (line.kind == LogKind::error) capture(line.text, std::string(line.file) + ":" + std::to_string(line.line));
}

bool TelemetryLogger::capture(std::string message, std::string where) {
  const std::string home = environment("HOME", environment("USERPROFILE"));
  if (home.size() > 1) {  // it may hold the player's name
    message = replace_all(std::move(message), home, "~");
    where = replace_all(std::move(where), home, "~");
  }
  message = cut(trim(message), 0, MAX_MESSAGE);
  std::lock_guard guard(_lock);
  if (_known.size() >= MAX_PER_SESSION || !_known.emplace(message, where).second) return false;
  _gathered.push_back({message, cut(where, 0, MAX_WHERE)});
  return true;
}

std::vector<ErrorReport> TelemetryLogger::drain() {
  std::lock_guard guard(_lock);
  return std::exchange(_gathered, {});
}

}  // namespace qm
