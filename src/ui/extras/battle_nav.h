// The model of the battle screen's cursor for keys and gamepad: its position, what it carries, and what a press means
// there. It knows no widget: its owner sets the callbacks and carries out the returned actions.
#pragma once

#include <functional>
#include <optional>

#include "base/geometry.h"
#include "core/battle/board_layout.h"

namespace qm {

struct NavAction;

class BattleNav {
 public:
  enum class Zone { HAND, OWN_BOARD, RIVAL_BOARD, PILES, HUD };  // in the order in which they are cycled
  enum class Mode { BROWSE, CARRY_CARD, CARRY_ORDER };
  static constexpr int ZONE_COUNT = 5;
  static constexpr int PILE_COUNT = 4;  // own deck, own graveyard, rival's deck, rival's graveyard
  static constexpr int HUD_COUNT = 3;

  // The board and what lies around it
  void configure(LayoutRef board, int cards_in_hand);
  LayoutRef layout = BoardLayout::classic();
  int hand_count = 0, hud_count = HUD_COUNT;
  int hud_default = HUD_COUNT - 1;     // the stop at the first visit
  int own_base = -1, rival_base = -1;  // the stops that stand for the bases; -1: none
  int slot_count() const { return layout->size; }
  int zone_size(Zone zone) const;

  // Callbacks to the owner. An empty one means yes; without `order_at` there are no orders, without `is_global_card` no
  // global spells, and without `can_take_back` no order returns to the hand.
  std::function<bool(int hand)> can_carry_card, is_global_card, can_drop_zone;
  std::function<int(int slot)> order_at;  // the player's order that can be picked up there; -1: none
  std::function<bool(int order)> can_take_back;
  std::function<bool(bool own, int slot, Mode mode, int carried)> can_drop;
  static constexpr int BASE = -1;  // as a slot

  // The position
  Zone zone = Zone::HAND;
  int index = 0;
  bool on_board() const { return zone == Zone::OWN_BOARD || zone == Zone::RIVAL_BOARD; }
  bool move(Vec2 direction);  // one of the four; returns whether the position changed
  bool cycle_zone(int step);

  // What is carried
  Mode mode = Mode::BROWSE;
  int carried = -1;             // a card of the hand, or an order
  bool carried_global = false;  // a spell that needs no slot
  bool is_carrying() const { return mode != Mode::BROWSE; }
  bool at_hand_with_order() const { return mode == Mode::CARRY_ORDER && zone == Zone::HAND; }
  void cancel_carry();                            // back to where it was picked up
  void finish_carry(bool stay_on_target = true);  // it was dropped

  // What a press means
  NavAction confirm();
  NavAction detail() const;
  NavAction cancel();

 private:
  struct Place {
    Zone zone = Zone::HAND;
    int index = 0;
    bool operator==(const Place&) const = default;
  };
  Place _place() const { return {zone, index}; }
  void _go(Place place) { zone = place.zone, index = place.index; }
  void _clamp();
  void _remember() { _memory[static_cast<int>(zone)] = index; }
  int _remembered(Zone zone, int otherwise) const { return _memory[static_cast<int>(zone)].value_or(otherwise); }
  int _first_index(Zone zone) const;
  int _board_anchor() const;

  void _move_up();
  void _move_down();
  void _move_carried(Vec2 direction);
  bool _accepts(Zone side, int slot) const;
  int _nearest(Zone side, int near) const;  // the slot that accepts what is carried; -1: none
  bool _switch_side(Zone side);
  bool _go_to_base(bool own);
  bool _go_to_hand();

  NavAction _pick_up_card();
  NavAction _pick_up_order(int order);
  NavAction _drop() const;

  Place _origin;                                       // where the carry began
  std::array<std::optional<int>, ZONE_COUNT> _memory;  // the last index used in each zone
};

// What a press on the battle screen asks for.
struct NavAction {
  enum class Kind {
    none,
    open_card,     // hand card `index` in detail
    open_slot,     // a click on slot `index`
    open_pile,     // deck or graveyard
    pile_info,     // a pile that can't be opened
    hud,           // stop `index`
    carry,         // a carry has begun
    drop_slot,     // what is carried, on slot `index`, or on the base
    drop_zone,     // casts the global spell `index` of the hand
    take_back,     // returns order `index` to the hand
    carry_cancel,  // it was put back
    no_target,     // refused: no valid target
    no_card,       // refused: the card can't be picked up
    back,          // means nothing here: the screen handles it
  };
  Kind kind = Kind::none;
  int index = -1;
  bool own = true;
  bool graveyard = false;
};

}  // namespace qm
