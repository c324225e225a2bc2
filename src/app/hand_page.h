// A page for developers: both hands at rest and with a lifted card, drop zones, and the arrows and ribbons that aim.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_hand_page();

}  // namespace qm
