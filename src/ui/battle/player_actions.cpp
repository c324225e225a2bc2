#include "ui/battle/player_actions.h"

#include "core/i18n.h"
#include "ui/battle/aiming.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/sfx.h"

namespace qm {

PlayerActions::PlayerActions(Battle& battle) : _battle(battle) {
  BattleHost& host = battle.host;
  host.can_drop_on_slot = [this](int slot, const DragData& data, bool own) {
    return can_drop_on_slot(slot, data, own);
  };
  host.drop_on_slot = [this](int slot, const DragData& data, bool own) { drop_on_slot(slot, data, own); };
  host.can_drop_on_base = [this](bool own, const DragData& data) { return can_drop_on_base(own, data); };
  host.drop_on_base = [this](bool own, const DragData& data) { drop_on_base(own, data); };
  host.can_drop_on_hand = [this](const DragData& data) { return can_drop_on_hand(data); };
  host.drop_on_hand = [this](const DragData& data) { drop_on_hand(data); };
  host.can_drop_on_zone = [this](const DragData& data) { return can_drop_on_zone(data); };
  host.drop_on_zone = [this](const DragData& data) { drop_on_zone(data); };
  host.pending_order_at = [this](int slot) { return pending_order_at(slot); };
  host.can_drag_order = [this](int order) { return can_drag_order(order); };
  host.begin_order_drag = [this](int order) {
    _battle.ui.hand_box->set_dragging(true);  // a raised card would cover slots, and catch the drop
    begin_order_drag(order);
  };
}

// ----- Which drops count

bool PlayerActions::_hand_card_may_move(const HandCardDrag& drag) const {
  return _battle.may_act() && !_battle.hand_card(drag.hand_index)->empty();
}

bool PlayerActions::can_drop_on_slot(int slot, const DragData& data, bool own) const {
  const int side = _battle.seat_of(own);
  if (const auto* drag = std::get_if<EssenceDrag>(&data))
    return own && _battle.extras().essence->can_drop(slot, drag->color, own);
  if (const auto* drag = std::get_if<OrderDrag>(&data))
    return can_drag_order(drag->order_index) &&
           _battle.session->validate_retarget(_battle.local, drag->order_index, slot, side).empty();
  if (const auto* drag = std::get_if<AttackDrag>(&data))
    return !own && _battle.attacks().can_attack_target(drag->slot, slot);
  const auto& drag = std::get<HandCardDrag>(data);
  const CardRef card = _battle.hand_card(drag.hand_index);
  return _hand_card_may_move(drag) && !Battle::is_global(card) && (own || card->is_spell()) &&
         _battle.session->validate_order(_battle.local, drag.hand_index, slot, side).empty();
}

void PlayerActions::drop_on_slot(int slot, const DragData& data, bool own) {
  if (const auto* drag = std::get_if<EssenceDrag>(&data)) {
    if (can_drop_on_slot(slot, data, own)) _battle.extras().essence->drop(slot, drag->color);
  } else if (const auto* drag = std::get_if<OrderDrag>(&data)) {
    _answer(_battle.session->retarget_order(_battle.local, drag->order_index, slot, _battle.seat_of(own)));
  } else if (const auto* drag = std::get_if<AttackDrag>(&data)) {
    if (!own) _battle.attacks().attack_with(drag->slot, slot);
  } else {
    try_program(std::get<HandCardDrag>(data).hand_index, slot, own);
  }
}

bool PlayerActions::can_drop_on_base(bool own, const DragData& data) const {
  constexpr int BASE = -1;
  if (const auto* drag = std::get_if<AttackDrag>(&data))
    return !own && _battle.attacks().can_attack_target(drag->slot, BASE);
  const auto* drag = std::get_if<HandCardDrag>(&data);
  return drag && _hand_card_may_move(*drag) && _battle.hand_card(drag->hand_index)->aims_at_base &&
         _battle.session->validate_order(_battle.local, drag->hand_index, BASE, _battle.seat_of(own)).empty();
}

void PlayerActions::drop_on_base(bool own, const DragData& data) {
  constexpr int BASE = -1;
  if (const auto* drag = std::get_if<AttackDrag>(&data)) {
    if (!own) _battle.attacks().attack_with(drag->slot, BASE);
  } else if (const auto* drag = std::get_if<HandCardDrag>(&data)) {
    try_program(drag->hand_index, BASE, own);
  }
}

bool PlayerActions::can_drop_on_hand(const DragData& data) const {
  const auto* drag = std::get_if<OrderDrag>(&data);
  return drag && can_drag_order(drag->order_index);
}

void PlayerActions::drop_on_hand(const DragData& data) {
  if (!can_drop_on_hand(data)) return;
  cancel_order(std::get<OrderDrag>(data).order_index);
  clear_highlights();
}

bool PlayerActions::can_drop_on_zone(const DragData& data) const {
  const auto* drag = std::get_if<HandCardDrag>(&data);
  return drag && _hand_card_may_move(*drag) && Battle::is_global(_battle.hand_card(drag->hand_index)) &&
         _battle.session->validate_order(_battle.local, drag->hand_index, 0, _battle.local).empty();
}

void PlayerActions::drop_on_zone(const DragData& data) {
  if (const auto* drag = std::get_if<HandCardDrag>(&data)) try_program(drag->hand_index, 0);
}

// ----- Playing a card

void PlayerActions::_answer(const std::string& refusal) {
  Sfx::play(refusal.empty() ? "draw" : "error");
  if (refusal.empty()) clear_highlights();
  _battle.status().show_toast(refusal, true);
  _battle.drawing().refresh();
}

Rect PlayerActions::_target_rect(int slot, bool own) const {
  const Control* node = _battle.node_for(_battle.seat_of(own), slot);
  return node ? Fx::rect_of(*node) : Rect();
}

void PlayerActions::try_program(int hand_index, int slot, bool own, const Payment& payment, const GainColors& colors) {
  const CardRef card = _battle.hand_card(hand_index);
  if (card->empty()) return;
  const Rect from = _battle.extras().table->is_attached() ? Rect() : _battle.ui.hand_box->drawn_rect(hand_index);
  const int side = _battle.seat_of(own);
  if (!own && !card->is_spell()) return _battle.status().show_toast(tr("battle.units_modules_go_side"), true);

  EssencePart& essence = *_battle.extras().essence;
  if (!payment.given && colors.empty() && essence.wants_choice(hand_index, slot) &&
      _battle.session->validate_order(_battle.local, hand_index, slot, side).empty()) {
    _battle.aiming().end_drag();
    return essence.open_play(hand_index, slot, own);
  }

  const auto accepted = [this, card, from, slot, own] {
    _battle.screen.order_programmed.emit();
    _battle.ui.hand_box->unfocus();
    const Rect target = _target_rect(slot, own);
    if (from.size.x > 0 && target.size.x > 0)
      _battle.flights().fly_card(card, from.center(), target, TurnPlayback::token("motion.fly.time"));
  };
  if (_battle.turn_mode()) {
    _battle.aiming().end_drag();
    const std::string refusal = _battle.flow().play_turn_action(
        [&] { return _battle.session->play_now(_battle.local, hand_index, slot, side, payment, colors); }, accepted);
    if (!refusal.empty()) _answer(refusal);
    return;
  }
  const std::string refusal = _battle.session->program_order(_battle.local, hand_index, slot, side, payment, colors);
  if (refusal.empty()) {
    _battle.aiming().end_drag();
    accepted();
  }
  _answer(refusal);
}

// ----- Pending orders

bool PlayerActions::can_drag_order(int order_index) const {
  return _battle.may_act() && order_index >= 0 && order_index < static_cast<int>(_battle.me().orders.size()) &&
         !_battle.state()->order_is_final(_battle.local, order_index);
}

int PlayerActions::pending_order_at(int slot) const {
  return _battle.may_act() ? _battle.session->order_index_at(_battle.local, slot) : -1;
}

void PlayerActions::begin_order_drag(int order_index) {
  if (!can_drag_order(order_index)) return;
  clear_highlights();
  light([&](int slot, bool own) {
    return _battle.session->validate_retarget(_battle.local, order_index, slot, _battle.seat_of(own)).empty();
  });
  _battle.ui.hand_zone->show_for_drag();
  std::vector<int> falling = _battle.state()->cancel_indices(_battle.local, order_index);
  std::erase(falling, order_index);
  _battle.ui.pending->mark(falling);
  std::string hint = tr("battle.drag_order_hint");
  if (!falling.empty()) hint += " " + tr("battle.drag_order_cascade", static_cast<int>(falling.size()));
  _battle.status().show_hint(hint);
}

void PlayerActions::cancel_order(int order_index) {
  if (!_battle.may_act()) return;
  if (_battle.state()->order_is_final(_battle.local, order_index))
    return _battle.status().show_toast(tr("battle.order_final"), true);
  _battle.session->cancel_order(_battle.local, order_index);
  _battle.status().show_toast("");  // an old message may be about mana that is now refunded
  _battle.drawing().refresh();
}

void PlayerActions::program_evolution(int slot, const std::string& route, const Payment& payment) {
  const auto program = [&] { return _battle.session->program_evolution(_battle.local, slot, route, payment); };
  // In the alternating mode the unit evolves at once.
  const std::string refusal = _battle.turn_mode() ? _battle.flow().play_turn_action(program) : program();
  if (!_battle.busy()) _answer(refusal);
}

void PlayerActions::assign_essence(const GainColors& colors) {
  _answer(_battle.session->assign_essence(_battle.local, colors));
}

// ----- Highlights

void PlayerActions::light(const std::function<bool(int slot, bool own)>& accepted) {
  for (const bool own : {true, false})
    for (SlotView* view : _battle.views_of(own)) {
      const bool lit = accepted(view->slot_index, own);
      view->highlight(lit);
      view->dim(!lit);
    }
}

void PlayerActions::highlight_targets(CardRef card, int hand_index) {
  clear_highlights();
  if (card->empty()) return;
  if (Battle::is_global(card)) {
    _battle.ui.global_zone->show_for_drag(can_drop_on_zone(HandCardDrag{hand_index}), _battle.ui.board->global_rect());
    return light([](int, bool) { return false; });
  }
  const HandDrawing& hand = _battle.hand();
  light([&](int slot, bool own) { return (own || card->is_spell()) && hand.valid_at(hand_index, slot, own); });
  if (card->aims_at_base)
    for (const bool own : {true, false}) _battle.ui.hud(own)->set_drop_glow(hand.valid_at(hand_index, -1, own));
}

void PlayerActions::clear_highlights() {
  _battle.ui.pending->clear_marks();
  _battle.ui.hand_zone->hide_after_drag();
  _battle.ui.global_zone->hide_after_drag();
  for (const bool own : {true, false}) {
    for (SlotView* view : _battle.views_of(own)) view->highlight(false), view->dim(false);
    _battle.ui.hud(own)->set_drop_glow(false);
  }
  if (_battle.state() && !_battle.busy()) _battle.attacks().show_cues();
}

}  // namespace qm
