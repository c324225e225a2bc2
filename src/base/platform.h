// Facts about this run: options, environment, build settings and feature flags. Tests can set every one of them.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"

namespace qm {

// Command line and environment, read anew on each call.
void set_arguments(std::vector<std::string> arguments);  // without the program's name
const std::vector<std::string>& arguments();
bool has_option(std::string_view name);                                     // "--hotseat"
std::string option(std::string_view name, std::string_view fallback = "");  // "--ai master" or "--ai=master"

// The program's help lists the options and shows which of them take a value: "--ai LEVEL".
std::string unknown_option(std::string_view help);           // the first one that it does not list, or nothing
std::vector<std::string> free_words(std::string_view help);  // that are neither options nor their values

std::string environment(const std::string& name, std::string_view fallback = "");
void set_environment(const std::string& name, std::optional<std::string> value);  // for tests; no value removes it

// Build settings: named values, each with optional variants for a platform ("NAME.web") that win over the base value.
// A build that ships with values of its own brings them in "data/build_settings.json". Changes stay in memory.
bool has_build_setting(std::string_view name);
Json build_setting(std::string_view name, Json fallback);
std::string build_setting_text(std::string_view name, std::string_view fallback = "");
std::string base_build_setting_text(std::string_view name);  // without regard to the platform
void set_build_setting(std::string_view name, Json value);   // replaces the value on every platform

// Feature flags: "web", "mobile", "android", "ios", "touch", "release", "production", "demo", "steam".
bool has_feature(std::string_view flag);
void set_feature(std::string_view flag, bool on);
bool is_touch_device();  // a mobile build, the web build on a mobile system, or a touch screen
void force_touch_device(std::optional<bool> touch);

// No window, no pictures, no sound: tests, the simulator, the match server. On until a window is opened.
bool no_display();
void set_no_display(bool on);

std::string device_locale();  // "es_ES"; from the environment unless set
void set_device_locale(std::string locale);

// Puts every process-wide value of the base library back to its state at start-up, and runs the resets that other rooms
// registered, so that tests do not see each other's state.
void on_reset(void (*reset)());
void reset_process_state();

}  // namespace qm
