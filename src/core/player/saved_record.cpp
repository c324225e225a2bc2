#include "core/player/saved_record.h"

#include "base/files.h"
#include "base/json.h"

namespace qm {

Json load_saved_record(const std::string& path) {
  if (!file_exists(path)) return Json::object();
  Json record = load_json(path);
  if (record.is_object()) return record;
  rename_file(path, path + ".broken");
  return Json::object();
}

}  // namespace qm
