// Writes what happened in a match as the "events" message of one seat. Snapshots of a board that hardly changes would
// be most of a busy turn's message, so a snapshot holds only the units and seats that differ from the one before.
#pragma once

#include <string>
#include <string_view>

#include "base/json_fwd.h"
#include "core/battle/event.h"

namespace qm {

class TurnMessage {
 public:
  // A turn of -1: nothing to be played back together. `view` is the seat's view of the match after the events.
  static std::string write(const Events& events, int viewer, Json view, int turn, std::string_view phase);
};

}  // namespace qm
