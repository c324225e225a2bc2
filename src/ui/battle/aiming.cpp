#include "ui/battle/aiming.h"

#include "base/clock.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/board_picture.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/card_view.h"
#include "ui/cards/explain_popup.h"
#include "ui/effects/arrow_layer.h"
#include "ui/hud/lives_modal.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

Aiming::Aiming(Battle& battle) : _battle(battle) {
  BattleHost& host = battle.host;
  host.begin_drag = [this](CardView& card) { begin_drag(card); };
  host.drag_refused = [this](CardView& card) {
    _battle.status().show_toast(_battle.hand().obstacle(card.hand_index), true);
  };
  host.end_drag = [this] { _dropped(); };
  host.snap_back = [this](CardRef card, Vec2 from, const Rect& home) { return snap_back(card, from, home); };
  host.slot_clicked = [this](int slot, bool own) { slot_clicked(slot, own); };
  host.open_card_detail = [this](CardRef card, const ShownStats& stats) {
    _battle.extras().detail->open_card(card, stats);
  };
}

// ----- A drag of a hand card

void Aiming::begin_drag(CardView& card) {
  _battle.ui.hand_box->set_dragging(true);
  if (_battle.busy()) return;
  _battle.extras().essence->cancel_selection();
  _battle.actions().highlight_targets(card.def, card.hand_index);
  _dragged = card.hand_index;
  _taken = card;
  card.set_alpha(TAKEN_ALPHA);
  if (card.def->is_spell() && !Battle::is_global(card.def)) {
    _hand_index = card.hand_index;
    _show_aim_card(card);
    _battle.ui.arrows->set_arrow_to_pointer(ARROW, _aim_card ? *_aim_card : static_cast<Control&>(card), ARROW_CAST,
                                            [this] { return aim_snap_rect(); });
  }
  const int missing = card.def->essence_cost.present
                          ? _battle.session->essence_plan(_battle.local, card.def->essence_cost).total_missing
                          : 0;
  if (missing > 0)
    _battle.status().show_toast(tr("battle.not_enough_essence_n", missing), true);
  else if (const std::string obstacle = _battle.hand().obstacle(card.hand_index); !obstacle.empty())
    _battle.status().show_toast(obstacle, true);
  else
    _battle.status().show_hint(tr("battle.drop_glowing_target"));
}

// The card stays where it was taken from, so that it covers no target.
void Aiming::_show_aim_card(const CardView& card) {
  if (_aim_card) _aim_card->free_later();
  CardView& shown = _battle.screen.adopt(card.ghost_copy());
  shown.name = "AimCard";
  shown.set_layer(AIM_CARD_LAYER);
  const Vec2 screen = _battle.screen.size(), home = _battle.ui.hand_box->slot_target(card.hand_index).centre;
  const float zoom = Screen::portrait_zoom(screen, Screen::DESIGN_WIDTH);
  const Vec2 size = CardView::SIZE * zoom;
  shown.set_pivot({});
  shown.set_scale({zoom, zoom});
  // In a tall window the hand lies above the player's panel.
  const float lowest = screen.y - size.y - AIM_CARD_MARGIN;
  shown.set_position({home.x - size.x / 2, _battle.layout_part().tall ? home.y - size.y / 2 : lowest});
  _aim_card = shown;
}

std::string Aiming::refusal() const {
  const CardRef card = _battle.hand_card(_dragged);
  if (card->empty() || Battle::is_global(card)) return {};
  for (const bool own : {true, false}) {
    const PlayerHud& hud = *_battle.ui.hud(own);
    if (hud.shown() && hud.global_rect().contains(_pointer())) return tr("battle.invalid_target");
    for (const SlotView* view : _battle.views_of(own)) {
      if (!view->shown() || !view->effect_rect().contains(_pointer())) continue;
      if (!own && !card->is_spell()) return tr("battle.units_modules_go_side");
      return _battle.session->validate_order(_battle.local, _dragged, view->slot_index, _battle.seat_of(own));
    }
  }
  return {};
}

// For a card that was played, `end_drag` has run before. When a dialog ends the drag, no target was meant.
void Aiming::_dropped() {
  const std::string why = _battle.busy() || _battle.screen.is_modal_open() ? "" : refusal();
  end_drag();
  if (why.empty())
    _battle.status().end_hint();
  else
    _battle.status().show_toast(why, true);
}

void Aiming::end_drag() {
  _battle.ui.hand_box->set_dragging(false);
  if (_taken) _taken->set_alpha(1);
  _taken = nullptr;
  _dragged = _hand_index = _lane = _touch_card = -1;
  if (_aim_card) _aim_card->free_later();
  _aim_card = nullptr;
  _battle.ui.arrows->clear_arrow(ARROW);
  _battle.ui.arrows->pointer_override.reset();
  for (const bool own : {true, false})
    for (SlotView* view : _battle.views_of(own)) view->set_finger_hover(false);
  _battle.actions().clear_highlights();
}

