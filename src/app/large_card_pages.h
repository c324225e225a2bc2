// Pages that show how large cards move: turned step by step, their crests, the art of the legendary ones.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_card_steps_page();   // --card NAME, --details for its text
std::unique_ptr<Control> make_crests_page();       // the five levels, again and again
std::unique_ptr<Control> make_art_motions_page();  // all that have one; a press plays the intros again

}  // namespace qm
