// Signs in a sample member for pages, whose account service is answered in memory.
#pragma once

namespace qm {

void sign_in_to_account();

}  // namespace qm
