// How modal panels open and close: the whole modal fades while its panel grows to its size. Every modal is attached
// once when it is built, shown with `open`, and hidden with `close`.
#pragma once

#include <functional>

#include "scene/control.h"

namespace qm {

class ModalMotion {
 public:
  // The built-in values of the tokens "motion.modal.open.time", "motion.modal.close.time", "motion.modal.from_scale"
  static constexpr double OPEN_TIME = 0.18, CLOSE_TIME = 0.12;
  static constexpr float FROM_SCALE = 0.92f;

  static bool enabled();

  // The modal holds the backdrop and the panel; only the panel scales.
  static void attach(Control& modal, Control& panel);
  static bool is_attached(const Control& modal);
  static Control* panel_of(const Control& modal);          // null when there is none any more
  static void set_rest_scale(Control& panel, Vec2 scale);  // its scale when the modal is open
  static Vec2 rest_scale(const Control& panel);

  static void open(Control& modal);  // while it closes: it stays, and what the close would have called is forgotten
  // `finish` hides the modal and says that it is closed. Nothing happens while it is hidden or closing already.
  static void close(Control& modal, std::function<void()> finish);
  static bool is_animating(const Control& modal);
  static bool is_closing(const Control& modal);
};

}  // namespace qm
