// What a playback sounds like. Kinds without an effect of their own borrow one, higher or lower; who listens with
// closed eyes hears which side is struck: the own one lower, the rival's brighter.
#pragma once

#include "core/battle/event.h"

namespace qm {

class EventSounds {
 public:
  static void play(const Event& event);
  // The blows of one beat land together: each kind is heard once, the heaviest as such.
  static void strikes(const std::vector<const Event*>& beat, int local_seat);
  static void life_lost(bool own);
};

}  // namespace qm
