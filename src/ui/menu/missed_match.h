// Tells whoever comes back how the match ended that went on without them, and what a ranked one did to their rank. It
// is made of `Economy::last_match`.
#pragma once

#include "base/json_fwd.h"
#include "ui/toolkit/modal.h"

namespace qm {

class MissedMatch : public Modal {
 public:
  explicit MissedMatch(const Json& match);

 protected:
  Control* first_focus() override { return _go_on; }

 private:
  Button* _go_on;
};

}  // namespace qm
