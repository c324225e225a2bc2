// The notices of the hub look: a mission to go on with, the ranked season, and two things that are still to come.
#pragma once

#include "base/json_fwd.h"
#include "scene/widgets.h"

namespace qm {

class MainMenu;

class HubPromos {
 public:
  static constexpr std::string_view NAME = "HubPromos";
  static void fill(MainMenu& menu, Column& column);  // rebuilds the notices from the current data
  static Json preview_mission();                     // the mission most worth going on with; empty when none is left
};

}  // namespace qm
