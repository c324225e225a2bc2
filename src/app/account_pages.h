// A member for pages, with an account service that answers by itself.
#pragma once

namespace qm {

void sign_in_to_account();

}  // namespace qm
