// Stands in for screens that the game does not have yet: their title, and that they are on their way.
#pragma once

#include <string_view>

#include "ui/toolkit/screen.h"

namespace qm {

class ComingSoon : public Screen {
 public:
  explicit ComingSoon(std::string_view title);  // a key
  bool cancelled() override;

  // For each screen that the menu leads to and nobody has added: to be called after all others.
  static void fill_gaps();
};

}  // namespace qm
