// Whether a newer build of the game has been published. Asked once a run; development builds never ask.
#pragma once

#include <string>
#include <string_view>

#include "base/json.h"
#include "base/task.h"

namespace qm {

class UpdateCheck {
 public:
  static constexpr std::string_view DEV_BUILD = "dev";
  static constexpr std::string_view BUILD_INFO_PATH = "build_info.json";
  static constexpr std::string_view VERSION_URL_SETTING = "quillmark/update/version_url";
  static constexpr double TIMEOUT_SECONDS = 8;
  static constexpr size_t MAX_BODY_BYTES = 16384;

  // The published version's document when it is newer than this build, else an empty record. Later calls in the same
  // run get the first one's result.
  static Task<Json> start();

  // Builds. A name begins with its date and time, "20261231-1830", which orders them.
  static const std::string& local_build();
  static std::string parse_build_info(std::string_view text);
  static bool is_newer(std::string_view local, std::string_view remote);

  // The version document: {build, downloads: {platform key: address}}
  static std::string version_url();
  static Json parse(std::string_view body);
  static std::string platform_key(std::string_view os_name);
  static std::string download_url(const Json& document, std::string_view platform);
};

}  // namespace qm
