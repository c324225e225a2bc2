// The system's clipboard, for text. Without a display the text stays inside this program.
#pragma once

#include <string>

namespace qm {

void copy_to_clipboard(const std::string& text);
std::string clipboard_text();

}  // namespace qm
