// A seat's lives one by one, each with the reprisal that answers its fall. On a phone the ring in the panel has no room
// for them: a touch on it opens this.
#pragma once

#include <string>

#include "core/battle/player_state.h"
#include "ui/toolkit/modal.h"

namespace qm {

class LivesModal : public Modal {
 public:
  LivesModal();
  void open(const PlayerState& player, bool own, const std::string& name);  // own: its reprisals are known
  Signal<CardRef> card_pressed;                                             // a known reprisal

 private:
  void _add_life(const PlayerState& player, int life, CardRef reprisal, bool used);
  Label* _about;
  Flow* _lives;
};

}  // namespace qm
