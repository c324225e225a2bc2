/*
 * A span of Stage::DOUBLE_PRESS from begin(), its end included; once over, keeps_on() doesn't
 * revive it.
 */
#include "ui/toolkit/first_moment.h"

#include "scene/stage.h"

namespace qm {

void FirstMoment::begin() { _since = Stage::get().time(); }
bool FirstMoment::goes_on() const { return Stage::get().time() - _since <= Stage::DOUBLE_PRESS; }
bool FirstMoment::keeps_on() {
  const bool on = goes_on();
  if (on) begin();
  return on;
}

}  // namespace qm
