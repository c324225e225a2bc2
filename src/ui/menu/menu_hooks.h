// Functions that the main menu needs from rooms it may not include. The program sets them at start-up; the menu does
// without any that are missing.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "scene/control.h"

namespace qm {

class Screen;

struct MenuHooks {
  // The tutorial on this device
  static inline bool (*tutorial_due)() = nullptr;            // neither won nor declined here yet
  static inline void (*decline_tutorial)() = nullptr;        // for good
  static inline void (*prepare_tutorial)() = nullptr;        // as the next match
  static inline void (*begin_tour)(Screen& from) = nullptr;  // a tour of the screens that the tutorial's reward opens

  static inline std::unique_ptr<Control> (*name_prompt)(std::function<void()> confirmed) = nullptr;
  static inline void (*prepare_online)(const std::string& mode, const std::string& code) = nullptr;
  static inline bool (*prepare_return)() = nullptr;  // to a match left open by the last run; false when there is none

  // Opens a match on the server, in one of Protocol's modes. `code`: the friend's room or the conquest to join.
  static void play_online(Screen& from, std::string_view mode, std::string_view code = "");
};

}  // namespace qm