CardView* Aiming::snap_back(CardRef card, Vec2 from, const Rect& home) {
  if (home.size.x <= 0 || from == InputEvent::NOWHERE) return nullptr;  // the window has lost the pointer
  return _battle.flights().fly_card(card, from, home, TurnPlayback::token("motion.snap.time"), 1);
}

Vec2 Aiming::_pointer() const { return _battle.ui.arrows->pointer_override.value_or(Stage::get().pointer()); }

// Where the arrow's head sticks: a player's panel, a cell, or the whole lane of a spell that is aimed at lanes.
Rect Aiming::aim_snap_rect() const {
  if (_hand_index < 0) return {};
  const DragData drag = HandCardDrag{_hand_index};
  const Vec2 point = _pointer();
  for (const bool own : {true, false}) {
    const PlayerHud& hud = *_battle.ui.hud(own);
    const Rect panel = hud.global_rect();
    if (hud.shown() && panel.grown(BASE_DROP_PAD).contains(point) && _battle.actions().can_drop_on_base(own, drag))
      return panel;
    for (const SlotView* view : _battle.views_of(own)) {
      const Rect cell = view->effect_rect();
      if (!view->shown() || !cell.contains(point) || !_battle.actions().can_drop_on_slot(view->slot_index, drag, own))
        continue;
      return Battle::aims_at_lane(_battle.hand_card(_hand_index))
                 ? _battle.lane_anchor(_battle.seat_of(own), view->lane)->global_rect()
                 : cell;
    }
  }
  return {};
}

void Aiming::keep_up() {
  if (_hand_index >= 0 && Battle::aims_at_lane(_battle.hand_card(_hand_index))) _light_lane();
  // Ends a drag that never reported its end, since the control it began on was made anew
  if (Stage::get().dragging() || !_battle.ui.hand_box->is_dragging())
    _since = steady_ms();
  else if (steady_ms() - _since > AIM_GRACE_MSEC)
    _dropped();
}

void Aiming::_light_lane() {
  const Vec2 point = _pointer();
  int lane = -1;
  for (const SlotView* view : _battle.views_of(false))
    if (lane < 0 && view->effect_rect().contains(point)) lane = view->lane;
  if (std::exchange(_lane, lane) == lane) return;
  for (SlotView* view : _battle.views_of(false)) {
    view->highlight(lane >= 0 && view->lane == lane);
    view->dim(lane >= 0 && view->lane != lane);
  }
}

// ----- Under a finger

void Aiming::touch_drag_started(int hand_index) { _touch_card = hand_index; }

void Aiming::touch_drag_moved(Vec2 finger) {
  if (_touch_card < 0) return;
  _battle.ui.arrows->pointer_override = finger;
  if (_battle.extras().table->touch_drag_over(finger, HandCardDrag{_touch_card})) return;
  bool found = false;
  for (const bool own : {true, false})
    for (SlotView* view : _battle.views_of(own)) {
      const bool under = !found && view->shown() && view->effect_rect().contains(finger);
      view->set_finger_hover(under);
      found = found || under;
    }
}

// ----- Clicks

void Aiming::slot_clicked(int slot, bool own) {
  if (_battle.extras().essence->click(slot, own)) return;
  const SlotView* view = _battle.slot_view(_battle.seat_of(own), slot);
  if (!view) return;
  DetailPart& detail = *_battle.extras().detail;
  if (view->shown_unit()) return detail.open_unit(view->shown_unit(), own);
  if (!view->shown_placed()->empty()) {
    ShownStats stats;
    if (const std::optional<UnitPreview>& placed = view->shown_placed_stats())
      stats.atk = placed->atk, stats.hp = placed->hp, stats.shield = placed->shield;
    return detail.open_card(view->shown_placed(), stats, view->shown_placed_module(), own);
  }
  const Terms terms = ExplainPopup::keys_of(view);
  if (!terms.empty()) ExplainPopup::open(terms.front(), view);
}

void Aiming::lane_clicked(int lane) {
  const std::vector<Panel*>& strips = _battle.ui.board->lane_strips;
  if (lane < 0 || lane >= static_cast<int>(strips.size())) return;
  const Terms terms = ExplainPopup::keys_of(strips[lane]);
  if (!terms.empty()) ExplainPopup::open(terms.front(), strips[lane]);
}

void Aiming::hand_card_pressed(int hand_index) { _battle.screen.open_hand_detail(hand_index); }

void Aiming::inspect_reprisal(CardRef card) { _battle.extras().detail->open_card(card); }

