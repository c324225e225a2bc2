// Stands in for the screens of other rooms that the menu leads to.
#pragma once

#include <string_view>

#include "ui/toolkit/screen.h"

namespace qm {

class ComingSoon : public Screen {
 public:
  explicit ComingSoon(std::string_view title);  // a key
  bool cancelled() override;

  // For each screen that nobody has added: to be called after all others.
  static void fill_gaps();
};

}  // namespace qm
