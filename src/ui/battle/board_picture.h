// The moment of the match that the screen shows. While a playback runs the session already holds the resolved turn, but
// board, numbers and hands show a held snapshot that the events move forward, orders lie face down in their slots, and
// slots of the fallen are left alone. Every redraw reads through here.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "net/match_session.h"

namespace qm {

class BoardPicture {
 public:
  // The held moment. Without one the live match shows.
  void hold(SnapshotRef moment) { _held = std::move(moment), _holding = true; }
  void move_on(const SnapshotRef& moment) {  // while one is held
    if (_holding) _held = moment;
  }
  void release() { _held = nullptr, _holding = false; }
  const Snapshot* held() const { return _held.get(); }  // null: show the live match

  // What playback has done to a slot
  struct Pending {  // an order that was placed before the turn and has not arrived yet
    CardRef card = no_card();
    bool revealed = false;
  };
  struct Slot {
    std::optional<Pending> pending;
    bool ghost = false;      // shows a fallen unit: snapshots leave it alone
    bool vanished = false;   // its unit was dissolved by a spell; its death event is passed over
    bool flipped = false;    // its order was turned face up, so its unit does not pop in again
    std::string tick_cause;  // "poison" or "burn", the last one seen: how a death there looks
  };
  Slot& at(int seat, int slot) { return _slots[seat == 1][static_cast<size_t>(slot) % MAX_SLOTS]; }
  const Slot& at(int seat, int slot) const { return const_cast<BoardPicture*>(this)->at(seat, slot); }

  void start_orders(const BattleState& match);  // before a turn resolves: all marks new
  // A snapshot has a living unit in the slot: forgets the one that fell there.
  void forget_fallen(int seat, int slot) { at(seat, slot).ghost = at(seat, slot).vanished = false; }
  void clear_orders_and_ghosts();  // at its end
  void clear_marks();              // flipped, ghosts and vanished

  // The card of the first unit or module order of the seat at the slot; null when there is none
  static CardRef placed_card(const PlayerState& player, int slot);

 private:
  SnapshotRef _held;
  bool _holding = false;
  std::array<std::array<Slot, MAX_SLOTS>, 2> _slots;
};

}  // namespace qm
