// What the main menu asks of rooms that it does not know. The program sets it at start-up; whatever is missing, the
// menu does without.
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
  static inline void (*begin_tour)(Screen& from) = nullptr;  // over the screens that its reward leads to

  static inline std::unique_ptr<Control> (*name_prompt)(std::function<void()> confirmed) = nullptr;
  static inline void (*prepare_online)(const std::string& mode, const std::string& code) = nullptr;
  static inline bool (*prepare_return)() = nullptr;  // to a match that the last run of the game left; false: none

  // Leads to a match on the server, in one of Protocol's modes. `code`: of a friend's room, or of a conquest.
  static void play_online(Screen& from, std::string_view mode, std::string_view code = "");
};

}  // namespace qm
