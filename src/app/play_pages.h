// The choice of a match: the dialog that the main menu's Play opens, with its pages.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_play_page();
std::unique_ptr<Control> make_play_rival_page();
std::unique_ptr<Control> make_play_online_page();
std::unique_ptr<Control> make_play_board_page();

}  // namespace qm
