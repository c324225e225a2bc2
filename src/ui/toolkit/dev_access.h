// Whether the main menu offers the design editor and the sandbox.
#pragma once

#include <string_view>

#include "base/files.h"

namespace qm {

class DevAccess {
 public:
  static constexpr bool ENABLED = false;
  static constexpr std::string_view EDITOR_SCENE = "scenes/dev/design_editor", SANDBOX_SCENE = "scenes/dev/sandbox";
  static bool available() {
    return ENABLED && file_exists(data_path(EDITOR_SCENE)) && file_exists(data_path(SANDBOX_SCENE));
  }
};

}  // namespace qm
