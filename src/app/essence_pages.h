// Moments of a match in which essence is spent, as pages for pictures.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_evolve_page();         // a unit's two routes, the second one paid in full
std::unique_ptr<Control> make_evolve_paying_page();  // the same with a point to go
std::unique_ptr<Control> make_evolve_board_page();   // a colour is chosen, another unit is about to evolve
std::unique_ptr<Control> make_pay_card_page();       // a card whose price leaves a choice
std::unique_ptr<Control> make_assign_page();         // points without a colour

}  // namespace qm
