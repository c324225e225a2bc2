// What the main menu asks of rooms that it does not know. The program sets it at start-up; whatever is missing, the
// menu does without.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "scene/control.h"

namespace qm {

struct MenuHooks {
  // The tutorial on this device
  static inline bool (*tutorial_due)() = nullptr;      // neither won nor declined here yet
  static inline void (*decline_tutorial)() = nullptr;  // for good
  static inline void (*prepare_tutorial)() = nullptr;  // as the next match

  static inline std::unique_ptr<Control> (*name_prompt)(std::function<void()> confirmed) = nullptr;
  static inline void (*prepare_online)(const std::string& mode, const std::string& code) = nullptr;  // the room's code
};

}  // namespace qm
