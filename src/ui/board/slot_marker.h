// The faint sign of an empty slot: where in its lane it lies.
#pragma once

#include <string>

#include "scene/control.h"

namespace qm {

class SlotMarker : public Control {
 public:
  SlotMarker();
  void show_mode(std::string_view mode);  // "left", "right", "unique", "center"; empty: nothing
  std::string mode;
  void draw(Canvas& canvas) override;
};

}  // namespace qm
