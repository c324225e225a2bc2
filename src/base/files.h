// Files and the two folders the game knows: its own data (read only) and the player's.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qm {

// Folders. The game's data is looked for in every root in turn: the folder that holds "data" (above the current folder
// or above the program), then what the build made in its "build/assets-root" (pictures, sounds, fonts). The user folder
// is, in order: set_user_folder, --user-dir, QUILLMARK_USER_DIR, the system's usual place for application data.
std::string data_path(std::string_view relative);  // the first root that holds it, else the path in the first root
std::string user_path(std::string_view relative = "");
void set_data_roots(std::vector<std::string> roots);
const std::vector<std::string>& data_roots();
void set_user_folder(std::string path);

// A web page gets the game's files in parts: "start" before the first screen; "match", "more" and "music" follow one
// after the other once `fetch_parts` was called; parts after `up_to` may start later. Elsewhere all parts are there.
bool has_part(std::string_view part);
void fetch_parts(std::string_view up_to);

// Whole files
bool file_exists(const std::string& path);
bool folder_exists(const std::string& path);
bool read_file(const std::string& path, std::string& out);
std::string read_file(const std::string& path);  // empty when it cannot be read
std::string read_start(const std::string& path, size_t most_bytes);
// Writes to a temporary name and renames it over the old file, making missing folders: never half a file.
bool write_file(const std::string& path, std::string_view content);
bool write_private_file(const std::string& path, std::string_view content);  // only its owner may read it

// Names and facts
// To cache a file's content, keep its stamp and read the file again when the stamp differs. The clock of a file system
// is too coarse to tell two quick writes apart, so a stamp taken just after a write equals no other, and the file is
// read once more.
struct FileStamp {
  int64_t modified = 0;  // nanoseconds
  int64_t length = -1;   // -1: no such file
  bool fresh = false;    // written a moment ago
  uint64_t number = 0;   // the file's inode, new after each write: in a web page the clock counts whole seconds
  bool operator==(const FileStamp& other) const {
    return modified == other.modified && length == other.length && number == other.number && !fresh && !other.fresh;
  }
};
FileStamp file_stamp(const std::string& path);
int64_t modified_seconds(const std::string& path);
std::vector<std::string> list_files(const std::string& folder);    // names, ascending
std::vector<std::string> list_folders(const std::string& folder);  // names, ascending
bool make_folders(const std::string& path);
bool rename_file(const std::string& from, const std::string& to);
bool copy_file(const std::string& from, const std::string& to);
std::string name_for_broken(const std::string& path);  // a free name: "decks.json.broken", "decks.json.broken-2"
bool delete_file(const std::string& path);
bool delete_folder(const std::string& path);  // with all it holds
std::string parent_folder(const std::string& path);
std::string extension(std::string_view path);  // lower case, without the dot

}  // namespace qm
