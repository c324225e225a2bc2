// Records that the player's own files hold.
#pragma once

#include <string>

#include "base/json_fwd.h"

namespace qm {

// The record in a file; an empty one when there is no file, or none that can be read. A broken file is kept beside its
// place under the same name with ".broken", since the next save would write over it.
Json load_saved_record(const std::string& path);

}  // namespace qm
