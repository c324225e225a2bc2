#include "platform/user_data_migration.h"

#include <vector>

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"

namespace qm {

namespace {

int copy_missing(const std::string& from, const std::string& to, std::vector<std::string>& failed) {
  int copied = 0;
  for (const std::string& name : list_files(from)) {
    if (file_exists(to + "/" + name)) continue;
    if (copy_file(from + "/" + name, to + "/" + name))
      ++copied;
    else
      failed.push_back(from + "/" + name);
  }
  for (const std::string& name : list_folders(from)) {
    if (make_folders(to + "/" + name))
      copied += copy_missing(from + "/" + name, to + "/" + name, failed);
    else
      failed.push_back(from + "/" + name);
  }
  return copied;
}

}  // namespace

void UserDataMigration::run() { migrate(old_folder_for(user_path()), user_path()); }

std::string UserDataMigration::old_folder_for(const std::string& current) {
  return parent_folder(current) + "/" + std::string(OLD_FOLDER);
}

int UserDataMigration::migrate(const std::string& old_folder, const std::string& current) {
  const std::string marker = current + "/" + std::string(MARKER);
  if (old_folder == current || !folder_exists(old_folder) || file_exists(marker)) return 0;
  std::vector<std::string> failed;
  const int copied = make_folders(current) ? copy_missing(old_folder, current, failed) : 0;
  if (failed.empty())
    write_file(marker, fill("Copied %d files from %s\n", {copied, old_folder}));
  else
    QM_WARN("User data migration: could not copy " + join(failed, ", "));
  return copied;
}

}  // namespace qm
