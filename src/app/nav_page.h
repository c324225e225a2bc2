// Two screens and a modal to try with mouse, keys and gamepad, for developers: how screens change, where the focus
// goes, how buttons answer and what the hint bar says.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_nav_page();
std::unique_ptr<Control> make_nav_modal_page();   // with the modal open
std::unique_ptr<Control> make_nav_change_page();  // on its way to the other screen

}  // namespace qm
