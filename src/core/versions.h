// Which build this is and which state of the card balance it carries.
#pragma once

#include <string>

namespace qm {

inline constexpr const char* GAME_VERSION_SETTING = "application/config/version";  // a build setting
inline constexpr const char* BALANCE_VERSION_PATH = "data/balance_version.json";

std::string game_version();            // "0.0.0" when the build names none
const std::string& balance_version();  // read once; "B-0" when the file tells none

}  // namespace qm
