// Lets lower rooms use the account: for the name in headers, and for the menu's question for one.
#pragma once

namespace qm {

void install_account_hooks();

}  // namespace qm
