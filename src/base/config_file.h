// A sectioned configuration file with typed values ("settings.cfg" and smaller ones). Every owner of a key reads the
// file, sets the key and saves the whole file, so that other keys survive.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace qm {

class ConfigFile {
 public:
  // A missing or unreadable file is empty. Parsed files are cached by modification time and length, so reading a value
  // anew each time is cheap.
  static ConfigFile load(const std::string& path);

  static std::vector<std::string> take_damaged();  // copies of the files found damaged since the last call

  bool loaded() const { return _loaded; }  // false: there was no readable file
  bool has(std::string_view section, std::string_view key) const { return find(section, key) != nullptr; }
  const Json* find(std::string_view section, std::string_view key) const;  // null when missing
  // The stored value, or the fallback. Types come back as they were written: text, whole number, real, flag, record,
  // list.
  Json get(std::string_view section, std::string_view key, Json fallback = nullptr) const;
  void set(std::string_view section, std::string_view key, Json value);
  bool save(const std::string& path) const;

 private:
  std::shared_ptr<Json> _sections;  // shared with the cache until something is set; null: nothing in it
  bool _loaded = false;
};

// Read or write one key of a file.
Json read_setting(const std::string& path, std::string_view section, std::string_view key, Json fallback = nullptr);
bool write_setting(const std::string& path, std::string_view section, std::string_view key, Json value);

}  // namespace qm
