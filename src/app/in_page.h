// Reads the address of the game's page before the first screen, since pictures and services are found from there.
#pragma once

namespace qm {

void settle_in_page();  // does nothing outside a browser

}  // namespace qm
