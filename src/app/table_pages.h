// The table of stone as pages: empty, in a match, and as a blow lands on it. --quality low shows its small pictures.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_table_empty_page();     // --board ID
std::unique_ptr<Control> make_table_planning_page();  // the match of "battle-planning"
std::unique_ptr<Control> make_table_combat_page();    // the same, locked in
std::unique_ptr<Control> make_table_blow_page();      // again and again

}  // namespace qm
