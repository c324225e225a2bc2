// The shop, a pack on its way from the seal to the last card, and rewards, for developers.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_shop_page();
std::unique_ptr<Control> make_pack_sealed_page();
std::unique_ptr<Control> make_pack_finish_page();
std::unique_ptr<Control> make_pack_3d_page();
std::unique_ptr<Control> make_pack_turns_page();
std::unique_ptr<Control> make_pack_tear_page();   // half torn
std::unique_ptr<Control> make_pack_burst_page();  // just opened
std::unique_ptr<Control> make_pack_pile_page();
std::unique_ptr<Control> make_pack_reveal_page();  // its last card, a legendary
std::unique_ptr<Control> make_pack_summary_page();
std::unique_ptr<Control> make_reward_reveal_page();    // after a match
std::unique_ptr<Control> make_victory_rewards_page();  // its result with all that it has earned

}  // namespace qm
