// The warm light around the one gold button of a screen.
#pragma once

namespace qm {

class Control;

void light_up(Control& button, bool on = true);

}  // namespace qm
