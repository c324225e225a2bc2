#include "base/config_file.h"

#include <unordered_map>
#include <utility>

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"

// The format: "[section]" lines, each followed by its keys as "key=value", the value as JSON on the same line. A key
// with unusual characters is written as a JSON text. A value that somebody typed without quotes is read as a text.
namespace qm {

namespace {

bool is_plain(std::string_view name) {
  for (char c : name)
    if (!((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-' ||
          c == '.'))
      return false;
  return !name.empty();
}

std::string written_name(const std::string& name) { return is_plain(name) ? name : write_json(name); }

std::string read_name(std::string_view text) {
  const Json quoted = starts_with(text, "\"") ? parse_json(text) : Json();
  return quoted.is_string() ? quoted.get<std::string>() : std::string(text);
}

// Where the name ends: at the first "=" that is not inside quotes.
size_t end_of_name(std::string_view line) {
  bool quoted = false;
  for (size_t i = 0; i < line.size(); ++i) {
    if (quoted && line[i] == '\\')
      ++i;
    else if (line[i] == '"')
      quoted = !quoted;
    else if (line[i] == '=' && !quoted)
      return i;
  }
  return std::string_view::npos;
}

Json parse(std::string_view content) {
  constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";  // some editors begin a text with it
  if (starts_with(content, BYTE_ORDER_MARK)) content.remove_prefix(BYTE_ORDER_MARK.size());
  Json sections = Json::object();
  std::string section;
  for (const std::string& raw : split(content, "\n", false)) {
    const std::string_view line = trim(raw);
    if (starts_with(line, "[") && ends_with(line, "]")) {
      section = read_name(line.substr(1, line.size() - 2));
      continue;
    }
    const size_t equals = end_of_name(line);
    if (equals == std::string_view::npos || line[0] == ';' || line[0] == '#') continue;
    const std::string_view text = trim(line.substr(equals + 1));
    JsonError fault;
    Json value = parse_json(text, &fault);
    if (!fault.empty()) value = std::string(text);
    sections[section][read_name(trim(line.substr(0, equals)))] = std::move(value);
  }
  return sections;
}

// Our files end with a line break. Without one, the last line was written by hand or is cut off.
bool is_damaged(std::string_view content) {
  if (content.find('\0') != std::string_view::npos) return true;
  const std::string_view last = trim(content.substr(content.rfind('\n') + 1));
  if (last.empty() || last[0] == ';' || last[0] == '#' || (last[0] == '[' && last.back() == ']')) return false;
  const size_t equals = end_of_name(last);
  const std::string_view value = equals == std::string_view::npos ? "" : trim(last.substr(equals + 1));
  JsonError fault;
  parse_json(value, &fault);
  return value.empty() || (!fault.empty() && std::string_view("\"{[").find(value[0]) != std::string_view::npos);
}

struct Parsed {
  FileStamp stamp;
  std::shared_ptr<Json> sections;
};
std::unordered_map<std::string, Parsed>& cache() {
  static std::unordered_map<std::string, Parsed> files;
  static const bool registered = (on_reset([] { cache().clear(); }), true);
  (void)registered;
  return files;
}

std::vector<std::string>& damaged_settings() {
  static std::vector<std::string> kept;
  static const bool registered = (on_reset([] { damaged_settings().clear(); }), true);
  (void)registered;
  return kept;
}

}  // namespace

std::vector<std::string> ConfigFile::take_damaged() { return std::exchange(damaged_settings(), {}); }

ConfigFile ConfigFile::load(const std::string& path) {
  ConfigFile file;
  const FileStamp stamp = file_stamp(path);
  if (stamp.length < 0) return file;
  Parsed& known = cache()[path];
  std::string damaged;
  if (!known.sections || !(known.stamp == stamp)) {
    std::string content;
    if (!read_file(path, content)) return file;
    known = {stamp, std::make_shared<Json>(parse(content))};
    if (is_damaged(content)) damaged = std::move(content);
  }
  file._sections = known.sections;
  file._loaded = true;
  // A damaged file is kept under another name and replaced with what could be read, so that the next start has nothing
  // to report.
  if (damaged.empty()) return file;
  if (const std::string kept = name_for_broken(path); write_file(kept, damaged)) {
    damaged_settings().push_back(kept);
    file.save(path);
  }
  return file;
}

const Json* ConfigFile::find(std::string_view section, std::string_view key) const {
  const Json* keys = _sections ? qm::find(*_sections, section) : nullptr;
  return keys ? qm::find(*keys, key) : nullptr;
}

Json ConfigFile::get(std::string_view section, std::string_view key, Json fallback) const {
  const Json* value = find(section, key);
  return value ? *value : fallback;
}

void ConfigFile::set(std::string_view section, std::string_view key, Json value) {
  if (!_sections)
    _sections = std::make_shared<Json>(Json::object());
  else if (_sections.use_count() > 1)
    _sections = std::make_shared<Json>(*_sections);
  (*_sections)[std::string(section)][std::string(key)] = std::move(value);
}

bool ConfigFile::save(const std::string& path) const {
  std::string out;
  if (_sections) {
    for (const auto& [section, keys] : _sections->items()) {
      if (!out.empty()) out += '\n';
      out += "[" + written_name(section) + "]\n";
      for (const auto& [key, value] : keys.items())
        out += written_name(key) + "=" + value.dump(-1, ' ', false, Json::error_handler_t::replace) + "\n";
    }
  }
  return write_file(path, out);
}

Json read_setting(const std::string& path, std::string_view section, std::string_view key, Json fallback) {
  return ConfigFile::load(path).get(section, key, std::move(fallback));
}

bool write_setting(const std::string& path, std::string_view section, std::string_view key, Json value) {
  ConfigFile file = ConfigFile::load(path);
  if (!file.loaded() && file_exists(path)) return false;  // unreadable now: writing would lose what others keep there
  file.set(section, key, std::move(value));
  return file.save(path);
}

}  // namespace qm
