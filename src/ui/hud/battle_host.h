// The operations that the battle screen offers to its widgets. Widgets keep a pointer to this host and don't know the
// screen; outside a match they get a host without most operations, or none.
#pragma once

#include "scene/control.h"
#include "ui/cards/card_host.h"
#include "ui/cards/shown_stats.h"

namespace qm {

struct BattleHost : CardHost {
  // Drops. `own`: on the local player's side.
  std::function<bool(int slot, const DragData& data, bool own)> can_drop_on_slot;
  std::function<void(int slot, const DragData& data, bool own)> drop_on_slot;
  std::function<bool(bool own, const DragData& data)> can_drop_on_base;
  std::function<void(bool own, const DragData& data)> drop_on_base;
  std::function<bool(const DragData& data)> can_drop_on_zone;
  std::function<void(const DragData& data)> drop_on_zone;

  // Pending orders, by their index in the seat's list
  std::function<int(int slot)> pending_order_at;  // -1: none that can be moved now. May be unset.
  std::function<bool(int order_index)> can_drag_order;
  std::function<void(int order_index)> begin_order_drag;

  // Clicks
  std::function<void(int slot, bool own)> slot_clicked;
  std::function<void(CardRef card, const ShownStats& stats)> open_card_detail;
  std::function<bool()> is_modal_open;

  // In the alternating mode a unit is dragged to attack. Unset, or an empty result: no such drag.
  std::function<std::any(int slot, Vec2 at)> attack_drag;
  std::function<void()> attack_drag_ended;

  Control* layer = nullptr;  // covers the screen; effects that outlive a widget are added to it
};

}  // namespace qm
