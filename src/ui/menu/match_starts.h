// From a choice in the menu to a match on this device.
#pragma once

#include <functional>
#include <string_view>

namespace qm {

class PlayModal;

class MatchStarts {
 public:
  // The chooser's matches against the computer and for two on this device begin; `go` changes the screen.
  static void answer(PlayModal& chooser, std::function<void(std::string_view scene)> go);
};

}  // namespace qm
