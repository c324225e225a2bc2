/*
 * Reads the versions of the build and of the card balance, and compares versions part by part. The
 * build version is looked up on each call; the balance version is kept until a reset clears it.
 * Comparison rests on `version_parts`, whose empty result means that the text is no version.
 */
#include "core/versions.h"

#include <algorithm>
#include <cstdlib>

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "base/text.h"

namespace qm {

std::string game_version() { return std::string(trim(build_setting_text(GAME_VERSION_SETTING, "0.0.0"))); }

const std::string& balance_version() {
  static std::string version;
  // Static, so that the callback is registered once, at the first call. A reset also empties the
  // string behind references handed out earlier.
  static const bool registered = (on_reset([] { version.clear(); }), true);
  (void)registered;
  if (!version.empty()) return version;
  const Json file = load_json(data_path(BALANCE_VERSION_PATH));
  const Json* value = find(file, "version");
  version = !value               ? "B-0"
            : value->is_string() ? value->get<std::string>()
            : value->is_number() ? number_text(value->get<double>())
                                 : value->dump();
  return version;
}

std::vector<int64_t> version_parts(std::string_view version) {
  version = trim(version);
  if (starts_with(version, "v")) version.remove_prefix(1);
  version = version.substr(0, version.find('-'));
  if (version.empty() || length(version) > MAX_VERSION_LENGTH) return {};
  std::vector<int64_t> parts;
  for (const std::string& piece : split(version, ".")) {
    const bool digits = std::all_of(piece.begin(), piece.end(), [](char c) { return c >= '0' && c <= '9'; });
    // One bad piece voids the whole text: "1.x" has no parts at all.
    if (piece.empty() || !digits) return {};
    parts.push_back(std::strtoll(piece.c_str(), nullptr, 10));  // the largest number when it is beyond all others
  }
  return parts;
}

bool is_version_at_least(std::string_view version, std::string_view minimum) {
  if (trim(minimum).empty()) return true;
  std::vector<int64_t> own = version_parts(version), least = version_parts(minimum);
  if (own.empty() || least.empty()) return false;
  // Missing parts count as 0, so 1.2 reaches 1.2.0. Parts compare as numbers: 1.10 is above 1.9.
  own.resize(std::max(own.size(), least.size()));
  least.resize(own.size());
  return own >= least;
}

}  // namespace qm
