// A page may write to the clipboard while it handles a press. What the player pastes arrives as written text.
#include "base/browser.h"
#include "scene/clipboard.h"

namespace qm {

namespace {
std::string copied;
}

void copy_to_clipboard(const std::string& text) {
  copied = text;
  qm_text_copy(text.c_str());
}

std::string clipboard_text() { return copied; }

}  // namespace qm
