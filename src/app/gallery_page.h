// The page for developers that shows how the game looks: every button in every state, fields, frames, bars, badges,
// chips, emblems, titles and a long grid. Whoever changes the theme or a frame looks here first.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_gallery_page();

}  // namespace qm
