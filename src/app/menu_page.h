// The main menu as a page: with an account, purse and missions that are always the same, for pictures. The game itself
// opens it with the player's own.
#pragma once

#include <memory>
#include <string_view>

#include "base/json_fwd.h"
#include "scene/control.h"

namespace qm {

// Signs in a sample account, which no server knows, with a level and a purse. `part`: one more part of its collection.
void sign_in_for_pages();
void sign_in_for_pages(std::string_view key, Json part);

std::unique_ptr<Control> make_menu_page();  // --look STYLE chooses its look

}  // namespace qm
