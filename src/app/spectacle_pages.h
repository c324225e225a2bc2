// The great moments of a turn: one page that plays each kind at a press, and pages that stand in the midst of one.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_spectacle_page();
std::unique_ptr<Control> make_spell_page();
std::unique_ptr<Control> make_install_page();
std::unique_ptr<Control> make_order_page();
std::unique_ptr<Control> make_reprisal_page();
std::unique_ptr<Control> make_takeover_page();
std::unique_ptr<Control> make_cinematic_page();  // --card NAME

}  // namespace qm
