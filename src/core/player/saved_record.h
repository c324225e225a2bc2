// Loads and saves the records in the player's own files.
#pragma once

#include <string>

#include "base/json_fwd.h"

namespace qm {

// The record in a file; an empty one when there is no file, or none that can be read. A damaged file moves aside to a
// free name ("decks.json.broken", "decks.json.broken-2"), since the next save would write over it. A file that cannot
// be opened stays where it is, and save_record refuses to write over it until it has been read. `is_sound` tells
// whether the record has the types that its owner reads; else the file counts as damaged.
Json load_saved_record(const std::string& path, bool (*is_sound)(const Json& record) = nullptr);
bool save_record(const std::string& path, const Json& record, bool pretty = false);
void tell_unsaved(const std::string& path);  // the file could not be written
bool is_unread(const std::string& path);     // it could not be opened when it was last loaded

// Tells the player what happened to a file, once per file; set by the user interface.
extern void (*tell_of_saved_file)(const std::string& text);

}  // namespace qm
