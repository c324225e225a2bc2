// What stands around a match, as pages for pictures: how it opens, its settings, how it ends.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_objectives_page();  // the goals of a match, large
std::unique_ptr<Control> make_match_settings_page();

}  // namespace qm