// While a turn plays, a match on this device is ahead of the screen; one on a server is not.
PlayerState Aiming::_seen(bool own) const {
  const Snapshot* held = _battle.online ? nullptr : _battle.picture().held();
  const PlayerState& player = (held ? held->players : _battle.state()->players)[_battle.seat_of(own)];
  return own && _battle.hand_is_open() ? player : StateDrawing::without_secrets(player);
}

void Aiming::open_pile(bool own, std::string_view tab) {
  if (_battle.state()) _battle.ui.pile_modal->open(own, _seen(own), tab);
}

void Aiming::open_lives(bool own) {
  _battle.ui.lives_modal->open(_seen(own), own, _battle.side_name(_battle.seat_of(own)));
}

// ----- Attacks of the alternating mode

AttackDrags::AttackDrags(Battle& battle) : _battle(battle) {
  battle.host.attack_drag = [this](int slot, Vec2 at) { return begin(slot, at); };
  battle.host.attack_drag_ended = [this] { _dropped(); };
}

bool AttackDrags::can_attack_from(int slot) const {
  if (!_battle.turn_mode() || !_battle.may_act()) return false;
  const Unit unit = _battle.state()->living_at(_battle.local, slot);
  return unit && !unit->is_structure() && unit->attacks_left > 0 && unit->stun <= 0 && unit->atk() > 0;
}

bool AttackDrags::can_attack_target(int slot, int target) const {
  return can_attack_from(slot) && !_battle.state()->validate_attack(_battle.local, slot, target);
}

std::string AttackDrags::refusal(int slot, int target) const {
  if (!_battle.turn_mode() || !_battle.may_act() || !_battle.state()->living_at(_battle.local, slot)) return {};
  return _battle.state()->validate_attack(_battle.local, slot, target).text();
}

std::any AttackDrags::begin(int slot, Vec2 at) {
  if (!can_attack_from(slot)) {
    if (const std::string why = refusal(slot, -1); !why.empty()) _battle.status().show_toast(why, true);
    return {};
  }
  SlotView& attacker = *_battle.slot_view(_battle.local, slot);
  auto ghost = CardView::ghost_of(attacker.shown_unit()->def);
  ghost->set_alpha(CardView::DRAG_GHOST_MODULATE.a);
  const Vec2 grab = TouchKit::grab_fraction(at, attacker.size());
  ghost->hold(grab);
  Stage::get().set_drag_preview(TouchKit::preview(std::move(ghost), CardView::SIZE, grab));

  _slot = slot;
  _battle.ui.hand_box->set_dragging(true);  // the hand stays down
  _battle.actions().clear_highlights();
  for (SlotView* view : _battle.views_of(false)) {
    const bool valid = can_attack_target(slot, view->slot_index);
    view->highlight(valid);
    view->dim(!valid);
  }
  for (SlotView* view : _battle.views_of(true)) {
    view->highlight(false);
    view->dim(view != &attacker);
  }
  _battle.ui.rival_hud->set_drop_glow(can_attack_target(slot, -1));
  _battle.ui.arrows->set_arrow_to_pointer(Aiming::ARROW, attacker, Aiming::ARROW_CAST);
  _battle.status().show_hint(tr("battle.drop_glowing_target"));
  return DragData(AttackDrag{slot});
}

void AttackDrags::end() {
  if (std::exchange(_slot, -1) < 0) return;
  _battle.ui.hand_box->set_dragging(false);
  _battle.status().end_hint();
  _battle.ui.arrows->clear_arrow(Aiming::ARROW);
  _battle.actions().clear_highlights();
}

// For an attack that was accepted, `end` has run before.
void AttackDrags::_dropped() {
  const int slot = _slot;
  end();
  if (slot < 0 || _battle.screen.is_modal_open()) return;
  const Vec2 pointer = _battle.ui.arrows->pointer_override.value_or(Stage::get().pointer());
  std::string why;
  if (_battle.ui.rival_hud->global_rect().contains(pointer)) why = refusal(slot, -1);
  for (const SlotView* view : _battle.views_of(false))
    if (view->shown() && view->effect_rect().contains(pointer)) why = refusal(slot, view->slot_index);
  if (!why.empty()) _battle.status().show_toast(why, true);
}

void AttackDrags::keep_up() {
  if (_slot >= 0 && !Stage::get().dragging()) end();
}

void AttackDrags::attack_with(int slot, int target) {
  end();
  if (!can_attack_from(slot)) return;
  const std::string refusal =
      _battle.flow().play_turn_action([&] { return _battle.session->attack(_battle.local, slot, target); });
  if (refusal.empty()) return;
  _battle.status().show_toast(refusal, true);
  _battle.drawing().refresh();
}

void AttackDrags::show_cues() {
  if (!_battle.turn_mode() || _slot >= 0) return;
  for (SlotView* view : _battle.views_of(true)) view->highlight(can_attack_from(view->slot_index));
}

}  // namespace qm
