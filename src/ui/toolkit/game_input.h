// The game's own input actions with their keys, pad buttons and sticks, and small questions about input events.
#pragma once

#include <string>
#include <string_view>

#include "scene/input.h"

namespace qm {

class GameInput {
 public:
  static constexpr std::string_view LEFT = "game_left", RIGHT = "game_right", UP = "game_up", DOWN = "game_down",
                                    CONFIRM = "game_confirm", CANCEL = "game_cancel", DETAIL = "game_detail",
                                    UNDO = "game_undo", LOCK = "game_lock", HISTORY = "game_history",
                                    MENU = "game_menu", NEXT_ZONE = "game_next_zone", PREV_ZONE = "game_prev_zone";
  static constexpr std::string_view ACTIONS[] = {LEFT, RIGHT, UP,      DOWN, CONFIRM,   CANCEL,   DETAIL,
                                                 UNDO, LOCK,  HISTORY, MENU, NEXT_ZONE, PREV_ZONE};
  // Looking at a thing from all sides: letters and the right stick
  static constexpr std::string_view LOOK_LEFT = "game_look_left", LOOK_RIGHT = "game_look_right",
                                    LOOK_UP = "game_look_up", LOOK_DOWN = "game_look_down";
  static constexpr float STICK_DEADZONE = 0.5f;
  static void ensure_actions();  // leaves existing ones as they are

  // What kind of device an event comes from
  enum class Source { none, keyboard, pad, pointer };  // pointer: mouse and touch
  static Source source_of(const InputEvent& event);

  // Directions: one of the four, or (0, 0)
  static Vec2 direction(float left, float right, float up, float down);
  static Vec2 held_direction();
  static Vec2 held_look();  // any way, -1 to 1 on both axes, y down

  static bool is_cancel(const InputEvent& event);              // a fresh press of escape or the pad's B
  static std::string hint(std::string_view action, bool pad);  // "[Enter]", "(A)"; empty when nothing is bound
};

}  // namespace qm
