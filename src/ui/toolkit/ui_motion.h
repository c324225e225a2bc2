// The small motions of the whole interface: controls that come in one after the other, numbers that count, and how
// buttons answer to pointer, press and focus. Its state is kept on the control itself, as marks.
#pragma once

#include <string>
#include <string_view>

#include "scene/tween.h"
#include "scene/widgets.h"

namespace qm {

class UIMotion {
 public:
  static constexpr float HOVER_SCALE = 1.03f, HOVER_LIFT = 2, PRESS_SCALE = 0.95f, FOCUS_SCALE = 1.045f;
  static constexpr double HOVER_TIME = 0.1, PRESS_TIME = 0.08, RELEASE_TIME = 0.18, FOCUS_TIME = 0.16;

  static bool enabled();

  // Entrances: fading in after a delay, from `slide` pixels below when that is not 0
  static void enter(Control& control, double delay = 0, float slide = 0);
  static double cascade(int index, double step = 0.025, double most = 0.45);    // the delay of one of a row
  static int enter_buttons(Node& root, double step = 0.02, double most = 0.3);  // every visible one; returns how many

  // Shows a whole number on a label, counting from the one shown last. The mark "ui_motion_count" (an int) holds that
  // one; set it to choose where the next count starts.
  static constexpr std::string_view COUNT_MARK = "ui_motion_count";
  static void count_to(Label& label, int value, const std::string& format = "%d", double seconds = 0.6);

  // Buttons: lifted under the pointer, pushed in while held, a pulse when the focus arrives
  static void attach(Button& button);
  static bool is_attached(const Control& button);
  static TweenRef tween_of(const Control& button);  // the reaction that is running, or null
  static void settle(Button& button);               // back to rest, until the pointer moves over it again
};

}  // namespace qm
