// Card views tell the toolkit that they are cards: their texts are part of a picture, and in a list a finger scrolls
// instead of taking them along.
#pragma once

namespace qm {

class TouchCard {
 public:
  virtual ~TouchCard() = default;
  virtual void set_draggable(bool on) = 0;
};

}  // namespace qm
