// What a part covers whole need not be drawn meanwhile: a shop whose packs gleam on costs as much as what lies over it.
// Its controls keep the focus that they had.
#pragma once

#include <vector>

#include "scene/control.h"

namespace qm {

class HiddenBelow {
 public:
  ~HiddenBelow() { show(); }
  void hide(const Control& cover) {  // all that stands beside it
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
