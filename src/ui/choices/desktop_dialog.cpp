/*
 * Runs the desktop's file chooser as a child process and collects what it prints through a pipe.
 * open_file returns at once; the caller then polls done until it is true and reads the path after
 * that. The pipe descriptor doubles as the state: it is -1 once the answer is complete, which also
 * tells the destructor that there is nothing left to stop. Where no child can be started this way,
 * _start returns null and so does open_file.
 */
#include "ui/choices/desktop_dialog.h"

#include "base/platform.h"
#include "base/text.h"

#if defined(__linux__) && !defined(__ANDROID__)
#include <fcntl.h>

#include <langinfo.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cerrno>
#include <clocale>
extern char** environ;
#define QM_HAS_DESKTOP_DIALOG 1
#endif

namespace qm {

std::unique_ptr<DesktopDialog> DesktopDialog::open_file(const std::string& title, const std::string& kinds_name,
                                                        const std::vector<std::string>& kinds) {
  // Without an X or Wayland display neither program could show a window.
  if (environment("DISPLAY").empty() && environment("WAYLAND_DISPLAY").empty()) return nullptr;
  std::vector<std::string> patterns;
  // Both cases are listed, so "png" becomes "*.png *.PNG".
  for (const std::string& kind : kinds)
    for (const std::string& ending : {kind, upper(kind)}) patterns.push_back("*." + ending);
  const std::string all = join(patterns, " ");
  // The second program is tried when the first cannot be started. One that starts and then fails
  // without output counts as an empty answer.
  if (auto dialog =
          _start({"zenity", "--file-selection", "--title=" + title, "--file-filter=" + kinds_name + " | " + all}))
    return dialog;
  return _start(
      {"kdialog", "--title", title, "--getopenfilename", environment("HOME", "/"), kinds_name + " (" + all + ")"});
}

#ifdef QM_HAS_DESKTOP_DIALOG

namespace {

// The system keeps an ended process until its status is read. This never waits: a process that is still closing is
// asked again next time.
void forget_ended(int process) {
  static std::vector<int> closing;
  closing.push_back(process);
  // Zero means still running. The process id or an error both mean that there is nothing more to
  // wait for, so the entry goes.
  std::erase_if(closing, [](int each) { return waitpid(each, nullptr, WNOHANG) != 0; });
}

// Without a UTF-8 locale, zenity refuses a title such as "Añadir imagen" and ends.
bool has_utf8_locale() {
  const locale_t locale = newlocale(LC_ALL_MASK, "", nullptr);
  if (!locale) return false;
  const bool utf8 = nl_langinfo_l(CODESET, locale) == std::string_view("UTF-8");
  freelocale(locale);
  return utf8;
}

}  // namespace

std::unique_ptr<DesktopDialog> DesktopDialog::_start(std::vector<std::string> command) {
  int ends[2];
  // Closed on exec, so that the child keeps just the copy made as its standard output.
  if (pipe2(ends, O_CLOEXEC) != 0) return nullptr;
  fcntl(ends[0], F_SETFL, O_NONBLOCK);
  std::vector<char*> words;
  for (std::string& word : command) words.push_back(word.data());
  words.push_back(nullptr);
  std::vector<char*> variables;
  std::string locale = "LC_ALL=C.UTF-8";
  const bool own_locale = has_utf8_locale();
  // A previous LC_ALL is left out when it is to be replaced, so that the child does not get two.
  // The pointers refer to strings in environ and in this function, which must live until the
  // spawn.
  for (char** each = environ; *each; ++each)
    if (own_locale || !starts_with(*each, "LC_ALL=")) variables.push_back(*each);
  if (!own_locale) variables.push_back(locale.data());
  variables.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
  posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);  // GTK's warnings
  pid_t process = 0;
  const bool started = posix_spawnp(&process, words[0], &actions, nullptr, words.data(), variables.data()) == 0;
  posix_spawn_file_actions_destroy(&actions);
  // While this process held the writing end, reading would never reach the end of the answer.
  close(ends[1]);
  if (started) return std::unique_ptr<DesktopDialog>(new DesktopDialog(process, ends[0]));
  close(ends[0]);
  return nullptr;
}

bool DesktopDialog::done() {
  if (_pipe < 0) return true;
  char part[512];
  ssize_t size = 0;
  while ((size = read(_pipe, part, sizeof part)) > 0) _answer.append(part, static_cast<size_t>(size));
  // Reading 0 bytes means that the program has closed its output, which completes the answer, even
  // an empty one.
  if (size < 0 && (errno == EAGAIN || errno == EINTR)) return false;  // no answer yet
  close(_pipe);
  _pipe = -1;
  while (ends_with(_answer, "\n")) _answer.pop_back();
  return true;
}

DesktopDialog::~DesktopDialog() {
  if (_pipe >= 0) {
    close(_pipe);
    kill(_process, SIGTERM);
  }
  forget_ended(_process);
}

#else

std::unique_ptr<DesktopDialog> DesktopDialog::_start(std::vector<std::string>) { return nullptr; }
bool DesktopDialog::done() { return true; }
DesktopDialog::~DesktopDialog() = default;

#endif

}  // namespace qm
