// One seat of a match: its lives, mana, essence, cards in every zone, the units on its field and its orders. The rules
// engine changes it; sessions, opponents and screens only read it.
#pragma once

#include <string>
#include <vector>

#include "core/battle/battle_unit.h"
#include "core/battle/order.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"

namespace qm {

struct Revealed {  // a reprisal that the seat has shown
  int life = 0;    // index of the life that was lost
  CardRef card = nullptr;
  int turn = 0;
};

class PlayerState {
 public:
  PlayerState();
  PlayerState(int index, Cards deck, bool is_ai, LayoutRef layout = BoardLayout::classic());
  void set_loadout(const ResolvedLoadout& loadout);
  Cards reprisal_sources() const;  // its reprisals and the cards they give
  const std::string& label() const { return display_name; }

  // Lives: a seat plays them one after the other; damage beyond the current one is lost.
  enum class Hit { none, life_lost, out };
  Hit damage_base(int amount);
  void heal_base(int amount);
  int base_hp() const { return life_index < static_cast<int>(life_hp.size()) ? life_hp[life_index] : 0; }
  int lives_taken() const { return life_index + lost; }

  // Units
  Units alive_units() const;  // in slot order; a copy, so the field may change during a loop over it
  int alive_count() const;

  // Orders of this planning phase
  bool has_order_at(int slot) const;  // a unit or module order
  int unit_order_at(int slot) const;  // index of the first one, or -1; the same for the next two
  int module_order_at(int slot) const;
  int evolution_order_at(int slot) const;
  int cards_in_orders() const;  // orders that took a card from the hand
  struct Known {
    int mana, hand, deck;
  };
  Known known_to_rival() const;  // what it had before the orders

  // Copies
  PlayerState display_copy() const;              // without units and orders
  void copy_for_sim(const PlayerState& source);  // everything; reuses the storage and the units of this seat
  PlayerState duplicate_for_sim() const;

  int index = 0;
  LayoutRef layout;
  std::string display_name;
  bool is_ai = false;

  // Lives and reprisals
  SmallVec<int, 6> life_hp, life_max;
  int life_index = 0;
  bool lost = false;  // the last life is gone
  std::string character;
  SmallVec<CardRef, 5> reprisals;  // in the order of the lives; the empty card is no reprisal
  SmallVec<Revealed, 2> revealed;

  // Mana
  int mana = 0, max_mana = 0;
  int bonus_mana = 0;  // crystals: added to the maximum of every later turn
  int energy = 0;      // mana to add at the next start of turn
  bool locked = false;

  // Essence
  Essence essence{};                           // held
  ColorSet essence_mask;                       // colors that the deck uses
  SmallVec<EssenceKind, 4> essence_revealed;   // shown to the rival, in that order
  int essence_unassigned = 0;                  // gained without a color yet
  Essence essence_assigned{};                  // given a color in this planning phase, not announced yet
  Essence essence_credit{}, essence_public{};  // on display copies only: promised points, and what the rival may know

  // Cards
  Cards deck;             // the last one is drawn first
  Cards hand, graveyard;  // the latest last
  std::vector<Played> played;
  int fatigue = 0;  // draws from an empty deck

  Field field;
  Orders orders;
  int next_order_id = 0;
};

}  // namespace qm
