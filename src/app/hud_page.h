// Pages for developers: the parts of a match's panels in every state beside each other, and the screens that lie over
// the board before, during and after a match.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_hud_page();
std::unique_ptr<Control> make_hud_mulligan_page();
std::unique_ptr<Control> make_hud_decks_page();
std::unique_ptr<Control> make_hud_piles_page();
std::unique_ptr<Control> make_hud_result_page();

}  // namespace qm
