// The sounds of a playback. Kinds that share an effect play it higher or lower. The pitch also tells which side acts
// and which is struck: lower for the player, brighter for the rival.
#pragma once

#include "core/battle/event.h"

namespace qm {

class EventSounds {
 public:
  static void play(const Event& event, int local_seat);
  // The blows of one beat land together: base hits, heavy blows and light ones sound only once each.
  static void strikes(const std::vector<const Event*>& beat, int local_seat);
  static void life_lost(bool own);
  static void of_side(EventKind kind, bool own);  // the usual effect of that kind
};

}  // namespace qm
