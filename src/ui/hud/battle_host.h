// The operations that the battle screen offers to the widgets on it. Widgets keep a pointer to it and never know the
// screen; elsewhere they get a host that lacks most of them, or none.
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
  std::function<int(int slot)> pending_order_at;  // -1: none that could be moved now; check that the operation is there
  std::function<bool(int order_index)> can_drag_order;
  std::function<void(int order_index)> begin_order_drag;

  // Clicks
  std::function<void(int slot, bool own)> slot_clicked;
  std::function<void(CardRef card, const ShownStats& stats)> open_card_detail;
  std::function<bool()> is_modal_open;

  // In the alternating mode a unit is dragged to attack. Not set, or no value: no such drag.
  std::function<std::any(int slot, Vec2 at)> attack_drag;
  std::function<void()> attack_drag_ended;

  Control* layer = nullptr;  // covers the screen; effects that outlive a widget are added to it
};

}  // namespace qm
