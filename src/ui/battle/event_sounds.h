// What a playback sounds like. Kinds that share an effect play it higher or lower; even with closed eyes one hears
// which side acts and which is struck: the player's sounds lower, the rival's brighter.
#pragma once

#include "core/battle/event.h"

namespace qm {

class EventSounds {
 public:
  static void play(const Event& event, int local_seat);
  // The blows of one beat land together: each kind is heard once, the heaviest as such.
  static void strikes(const std::vector<const Event*>& beat, int local_seat);
  static void life_lost(bool own);
  static void of_side(EventKind kind, bool own);  // the usual effect of that kind
};

}  // namespace qm
