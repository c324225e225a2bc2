// Draws the match. One operation, `refresh`, brings everything that depends on the match up to date after any change;
// the others show single moments of it during a playback.
#pragma once

#include <vector>

#include "core/battle/event.h"
#include "ui/battle/battle.h"
#include "ui/board/slot_view.h"

namespace qm {

class StateDrawing {
 public:
  explicit StateDrawing(Battle& battle) : _battle(battle) {}

  void refresh();
  static PlayerState without_secrets(PlayerState player);  // as the rival on the same device may see it

  // A later moment of the playback. `pop`: gains float over the slots.
  void apply_snap(const SnapshotRef& snapshot, bool pop = true);
  void show_numbers(const SnapshotRef& snapshot);  // without the board
  void hide_unseen_orders(const Events& events);   // those that the alternating mode has played already

 private:
  void _render_numbers(const PlayerState& me, const PlayerState& foe);
  void _render_board();
  void _render_moment(const Snapshot& snapshot, bool pop);
  void _render_own(int slot);
  void _render_rival(int slot);
  std::vector<IncomingOrder> _incoming(int slot, bool own) const;
  void _render_pending();
  void _render_essence(const PlayerState& me, const PlayerState& foe);
  void _pop_gains(SlotView& view, const SlotView::Numbers& before);

  Battle& _battle;
  std::vector<std::string> _pending_keys;  // of the ribbons of pending orders
};

}  // namespace qm
