// What lower rooms ask of the account: the name in headers, and the menu's question for one.
#pragma once

namespace qm {

void install_account_hooks();

}  // namespace qm
