// The web page that the game runs in; outside a browser there is none.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace qm {

// Runs a script in the page and gives its value as text: empty without a page, and when the script gives nothing. Texts
// go into a script as `in_script` writes them, never as they are.
std::string run_in_page(const std::string& script);
std::string in_script(std::string_view text);

// The browser asks before the page closes: a mouse button or F5 can do that by accident.
void keep_page(bool wanted);

using PageScript = std::function<std::string(const std::string& script)>;
void use_page(PageScript page);  // tests bring their own
bool has_page();

}  // namespace qm
