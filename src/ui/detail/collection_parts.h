// Adds the player's collection to the card detail, which also works without it: copies, mastery and looks. Called once
// when the program starts.
#pragma once

namespace qm {

void install_collection_parts();

}  // namespace qm
