// What stands around a match, as pages for pictures: how it opens, its settings, how it ends.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_versus_page();      // both players meet
std::unique_ptr<Control> make_objectives_page();  // the goals of a match, large
std::unique_ptr<Control> make_match_settings_page();
std::unique_ptr<Control> make_match_glossary_page();
std::unique_ptr<Control> make_history_page();       // the turns before, details open
std::unique_ptr<Control> make_match_cursor_page();  // keys carry a card
std::unique_ptr<Control> make_victory_page();       // the result with what both sides did, as cards
std::unique_ptr<Control> make_defeat_page();        // the same as a list

}  // namespace qm
