// For benchmarks of whole screens: a window, how long one frame takes in it, and what the program holds.
#pragma once

#include <GLES3/gl3.h>
#include <unistd.h>

#include <fstream>

#include "base/clock.h"
#include "base/files.h"
#include "base/platform.h"
#include "scene/stage.h"

namespace qm {

inline Stage& stage() {
  static Stage one{{.pixels = {1920, 1080}, .hidden = true}};
  set_user_folder(user_path("bench"));
  return one;
}

inline double draw_ms() {
  const double begun = steady_seconds();
  stage().frame();
  glFinish();
  return (steady_seconds() - begun) * 1000;
}

inline double memory_mb() {
  std::ifstream file("/proc/self/statm");
  double all = 0, resident = 0;
  file >> all >> resident;
  return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

}  // namespace qm
