#include "ui/battle/board_picture.h"

namespace qm {

CardRef BoardPicture::placed_card(const PlayerState& player, int slot) {
  for (const Order& order : player.orders)
    if (order.slot == slot && (order.kind == OrderKind::unit || order.kind == OrderKind::module)) return order.card;
  return nullptr;
}

void BoardPicture::start_orders(const BattleState& match) {
  _slots = {};
  for (int seat = 0; seat < 2; ++seat)
    for (int slot = 0; slot < match.field_size(); ++slot)
      if (const CardRef placed = placed_card(match.players[seat], slot); placed && !match.players[seat].field[slot])
        at(seat, slot).pending = Pending{placed, false};
}

void BoardPicture::clear_orders_and_ghosts() {
  for (auto& side : _slots)
    for (Slot& slot : side) slot.pending.reset(), slot.ghost = false;
}

void BoardPicture::clear_marks() {
  for (auto& side : _slots)
    for (Slot& slot : side) slot.ghost = slot.vanished = slot.flipped = false;
}

}  // namespace qm
