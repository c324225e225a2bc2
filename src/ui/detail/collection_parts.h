// Brings the player's collection into the large card, which stands without it: copies, mastery and looks. Called once
// as the program starts.
#pragma once

namespace qm {

void install_collection_parts();

}  // namespace qm
