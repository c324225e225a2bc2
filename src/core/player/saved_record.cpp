#include "core/player/saved_record.h"

#include "base/files.h"
#include "base/json.h"

namespace qm {

Json load_saved_record(const std::string& path) {
  std::string text;
  if (!file_exists(path) || !read_file(path, text)) return Json::object();
  Json record = parse_json(text);
  if (record.is_object()) return record;
  rename_file(path, path + ".broken");
  return Json::object();
}

}  // namespace qm
