// The text that other programs can paste. Without a display it is kept here.
#pragma once

#include <string>

namespace qm {

void copy_to_clipboard(const std::string& text);
std::string clipboard_text();

}  // namespace qm
