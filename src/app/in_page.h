// What the page tells the game before its first screen: where it came from, and so where everything else is.
#pragma once

namespace qm {

void settle_in_page();  // does nothing outside a browser

}  // namespace qm
