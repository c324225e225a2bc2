// The match as pages: the one that `quillmark` opens, and moments of a match that always is the same, for pictures.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

// Against the computer with the saved settings. --ai LEVEL, --board ID, --deck ID (a preset one), --hotseat
// and --turn-mode choose another; --tutorial begins a newcomer's first.
std::unique_ptr<Control> make_battle_page();

std::unique_ptr<Control> make_battle_planning_page();  // a few turns in, orders placed
std::unique_ptr<Control> make_battle_combat_page();    // the same, locked in
std::unique_ptr<Control> make_tutorial_step_page();    // a newcomer's first match, played up to --step ID
std::unique_ptr<Control> make_tutorial_page();         // the coach explains the rival's lives
std::unique_ptr<Control> make_tutorial_lock_page();    // he asks to lock in
std::unique_ptr<Control> make_battle_result_page();    // its last turn

}  // namespace qm
