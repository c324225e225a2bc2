/*
 * Answers questions about the run from one shared Facts object. Build settings are loaded from
 * their file on first use, and look-ups try variants for the platform features that are on, so
 * switching a feature changes later answers. reset_process_state puts the environment back,
 * replaces the object and then runs the registered resets. No lock guards this state.
 */
#include "base/platform.h"

#include <cstdlib>
#include <map>
#include <set>

#include "base/files.h"
#include "base/json.h"
#include "base/text.h"

namespace qm {

namespace {

struct Facts {
  std::vector<std::string> arguments;
  std::map<std::string, std::optional<std::string>> changed_environment;  // name to the value before the first change
  Json settings;                                                          // null until first asked for
  std::set<std::string, std::less<>> features;
  std::optional<bool> touch;
  std::string locale;
  bool no_display = true;

  Facts() {
#if defined(__EMSCRIPTEN__)
    features.insert("web");
#elif defined(__ANDROID__)
    features.insert({"android", "mobile", "touch"});
#endif
#if defined(QM_RELEASE)
    features.insert("release");
#endif
#if defined(QM_PRODUCTION)
    features.insert("production");
#endif
  }
};

Facts& facts() {
  static Facts of_this_run;
  return of_this_run;
}

// Kept apart from Facts, so that replacing Facts in a reset does not lose the registrations.
std::vector<void (*)()>& resets() {
  static std::vector<void (*)()> registered;
  return registered;
}

void put_environment(const std::string& name, const std::optional<std::string>& value) {
#if defined(_WIN32)
  // On Windows an empty value removes the variable, so empty and unset come out the same there.
  _putenv_s(name.c_str(), value ? value->c_str() : "");
#else
  if (value)
    setenv(name.c_str(), value->c_str(), 1);
  else
    unsetenv(name.c_str());
#endif
}

Json& settings() {
  Json& all = facts().settings;
  if (all.is_null()) {
    all = load_json(data_path("data/build_settings.json"));
    // Anything but an object counts as empty settings. The result is no longer null, so the file
    // is not loaded again before a reset.
    if (!all.is_object()) all = Json::object();
  }
  return all;
}

// The order decides when several features are on: an Android build has both "android" and
// "mobile", and NAME.android wins over NAME.mobile.
constexpr const char* PLATFORMS[] = {"web", "android", "ios", "mobile"};

// The variant for this platform when there is one.
const Json* find_setting(std::string_view name) {
  for (const char* platform : PLATFORMS) {
    if (!has_feature(platform)) continue;
    if (const Json* variant = find(settings(), std::string(name) + "." + platform)) return variant;
  }
  return find(settings(), name);
}

}  // namespace

// Command line and environment

void set_arguments(std::vector<std::string> arguments) { facts().arguments = std::move(arguments); }
const std::vector<std::string>& arguments() { return facts().arguments; }

bool has_option(std::string_view name) {
  for (const std::string& argument : arguments())
    if (argument == name || starts_with(argument, std::string(name) + "=")) return true;
  return false;
}

// The first usable occurrence wins. With the arguments "--ai" and "--hotseat", the name "--ai" is
// followed by another option, so the search goes on and ends at the fallback. "--ai=" gives an
// empty text, not the fallback.
std::string option(std::string_view name, std::string_view fallback) {
  const auto& all = arguments();
  for (size_t i = 0; i < all.size(); ++i) {
    if (all[i] == name && i + 1 < all.size() && !starts_with(all[i + 1], "--")) return all[i + 1];
    if (all[i].size() > name.size() && starts_with(all[i], name) && all[i][name.size()] == '=')
      return all[i].substr(name.size() + 1);
  }
  return std::string(fallback);
}

namespace {

// The help's text right after an option's name; nothing when the help does not list the option.
std::optional<std::string_view> help_after(std::string_view help, std::string_view name) {
  // Rejects a hit that is just the start of a longer name: "--ai" does not match inside
  // "--ai-level".
  const auto goes_on = [](char c) { return c == '-' || (c >= 'a' && c <= 'z'); };
  for (size_t at = help.find(name); at != std::string_view::npos; at = help.find(name, at + 1))
    if (const std::string_view rest = help.substr(at + name.size()); rest.empty() || !goes_on(rest[0])) return rest;
  return {};
}

}  // namespace

std::string unknown_option(std::string_view help) {
  for (const std::string& argument : arguments())
    if (const std::string name = argument.substr(0, argument.find('='));
        starts_with(name, "--") && !help_after(help, name))
      return name;
  return "";
}

std::vector<std::string> free_words(std::string_view help) {
  std::vector<std::string> words;
  bool value = false;
  for (const std::string& argument : arguments()) {
    const bool option = starts_with(argument, "--");
    if (!option && !value) words.push_back(argument);
    const std::string_view rest = option ? help_after(help, argument).value_or("") : "";
    // One space and then a word means that the next argument is a value: "--ai LEVEL" takes one,
    // while two spaces before a description mean none. An argument "--ai=master" is looked up
    // whole, so unless the help has that very text, the word after it stays free.
    value = rest.size() > 1 && rest[0] == ' ' && rest[1] != ' ' && rest[1] != '-';
  }
  return words;
}

std::string environment(const std::string& name, std::string_view fallback) {
  const char* value = std::getenv(name.c_str());
  return value ? value : std::string(fallback);
}

void set_environment(const std::string& name, std::optional<std::string> value) {
  const char* before = std::getenv(name.c_str());
  // Copied before the change, which may invalidate the pointer from getenv. emplace leaves an
  // existing entry alone, so a second change does not overwrite the value to restore.
  facts().changed_environment.emplace(name, before ? std::optional<std::string>(before) : std::nullopt);
  put_environment(name, value);
}

// Build settings

bool has_build_setting(std::string_view name) { return find_setting(name) != nullptr; }

Json build_setting(std::string_view name, Json fallback) {
  const Json* value = find_setting(name);
  return value ? *value : fallback;
}

std::string build_setting_text(std::string_view name, std::string_view fallback) {
  const Json* value = find_setting(name);
  return value && value->is_string() ? value->get<std::string>() : std::string(fallback);
}

std::string base_build_setting_text(std::string_view name) { return get_text(settings(), name); }

void set_build_setting(std::string_view name, Json value) {
  // A remaining variant would win over the new base value in find_setting.
  for (const char* platform : PLATFORMS) settings().erase(std::string(name) + "." + platform);
  settings()[std::string(name)] = std::move(value);
}

// Features

bool has_feature(std::string_view flag) { return facts().features.count(flag) > 0; }

void set_feature(std::string_view flag, bool on) {
  if (on)
    facts().features.emplace(flag);
  else
    facts().features.erase(std::string(flag));
}

bool is_touch_device() {
  if (facts().touch) return *facts().touch;
  return has_feature("mobile") || has_feature("touch") ||
         (has_feature("web") && (has_feature("android") || has_feature("ios")));
}

void force_touch_device(std::optional<bool> touch) { facts().touch = touch; }

bool no_display() { return facts().no_display; }
void set_no_display(bool on) { facts().no_display = on; }

std::string device_locale() {
  if (!facts().locale.empty()) return facts().locale;
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const std::string value = environment(name);
    if (value.empty()) continue;
    // Cuts off the encoding and the modifier: "es_ES.UTF-8" becomes "es_ES", and "C.UTF-8" becomes
    // "C", which then counts as English.
    const std::string locale = value.substr(0, value.find_first_of(".@"));
    return locale == "C" || locale == "POSIX" ? "en" : locale;
  }
  return "en";
}

void set_device_locale(std::string locale) { facts().locale = std::move(locale); }

// Tests

void on_reset(void (*reset)()) { resets().push_back(reset); }

void reset_process_state() {
  // Must come before Facts is replaced, because that drops the saved values.
  for (const auto& [name, value] : facts().changed_environment) put_environment(name, value);
  // Makes the settings null again, so the next look-up reads the file anew, and brings back the
  // features of the build.
  facts() = Facts();
  // By index, because a reset may register another one and so move the vector's storage; the new
  // one then runs too.
  for (size_t i = 0; i < resets().size(); ++i) resets()[i]();
}

}  // namespace qm
