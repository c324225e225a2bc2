#include "core/player/saved_record.h"

#include <set>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/platform.h"
#include "core/i18n.h"

namespace qm {

void (*tell_of_saved_file)(const std::string& text) = nullptr;

namespace {

struct Trouble {
  std::set<std::string> unread, told;  // paths
};
Trouble& trouble() {
  static Trouble* held = [] {
    on_reset([] { trouble() = {}; });
    return new Trouble;
  }();
  return *held;
}

void tell(const std::string& path, const std::string& text) {
  if (!trouble().told.insert(path).second) return;
  QM_WARN("A saved file is damaged, or cannot be read or written: " + path);
  if (tell_of_saved_file) tell_of_saved_file(text);
}

Json unreadable(const std::string& path) {
  trouble().unread.insert(path);
  tell(path, tr("saves.cannot_be_read_s", path));
  return Json::object();
}

}  // namespace

Json load_saved_record(const std::string& path, bool (*is_sound)(const Json& record)) {
  trouble().unread.erase(path);
  if (!file_exists(path)) return Json::object();
  std::string text;
  if (!read_file(path, text)) return unreadable(path);
  Json record = parse_json(text);
  if (record.is_object() && (!is_sound || is_sound(record))) return record;
  const std::string kept = name_for_broken(path);
  if (!rename_file(path, kept)) return unreadable(path);
  tell(kept, tr("saves.damaged_s", kept));
  return Json::object();
}

bool save_record(const std::string& path, const Json& record, bool pretty) {
  if (is_unread(path)) return false;
  std::string old;
  if ((!file_exists(path) || read_file(path, old)) && save_json(path, record, pretty)) return true;
  tell_unsaved(path);
  return false;
}

void tell_unsaved(const std::string& path) { tell(path, tr("saves.cannot_be_written_s", path)); }

bool is_unread(const std::string& path) { return trouble().unread.count(path) > 0; }

}  // namespace qm
