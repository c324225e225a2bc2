// A page for developers: card widgets to hover, drag and turn over, and the small marks, portraits and explanations
// that belong to cards; and the same with an explanation open.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_cards_page();
std::unique_ptr<Control> make_cards_term_page();

}  // namespace qm
