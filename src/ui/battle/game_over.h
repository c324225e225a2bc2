// The end of a match and the ways out of it: the result with its ceremony, the questions before leaving or forfeiting,
// and where each button leads.
#pragma once

#include <memory>
#include <string>

#include "ui/battle/battle.h"

namespace qm {

class GameOver {
 public:
  static constexpr double FADE = 0.35, HOLD = 0.8;

  explicit GameOver(Battle& battle) : _battle(battle) {}

  void show();
  bool was_shown() const { return _shown; }
  void confirm_leave(bool forfeit = false);
  void handle_back();       // escape, the pad's B, the system's back
  void capture_own_deck();  // once, before the first card is played
  const Cards& own_deck() const { return _own_deck; }

  // The parts of every result, of local and online matches
  void ceremony(std::string_view result);  // "win", "loss", "draw"; after the overlay was opened
  void show_summary();
  void lead_to_account(std::unique_ptr<Control> note);  // after a victory: the note says that only members earn rewards
  void leave(const std::string& scene);

 private:
  void _show_local();
  void _show_run();
  void _show_tutorial();
  Task<> _offer_pack();
  void _forfeit();
  Cards _deck_for_summary(int seat) const;

  Battle& _battle;
  bool _shown = false;
  Cards _own_deck;
};

}  // namespace qm
