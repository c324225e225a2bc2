// The notices of the hub look: a mission to go on with, the ranked season, and two things that are still to come.
#pragma once

#include "base/json_fwd.h"
#include "scene/widgets.h"

namespace qm {

class MainMenu;

class HubPromos {
 public:
  static constexpr std::string_view NAME = "HubPromos";
  static void fill(MainMenu& menu, Column& column);  // anew, with what is known now
  static Json preview_mission();                     // the one most worth going on with; empty when there is none left
};

}  // namespace qm
