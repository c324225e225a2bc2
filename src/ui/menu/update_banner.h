// Tells at the top of the menu that a newer build of the game is out, and leads to it.
#pragma once

#include <string>

#include "base/json_fwd.h"
#include "scene/widgets.h"

namespace qm {

class UpdateBanner : public Panel {
 public:
  UpdateBanner();
  void setup(const Json& version, const std::string& platform);  // the published version's document
  Button* action_button = nullptr;                               // hidden without a link for this platform
  std::string url;                                               // empty in a web page, which loads itself anew
};

}  // namespace qm
