// Everything before the first turn: which session is played, the decks, the opening hands and who holds the device.
#pragma once

#include "base/task.h"
#include "core/battle/event.h"
#include "ui/battle/battle.h"
#include "ui/toolkit/first_moment.h"

namespace qm {

class MatchSetup {
 public:
  explicit MatchSetup(Battle& battle) : _battle(battle) {}

  std::string mode() const;     // of the match, as reports call it
  Task<> begin();               // until planning starts
  void show_handoff(int seat);  // two on one device: planning starts when the player has taken it
  void show_intro();            // both players meet
  void set_deck_shapes(const Cards& own, const Cards* rival = nullptr);  // without `rival` both sides share a shape
  Task<> warm_art();  // loads art ahead: that of the opening hand, the goals, the rival's hand and the decks

 private:
  Task<> _new_match();
  Task<> _prepared_match();
  Task<Events> _choose_decks();
  Task<> _mulligans();
  Task<> _hand_device_to(int seat);
  void _start_planning();

  Battle& _battle;
  int _device_owner = -1;
  FirstMoment _handed_over;  // quick presses on the lock button must not open the other player's hand
};

}  // namespace qm
