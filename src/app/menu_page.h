// The main menu as a page: with an account, purse and missions that are always the same, for pictures. The game itself
// opens it with the player's own.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_menu_page();        // --menu STYLE chooses its look
std::unique_ptr<Control> make_menu_modes_page();  // with the list of modes open
std::unique_ptr<Control> make_menu_offer_page();  // with the question that greets a newcomer

}  // namespace qm
