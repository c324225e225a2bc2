// Starts the matches on this device that the player chooses in the menu.
#pragma once

#include <functional>
#include <string_view>

namespace qm {

class PlayModal;

class MatchStarts {
 public:
  // Connects the chooser's matches against the computer and for two on this device; `go` changes the screen.
  static void answer(PlayModal& chooser, std::function<void(std::string_view scene)> go);
};

}  // namespace qm
