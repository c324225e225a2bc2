// Earlier versions of the game kept the player's files in a folder of another name. They are carried over once, at
// start-up, before anything else writes to the user folder.
#pragma once

#include <string>
#include <string_view>

namespace qm {

class UserDataMigration {
 public:
  static constexpr std::string_view OLD_FOLDER = "Quillmark TCG";  // beside the current folder
  static constexpr std::string_view MARKER = ".migrated_from_quillmark";

  static void run();  // from the old folder to this run's user folder
  static std::string old_folder_for(const std::string& current);
  // Copies what the current folder lacks and leaves the marker, unless something could not be copied: then the next
  // start tries again. Gives the number of files copied.
  static int migrate(const std::string& old_folder, const std::string& current);
};

}  // namespace qm
