// The end of a match and the ways out of it: the result with its ceremony, the questions before leaving or forfeiting,
// and where each button leads.
#pragma once

#include <string>

#include "ui/battle/battle.h"

namespace qm {

class GameOver {
 public:
  static constexpr double FADE = 0.35;

  explicit GameOver(Battle& battle) : _battle(battle) {}

  void show();
  bool was_shown() const { return _shown; }
  void confirm_leave(bool forfeit = false);
  void handle_back();       // escape, the pad's B, the system's back
  void capture_own_deck();  // once, before the first card is played

 private:
  void _show_local();
  void _show_run();
  void _show_tutorial();
  void _forfeit();
  void _ceremony(std::string_view result);  // "win", "loss", "draw"
  void _show_summary();
  Cards _deck_for_summary(int seat) const;
  void _leave(const std::string& scene);

  Battle& _battle;
  bool _shown = false;
  Cards _own_deck;
};

}  // namespace qm
