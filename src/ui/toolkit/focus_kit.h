// Which controls keys and pad can reach, and who has the focus. Code asks for focus only through `grab`, so that
// players with mouse or fingers never see a focus ring appear by itself. Every modal keeps the focus inside with
// `attach_modal`.
#pragma once

#include <functional>
#include <limits>

#include "scene/control.h"

namespace qm {

class FocusKit {
 public:
  // Finding
  static int effective_z(const Control& control) { return control.total_layer(); }
  static bool can_focus(const Control& control);
  // The one drawn highest, the first in tree order among equals; null when none stands at `least_z` or above.
  static Control* first_focusable(int least_z = std::numeric_limits<int>::min());
  static Control* first_inside(Node& node);
  static Control* open_modal();  // the one opened last of those that are shown; only what it holds can have the focus

  // Giving
  static void grab(Control* control);
  // From now on, whenever the modal is shown, only what it holds can have the focus; when it is hidden or gone, the
  // focus returns to where it was. `preferred` returns the control that gets it first.
  static void attach_modal(Control& modal, std::function<Control*()> preferred = nullptr);
  // Makes any control pressable, with a ring around it while it has the focus.
  static void make_pressable(Control& control, std::function<void()> on_press);
};

}  // namespace qm
