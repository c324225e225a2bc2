// Animates portraits: a slow breath while idle, and short reactions to what happens in a match.
#pragma once

#include <string_view>

#include "scene/tween.h"

namespace qm {

class AvatarMotion {
 public:
  static bool allowed();
  static bool idle_allowed();
  static void stop(Control& control);      // back to rest
  static TweenRef idle(Control& control);  // null when it may not move
  // "hit", "base_hit", "deploy", "victory"...: false when it may not move. After "death", which each fallen unit sends,
  // or "defeat" the portrait stays bowed until the next one.
  static bool react(Control& control, std::string_view kind, bool restart_idle = true);
};

}  // namespace qm
