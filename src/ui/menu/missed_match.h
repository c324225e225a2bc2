// Dialog with the result of a match that ended while the player was away, and the change of rank after a ranked one.
// `match` is `Economy::last_match`.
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
