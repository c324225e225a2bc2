// A dialog with a seat's lives, each with the reprisal that its loss reveals. A tap on the ring opens it on phones,
// where the ring has no room for reprisals.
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
