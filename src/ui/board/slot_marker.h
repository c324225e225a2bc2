// The faint symbol on an empty slot that shows its position in the lane.
#pragma once

#include <string>

#include "core/battle/board_layout.h"
#include "scene/control.h"

namespace qm {

class SlotMarker : public Control {
 public:
  SlotMarker();
  static std::string_view mode_at(const Layout& layout, int slot);
  void show_mode(std::string_view mode);  // "left", "right", "unique", "center"; empty: nothing
  std::string mode;
  void draw(Canvas& canvas) override;
};

}  // namespace qm
