// Gamepads in a browser, which reports their state only when asked.
#pragma once

#include <map>

#include "scene/input.h"

namespace qm {

class Stage;

class PadsOfPage {
 public:
  void poll(Stage& stage);  // once a frame

 private:
  struct State {
    unsigned buttons = 0;
    float axes[6] = {};
  };
  void _compare(Stage& stage, int pad, State& before, const State& now);
  std::map<int, State> _pads;
};

}  // namespace qm
