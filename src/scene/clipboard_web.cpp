// A page may write to the clipboard only while it handles a press. Pasted text arrives as typed text.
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
