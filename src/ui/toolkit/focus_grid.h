// Tells lists, rows and grids of controls where the focus goes from each of them. What is gone, disabled or takes no
// focus is passed over.
#pragma once

#include <vector>

#include "scene/widgets.h"

namespace qm {

class FocusGrid {
 public:
  using Items = std::vector<Control*>;  // nulls are passed over

  static void column(const Items& items, bool wrap = true);
  static void row(const Items& items, bool wrap = true);
  static void grid(const std::vector<Items>& rows);
  static void link(Control& from, Edge side, const Control& to);
  static Control* target(const Control& from, Edge side);  // null when none is set
  static void leave_line_edit(TextField& field);           // up and down lead out of it
};

}  // namespace qm
