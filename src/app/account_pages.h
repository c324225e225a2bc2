// The gate before the menu, the account screen and its prompts, for a guest, with a service that answers by itself.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

void sign_in_to_account();  // as a member; from then on the account service answers by itself

std::unique_ptr<Control> make_gate_page();
std::unique_ptr<Control> make_gate_offline_page();
std::unique_ptr<Control> make_account_visitor_page();
std::unique_ptr<Control> make_account_page();
std::unique_ptr<Control> make_account_member_page();
std::unique_ptr<Control> make_sign_out_page();
std::unique_ptr<Control> make_name_prompt_page();
std::unique_ptr<Control> make_guest_prompt_page();

}  // namespace qm
