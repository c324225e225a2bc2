// Brings the player's collection into what stands without it: the large card gets copies, mastery and looks, filters
// know what is owned. Called once as the program starts.
#pragma once

namespace qm {

void install_collection_parts();

}  // namespace qm
