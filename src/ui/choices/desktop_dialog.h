// The desktop's dialog for choosing a file: a separate program, started without a shell, whose answer is read without
// waiting. Destroying this object closes the dialog. In a page it is the browser's dialog.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace qm {

class DesktopDialog {
 public:
  // Null where the system has no such dialog. `kinds`: the file extensions that it offers.
  static std::unique_ptr<DesktopDialog> open_file(const std::string& title, const std::string& kinds_name,
                                                  const std::vector<std::string>& kinds);
  ~DesktopDialog();
  bool done();                                         // whether the player has answered
  const std::string& path() const { return _answer; }  // once done; empty when the player chose nothing

 private:
  DesktopDialog(int process, int pipe) : _process(process), _pipe(pipe) {}
  static std::unique_ptr<DesktopDialog> _start(std::vector<std::string> command);
  int _process, _pipe;
  std::string _answer;
};

}  // namespace qm
