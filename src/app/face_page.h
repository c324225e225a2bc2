// A page for developers: card faces at rest, leaning and turned, in every finish, with every keyword effect.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_face_page();

}  // namespace qm
