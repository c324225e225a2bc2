// The window that the benchmarks of this room draw in.
#pragma once

#include "scene/stage.h"

namespace qm {

inline Stage& stage() {
  static Stage one{{.pixels = {1920, 1080}, .hidden = true}};
  return one;
}

}  // namespace qm
