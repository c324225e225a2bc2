// The web page that the game runs in; outside a browser there is none.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace qm {

// Runs a script in the page and returns its value as text; empty without a page or without a value. Put texts into a
// script only through `in_script`, which quotes them.
std::string run_in_page(const std::string& script);
std::string in_script(std::string_view text);

// Whether the browser asks before it closes the page: a mouse button or F5 can do that by accident.
void keep_page(bool wanted);

using PageScript = std::function<std::string(const std::string& script)>;
void use_page(PageScript page);  // tests bring their own
bool has_page();

}  // namespace qm
