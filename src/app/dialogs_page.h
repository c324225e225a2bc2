// A page for developers: every kind of dialog that the game has, to try with mouse, keys and gamepad. Each says what
// it should do, opens others above itself and makes buttons behind itself, which must not get the focus.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_dialogs_page();

}  // namespace qm
