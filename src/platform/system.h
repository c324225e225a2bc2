// Facts about the system around the game, and its web browser.
#pragma once

#include <string>

namespace qm {

std::string os_name();    // "Linux", "Windows", "macOS", "Android", "iOS" or "Web"
double used_memory_mb();  // 0 where the system does not tell
// Opens an address in the player's browser; it is passed on as one argument, never through a shell. Anything but http
// and https is refused.
bool open_in_browser(const std::string& url);

}  // namespace qm
