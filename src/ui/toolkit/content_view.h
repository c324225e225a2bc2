// A list that clips a little outside its box: cards, and the frames and focus rings of buttons, reach beyond theirs.
#pragma once

#include "scene/widgets.h"

namespace qm {

class ContentView : public Scroll {
 public:
  Rect clip_box() const override { return Scroll::clip_box().grown(REACH); }

 private:
  static constexpr float REACH = 8;
};

}  // namespace qm
