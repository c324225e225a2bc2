/*
 * Answers questions about single preferences from the settings file. A reader finds the key's row
 * in the header's table, loads the file, takes the stored value only if the row allows its type
 * and content, and otherwise uses the row's default. Since no value is kept here between calls, a
 * save is seen by the next read. Writing goes the other way through the same row, which supplies
 * the section.
 */
#include "core/settings.h"

#include <algorithm>
#include <cstdlib>

#include "base/config_file.h"
#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"

namespace qm {

namespace {

const SettingKey& find_key(std::string_view name) {
  for (const SettingKey& key : Settings::KEYS)
    if (key.name == name) return key;
  std::abort();  // a misspelt name in the program
}

// Flags take a value of whatever type, because `is_true` can read them all.
bool allows(const SettingKey& key, const Json& value) {
  if (key.kind == SettingKey::flag) return true;
  if (key.kind == SettingKey::level) return value.is_number();
  if (key.kind == SettingKey::record) return value.is_object();
  if (!value.is_string() || value.get_ref<const std::string&>().empty()) return false;
  // An empty first entry means that the row lists no words, so any text passes. The unused entries
  // of a shorter list are empty too, but cannot match, since empty texts were turned away above.
  return key.allowed[0].empty() || std::find(std::begin(key.allowed), std::end(key.allowed),
                                             value.get_ref<const std::string&>()) != std::end(key.allowed);
}

// Calls `read` with the stored value, or gives null, when there is nothing allowed.
template <class Read>
auto stored(const SettingKey& key, const std::string& path, Read read) -> std::optional<decltype(read(Json()))> {
  const ConfigFile file = ConfigFile::load(path);
  const Json* value = file.find(key.section, key.name);
  if (!value || !allows(key, *value)) return std::nullopt;
  return read(*value);
}

bool is_true(const Json& value) {
  if (value.is_boolean()) return value.get<bool>();
  if (value.is_number()) return value.get<double>() != 0;
  if (!value.is_string()) return !value.empty();
  constexpr std::string_view BY_HAND[] = {"", "false", "off", "no"};  // "False" without quotes is a text
  const std::string word = lower(value.get_ref<const std::string&>());
  return std::find(std::begin(BY_HAND), std::end(BY_HAND), word) == std::end(BY_HAND);
}

}  // namespace

std::string Settings::path() { return user_path("settings.cfg"); }

std::string Settings::text(std::string_view name, const std::string& file) {
  const SettingKey& key = find_key(name);
  const auto value = stored(key, file, [](const Json& value) { return value.get<std::string>(); });
  if (value) return *value;
  // On web and mobile, "quality_3d" therefore defaults to "low" and elsewhere to "high"; keys
  // without a small fallback have one default everywhere.
  const bool small = !key.small_fallback.empty() && (has_feature("web") || has_feature("mobile"));
  return std::string(small ? key.small_fallback : key.fallback);
}

bool Settings::flag(std::string_view name, const std::string& file) {
  const SettingKey& key = find_key(name);
  return stored(key, file, is_true).value_or(key.fallback == "true");
}

int Settings::level(std::string_view name, const std::string& file) {
  const SettingKey& key = find_key(name);
  const auto clamped = [](const Json& value) {
    // Clamp before the cast: a double outside the range of int has no defined conversion. 7.9
    // gives 3, -2 gives 0 and 2.9 gives 2.
    return static_cast<int>(std::clamp(value.get<double>(), 0.0, double{HIGHEST_LEVEL}));
  };
  // The default is read as one digit, so the table must give each level key a text such as "1".
  return stored(key, file, clamped).value_or(key.fallback[0] - '0');
}

Json Settings::record(std::string_view name, const std::string& file) {
  return stored(find_key(name), file, [](const Json& value) { return value; }).value_or(Json::object());
}

bool Settings::has(std::string_view name, const std::string& file) {
  return stored(find_key(name), file, [](const Json&) { return true; }).has_value();
}

// The value is written without asking `allows`; one that the row refuses would read back as the
// default.
bool Settings::save(std::string_view name, Json value, const std::string& file) {
  const bool saved = write_setting(file, find_key(name).section, name, std::move(value));
  if (!saved && on_unsaved) on_unsaved(file);
  return saved;
}

}  // namespace qm
