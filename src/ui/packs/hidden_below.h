// Saves drawing the controls that a sibling covers completely: a shop's gleaming packs cost as much as the ceremony
// over them. Hidden controls keep the focus.
#pragma once

#include <vector>

#include "scene/control.h"

namespace qm {

class HiddenBelow {
 public:
  ~HiddenBelow() { show(); }
  void hide(const Control& cover) {  // hides all siblings of `cover`
    show();
    if (!cover.parent()) return;
    for (const auto& part : cover.parent()->children())
      if (Control* control = part->as_control(); control && control != &cover && control->tint.a == 1)
        control->set_alpha(0), _parts.emplace_back(*control);
  }
  void show() {
    for (const Ref<Control>& part : _parts)
      if (part) part->set_alpha(1);
    _parts.clear();
  }

 private:
  std::vector<Ref<Control>> _parts;
};

}  // namespace qm
