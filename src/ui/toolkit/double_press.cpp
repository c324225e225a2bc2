/*
 * Measures the stage's time since begin() against Stage::DOUBLE_PRESS; keeps_on() restarts only a
 * span that still runs.
 */
#include "ui/toolkit/double_press.h"

#include "scene/stage.h"

namespace qm {

void DoublePress::begin() { _since = Stage::get().time(); }
bool DoublePress::goes_on() const { return Stage::get().time() - _since <= Stage::DOUBLE_PRESS; }
bool DoublePress::keeps_on() {
  const bool on = goes_on();
  if (on) begin();
  return on;
}

}  // namespace qm
