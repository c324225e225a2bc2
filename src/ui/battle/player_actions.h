// What the player does to the match in planning: programs cards, moves and takes back orders, spends essence. Mouse,
// touch, keys and the 3D table all come through here; the session judges, refusals go to the message line.
#pragma once

#include "ui/battle/battle.h"

namespace qm {

class PlayerActions {
 public:
  explicit PlayerActions(Battle& battle);  // fills in its operations of the host

  // Drops
  bool can_drop_on_slot(int slot, const DragData& data, bool own = true) const;
  void drop_on_slot(int slot, const DragData& data, bool own = true);
  bool can_drop_on_base(bool own, const DragData& data) const;
  void drop_on_base(bool own, const DragData& data);
  bool can_drop_on_hand(const DragData& data) const;
  void drop_on_hand(const DragData& data);
  bool can_drop_on_zone(const DragData& data) const;
  void drop_on_zone(const DragData& data);

  // Orders
  void try_program(int hand_index, int slot, bool own = true, const Payment& payment = {},
                   const GainColors& colors = {});
  void cancel_order(int order_index);
  bool can_drag_order(int order_index) const;
  int pending_order_at(int slot) const;
  void begin_order_drag(int order_index);
  void program_evolution(int slot, const std::string& route, const Payment& payment = {});
  void assign_essence(const GainColors& colors);

  // Lights on the places that accept what is dragged
  void highlight_targets(CardRef card, int hand_index);
  void light(const std::function<bool(int slot, bool own)>& accepted);
  void clear_highlights();

 private:
  bool _hand_card_may_move(const HandCardDrag& drag) const;
  Rect _target_rect(int slot, bool own) const;
  void _answer(const std::string& refusal);

  Battle& _battle;
};

}  // namespace qm
