// The result of a match, for pages that show more of it.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_victory_page();

}  // namespace qm
