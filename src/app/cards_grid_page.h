// A page for developers: all cards in a grid with a search field, as the collection and the deck editor list them. A
// press takes a copy, up to two, so that single cells change while the list stands.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_cards_grid_page();

}  // namespace qm
