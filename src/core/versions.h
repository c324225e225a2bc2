// Which build this is, which state of the card balance it carries, and how versions compare.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace qm {

inline constexpr const char* GAME_VERSION_SETTING = "application/config/version";  // a build setting
inline constexpr const char* BALANCE_VERSION_PATH = "data/balance_version.json";
inline constexpr size_t MAX_VERSION_LENGTH = 32;  // characters

std::string game_version();            // "0.0.0" when the build names none
const std::string& balance_version();  // read once; "B-0" when the file names none

// "v1.2.3-beta" counts as 1, 2, 3. Any other text has no parts.
std::vector<int64_t> version_parts(std::string_view version);
inline bool is_valid_version(std::string_view version) { return !version_parts(version).empty(); }
bool is_version_at_least(std::string_view version, std::string_view minimum);  // anything reaches an empty minimum

}  // namespace qm
