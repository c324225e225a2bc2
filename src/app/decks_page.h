// The deck editor of a player who has built a few decks.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_deck_editor_page();
std::unique_ptr<Control> make_deck_list_page();

}  // namespace qm
