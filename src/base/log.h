// One English line for each thing that went wrong. Errors and warnings also reach registered receivers, from any
// thread.
#pragma once

#include <functional>
#include <string>

namespace qm {

enum class LogKind { error, warning };
struct LogLine {
  const char* function;
  const char* file;
  int line;
  std::string text;
  LogKind kind;
};
using LogReceiver = std::function<void(const LogLine&)>;

int add_log_receiver(LogReceiver receiver);  // gives the number that removes it
void remove_log_receiver(int number);

void print_line(const std::string& text);  // plain messages go to standard output only
void log_line(LogKind kind, const std::string& text, const char* function, const char* file, int line);

}  // namespace qm

#define QM_ERROR(text) ::qm::log_line(::qm::LogKind::error, (text), __func__, __FILE__, __LINE__)
#define QM_WARN(text) ::qm::log_line(::qm::LogKind::warning, (text), __func__, __FILE__, __LINE__)
