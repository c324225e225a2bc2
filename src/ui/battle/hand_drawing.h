// The own hand: makes its card widgets, keeps those whose look has not changed, and marks what can be paid and played.
// What can be played is worked out once a redraw and shared by halos, the lock button and highlights.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "ui/battle/battle.h"
#include "ui/cards/card_view.h"

namespace qm {

class HandDrawing {
 public:
  explicit HandDrawing(Battle& battle) : _battle(battle) {}

  void render();                              // the whole hand; part of every refresh
  ShownStats hand_stats(CardRef card) const;  // with the module that a unit wears; empty when it wears none
  int missing_essence(CardRef card) const;
  // A notice on the card that says how much essence is missing; small: a sign and the number, for phones
  static std::unique_ptr<Control> essence_notice(int missing, bool small = false);
  // Marks on hand cards: the missing essence; the card back of a face-down card
  static constexpr std::string_view ESSENCE_SHORT = "essence_short", FACE_DOWN = "face_down";

  // Answers of the last redraw, by hand index
  bool can_afford(int index) const { return _has(index) && _cards[index].affordable; }
  bool has_target(int index) const { return _has(index) && _cards[index].has_target; }
  bool can_play(int index) const { return can_afford(index) && has_target(index); }
  std::string obstacle(int index) const;  // why a card can't be played, or nothing
  bool nothing_left_to_play() const;

  bool valid_at(int index, int slot, bool own) const;  // the session accepts it there; -1: on the base

 private:
  struct Answers {
    bool affordable = false, has_target = false;             // has_target: even if the mana is missing
    std::array<std::array<bool, MAX_SLOTS + 1>, 2> valid{};  // own and rival side; the base comes first
  };
  struct Built {  // a widget of the hand and what it was made to show
    Ref<CardView> view;
    std::string look;
  };
  bool _has(int index) const { return index >= 0 && index < static_cast<int>(_cards.size()); }
  void _ask_rules();
  Answers _ask_about(int index) const;
  std::unique_ptr<CardView> _make_view(int index, int missing) const;
  std::string _look(CardRef card, int missing) const;

  Battle& _battle;
  std::vector<Answers> _cards;
  bool _can_evolve = false;
  std::vector<Built> _built;
};

}  // namespace qm
