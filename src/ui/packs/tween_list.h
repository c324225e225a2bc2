// The animations that something has started, so that it can end all of them at any moment.
#pragma once

#include <vector>

#include "scene/tween.h"

namespace qm {

class TweenList {
 public:
  Tween& on(Node& node) {
    std::erase_if(_running, [](const TweenRef& tween) { return !tween->running(); });
    return *_running.emplace_back(make_tween(node));
  }
  void stop() {
    for (const TweenRef& tween : std::exchange(_running, {})) tween->stop();
  }

 private:
  std::vector<TweenRef> _running;
};

}  // namespace qm
