#include "core/versions.h"

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"

namespace qm {

std::string game_version() { return build_setting_text(GAME_VERSION_SETTING, "0.0.0"); }

const std::string& balance_version() {
  static std::string version;
  static const bool registered = (on_reset([] { version.clear(); }), true);
  (void)registered;
  if (version.empty()) version = get_text(load_json(data_path(BALANCE_VERSION_PATH)), "version", "B-0");
  return version;
}

}  // namespace qm
