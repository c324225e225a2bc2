// The match server as players know it: the program itself, on a free port of this machine, with its accounts in one
// file.
#pragma once

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "base/files.h"

namespace qm {

class ServerProgram {
 public:
  // Port 0 takes any; after the start it is known. Nothing answers there when the program did not come up.
  ServerProgram(const std::string& accounts, int wanted_port) {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "quillmark-server",
                      told = accounts + ".log", number = std::to_string(wanted_port);
    write_file(told, "");
    _process = fork();
    if (_process == 0) {
      const int log = open(told.c_str(), O_WRONLY);
      dup2(log, STDOUT_FILENO);
      execl(program.c_str(), program.c_str(), "--port", number.c_str(), "--data", accounts.c_str(), "--rehearsal",
            nullptr);
      _exit(1);
    }
    constexpr std::string_view LINE = "listening on port ";
    for (int tries = 0; port == 0 && tries < 2000 && waitpid(_process, nullptr, WNOHANG) == 0; ++tries) {
      usleep(10'000);
      const std::string text = read_file(told);
      const size_t found = text.find(LINE);
      if (found != std::string::npos && text.find('\n', found) != std::string::npos)
        port = std::atoi(text.c_str() + found + LINE.size());
    }
  }
  ~ServerProgram() {
    kill(_process, SIGTERM);
    waitpid(_process, nullptr, 0);
  }
  ServerProgram(const ServerProgram&) = delete;

  int port = 0;

 private:
  pid_t _process;
};

}  // namespace qm
