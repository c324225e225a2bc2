// The browser's dialog for choosing a file. A page may open it only while it handles a press.
#include "base/browser.h"
#include "base/text.h"
#include "ui/choices/desktop_dialog.h"

namespace qm {

std::unique_ptr<DesktopDialog> DesktopDialog::open_file(const std::string&, const std::string&,
                                                        const std::vector<std::string>& kinds) {
  qm_picture_ask(("." + join(kinds, ",.")).c_str());
  return std::unique_ptr<DesktopDialog>(new DesktopDialog(0, 0));
}

bool DesktopDialog::done() {
  char* path = qm_picture_chosen();
  if (path) _answer = taken(path);
  return path != nullptr;
}

DesktopDialog::~DesktopDialog() = default;

}  // namespace qm
