// Looks over what a phone's window shows and names every text that is too small or cut off, and everything to press
// that a finger would miss: too small, covered by something else, or outside the window. What waits below a curtain
// over the whole window is not to be pressed. `quillmark --check PAGE` and the test of all screens ask it.
#pragma once

#include <string>
#include <vector>

#include "scene/control.h"

namespace qm {

// Controls that show texts as part of a picture write them once more for whoever measures.
class PrintedTexts {
 public:
  virtual ~PrintedTexts() = default;
  virtual Transform2D print(Canvas& canvas) const = 0;  // gives the way from the canvas to the control
};

class SizeCheck {
 public:
  // In pixels of a phone whose short side has 1080: 16 of them are a millimetre. What a squat window shows is measured
  // as if it were shown at full size (TouchKit).
  static constexpr float SHORT_SIDE = 1080, LEAST_TEXT = 30, LEAST_TARGET = 110;
  static std::vector<std::string> faults();  // on the stage as it is now; sorted, each once
};

}  // namespace qm
