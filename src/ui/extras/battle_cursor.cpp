/*
 * Lets the keyboard or a pad play the battle through a cursor. `nav` is the model: it knows the
 * zone, the index and what is carried, and asks the battle through the callbacks set here. A press
 * goes from late_input() through _hear() to `nav`, whose answer _do() carries out. Held directions
 * are read in update(), which also ends a carry that the battle has overtaken. _sync() has to run
 * before `nav` is used for a press or a step, because the hand and the row of stops can change in
 * between.
 */
#include "ui/extras/battle_cursor.h"

#include <cmath>

#include "base/clock.h"
#include "base/text.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "ui/battle/aiming.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/board/slot_view.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/explain_popup.h"
#include "ui/extras/extras.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

using Zone = BattleNav::Zone;
using Mode = BattleNav::Mode;

BattleCursor::BattleCursor(Battle& battle) : _battle(battle) {
  name = "BattleCursor";
  pointer = Pointer::ignore;
  cover();
  set_layer(LAYER);
  join_group(GROUP);
  listen(late);
  updates(true);
  const BattleWidgets& ui = battle.ui;
  // The order counts: LOCK_STOP is the index of the lock button, and the two player panels stay
  // last because _count_stops() finds them from the end.
  _stops = {ui.history_button, ui.settings_button, ui.lock_button, ui.turn_label,
            ui.phase_label,    ui.timer_label,     ui.you_hud,     ui.rival_hud};
  nav.hud_default = LOCK_STOP;
  _count_stops();
  _answer_nav();
}

void BattleCursor::entered() {
  // The hints are worked out when asked for, so they follow the state of the battle. left() has to
  // withdraw them, as the function holds `this`.
  InputHub::ask_hints(*this, [this] { return _hints(); });
}

void BattleCursor::left() { InputHub::clear_hints(*this); }

bool BattleCursor::is_shown() const {
  return InputHub::keys_active() && _battle.state() && !_battle.screen.is_modal_open();
}

// ----- Answers for the model

void BattleCursor::_answer_nav() {
  nav.can_carry_card = [this](int hand) { return _battle.may_act() && !_battle.hand_card(hand)->empty(); };
  nav.is_global_card = [this](int hand) { return Battle::is_global(_battle.hand_card(hand)); };
  nav.can_drop_zone = [this](int hand) { return _battle.actions().can_drop_on_zone(HandCardDrag{hand}); };
  // In the alternating mode nothing is ever pending: there it is the unit itself that is picked up, to attack.
  nav.order_at = [this](int slot) {
    // Gives what _carried() later expects as its index: the number of a pending order, or in the
    // alternating mode the attacker's slot. -1 means there is nothing to pick up.
    if (!_battle.turn_mode()) return _battle.actions().pending_order_at(slot);
    return _battle.attacks().can_attack_from(slot) ? slot : -1;
  };
  nav.can_take_back = [this](int order) {
    return _battle.actions().can_drop_on_hand(_carried(Mode::CARRY_ORDER, order));
  };
  nav.can_drop = [this](bool own, int slot, Mode mode, int carried) {
    const DragData what = _carried(mode, carried);
    // On the player's own side an attacker can only be put back on its own slot, and only if it
    // can evolve. _drop() turns that into an evolution.
    const auto* attack = std::get_if<AttackDrag>(&what);
    if (attack && own) return slot == attack->slot && _can_evolve(slot);
    return _target(own, slot, what) != Target::none;
  };
}

// The meaning of `carried` depends on the mode: an index in the hand, the slot of an attacker, or
// the number of an order.
DragData BattleCursor::_carried(Mode mode, int carried) const {
  if (mode == Mode::CARRY_CARD) return HandCardDrag{carried};
  return _battle.turn_mode() ? DragData(AttackDrag{carried}) : DragData(OrderDrag{carried});
}

// An empty slot stands for the base behind it; when there is none, the player's panel does.
BattleCursor::Target BattleCursor::_target(bool own, int slot, const DragData& what) const {
  if (slot == BattleNav::BASE) return _battle.actions().can_drop_on_base(own, what) ? Target::base : Target::none;
  // The slot is asked before the base, so a slot that takes the drop itself is never passed over
  // for the base behind it.
  if (_battle.actions().can_drop_on_slot(slot, what, own)) return Target::slot;
  const bool empty = !_battle.state()->living_at(_battle.seat_of(own), slot);
  return empty && _battle.actions().can_drop_on_base(own, what) ? Target::base : Target::none;
}

// Asks with an essence of any kind, the same drag that _open_slot() and _drop() then use to start
// the evolution.
bool BattleCursor::_can_evolve(int slot) const {
  return _battle.actions().can_drop_on_slot(slot, EssenceDrag{EssenceKind::any});
}

void BattleCursor::_count_stops() {
  nav.hud_count = static_cast<int>(_stops.size());
  // With the eight stops of the constructor these are 6 and 7, and with the tutorial's extra stop
  // 7 and 8.
  nav.own_base = nav.hud_count - 2, nav.rival_base = nav.hud_count - 1;
}

void BattleCursor::_sync() {
  // The tutorial's stop comes and goes right behind the lock button. Stops after it shift by one,
  // and the index shifts with them so that the cursor stays on the same control. If the cursor was
  // on the stop that vanishes, it lands on the lock button.
  if (Control* skip = _battle.extras().tutorial->skip_stop(); skip != _skip) {
    const auto place = _stops.begin() + LOCK_STOP + 1;
    if (_skip) _stops.erase(place);
    if (skip) _stops.insert(place, skip);
    if (nav.zone == Zone::HUD && nav.index > LOCK_STOP) nav.index += skip ? 1 : -1;
    _skip = skip;
    _count_stops();
  }
  // Gives `nav` the present number of cards, which changes with each card drawn or played.
  nav.configure(_battle.layout, _battle.ui.hand_box->card_count());
}

// The coach's button lies above all that the cursor draws: it gets the focus, with its ring, and takes Enter itself.
void BattleCursor::_share_focus() {
  Control* focused = Stage::get().focused();
  const bool at_skip = _skip && nav.zone == Zone::HUD && _stops[nav.index] == _skip;
  if (at_skip && focused != _skip) return _skip->grab_focus();
  // A focus left on an ordinary control would take Enter away from the cursor. Controls at modal
  // depth keep theirs.
  if (!at_skip && focused && FocusKit::effective_z(*focused) < InputHub::MODAL_DEPTH) focused->release_focus();
}

// While the coach waits for Next, his buttons have the focus: directions and Enter are theirs.
const Button* BattleCursor::_coach_button() const {
  const auto* button = dynamic_cast<const Button*>(Stage::get().focused());
  return button && FocusKit::effective_z(*button) >= InputHub::MODAL_DEPTH ? button : nullptr;
}

// ----- Keys and buttons

void BattleCursor::late_input(InputEvent& event) {
  // Mouse and other input is left alone, and so are the system's key repeats below: _repeat makes
  // the steps of a held direction itself.
  const auto source = GameInput::source_of(event);
  if (source != InputHub::Source::keyboard && source != InputHub::Source::pad) return;
  if (event.repeat || !is_shown()) return;
  // A playback is skipped by the screen.
  if (event.type == InputEvent::Type::key && event.key == Key::space && _battle.playback().can_skip()) return;
  _sync();
  _tap(event);
  if (!_hear(event)) return;
  // Only a press that _hear() has used is taken. Others, directions included, go on to whoever
  // listens next.
  event.take();
  _refresh();
}

// A short tap is over before a slow frame asks what is held. If the key stays down, its steps go on from here.
void BattleCursor::_tap(const InputEvent& event) {
  const auto is = [&event](std::string_view action) { return Actions::pressed(event, action) ? 1.0f : 0.0f; };
  const Vec2 way =
      GameInput::direction(is(GameInput::LEFT), is(GameInput::RIGHT), is(GameInput::UP), is(GameInput::DOWN));
  // Leaves the step to update() if the press isn't exactly the direction now held, or if the
  // cursor is not yet free to move.
  if (way == Vec2() || way != GameInput::held_direction() || !_was_shown || _wait_for_release || _coach_button())
    return;
  // Starts the repeat afresh and takes the first step now. `_tapped` then makes the next update()
  // count no time, as that frame's time lies before the press.
  _repeat.reset();
  _move(0);
  _tapped = true;
}

void BattleCursor::_move(double dt) {
  // There can be several steps or none in one call. Any step lifts the card under the cursor
  // again, even during a playback.
  for (const Vec2 step : _repeat.update(GameInput::held_direction(), dt)) {
    nav.move(step);
    _hand_rests = false;
  }
}

// Tells whether the press was meant for the cursor. Cancel counts only while something is carried;
// otherwise it returns false and the press stays free for others. `_was_shown` is still that of
// the last frame, which is how the first confirm after the mouse is recognized.
bool BattleCursor::_hear(const InputEvent& event) {
  const auto is = [&event](std::string_view action, bool exact = false) {
    return Actions::pressed(event, action, false, exact);
  };
  if (is(GameInput::PREV_ZONE, true))  // first: its key is that of NEXT_ZONE with shift
    nav.cycle_zone(-1);
  else if (is(GameInput::NEXT_ZONE, true))
    nav.cycle_zone(1);
  else if (is(GameInput::CONFIRM) && !_was_shown)
    return true;  // after the mouse, the first press only shows where the cursor is
  else if (is(GameInput::CONFIRM))
    _do(nav.confirm(), true);
  else if (is(GameInput::CANCEL) && nav.is_carrying())
    _do(nav.cancel(), false);
  else if (is(GameInput::DETAIL))
    _do(nav.detail(), false);
  else if (is(GameInput::UNDO))
    _undo();
  else if (is(GameInput::LOCK))
    _lock();
  else if (is(GameInput::HISTORY))
    _battle.log().open_history();
  else if (is(GameInput::MENU))
    _battle.extras().settings->open();
  else
    return false;
  return true;
}

std::string BattleCursor::_why_nowhere() const {
  if (nav.mode == Mode::CARRY_ORDER && _battle.turn_mode() && nav.zone == Zone::RIVAL_BOARD) {
    // An attack on an empty slot is meant for the base behind it, so the reason is asked for the
    // base.
    const bool empty = !_battle.state()->living_at(_battle.seat_of(false), nav.index);
    return _battle.attacks().refusal(nav.carried, empty ? BattleNav::BASE : nav.index);
  }
  // In the hand the card may have its own reason why it can't be played. Elsewhere, or without
  // one, the general text is shown.
  const std::string obstacle = nav.zone == Zone::HAND ? _battle.hand().obstacle(nav.index) : "";
  return obstacle.empty() ? tr("hints.no_target") : obstacle;
}

// By the time this runs `nav` has already changed its mode: _begin_carry() reads from it what was
// picked up. `confirmed` tells a confirm from a request for details, which matters only for a
// slot.
void BattleCursor::_do(const NavAction& action, bool confirmed) {
  using Kind = NavAction::Kind;
  switch (action.kind) {
    case Kind::open_card: return _battle.aiming().hand_card_pressed(action.index);
    case Kind::open_slot: return _open_slot(action.index, action.own, confirmed);
    case Kind::open_pile:
      return _battle.aiming().open_pile(action.own, action.graveyard ? PileModal::TAB_GRAVEYARD : PileModal::TAB_DECK);
    case Kind::pile_info: return _battle.status().show_toast(caption());
    case Kind::hud: return _press_stop(action.index);
    case Kind::carry: return _begin_carry();
    case Kind::drop_slot: return _drop(action.index, action.own);
    case Kind::drop_zone: _battle.actions().drop_on_zone(HandCardDrag{action.index}); return _end_carry(true);
    case Kind::take_back: return _take_back(action.index);
    case Kind::carry_cancel: return _end_carry(false);
    case Kind::no_target: return _battle.status().show_toast(_why_nowhere(), true);
    case Kind::no_card: return _battle.status().show_toast(tr("hints.cannot_play"), true);
    case Kind::back:
    case Kind::none: return;
  }
}

// Confirming a unit of the player leads to its evolutions, if it has any; asking for details always shows it.
void BattleCursor::_open_slot(int slot, bool own, bool confirmed) {
  if (confirmed && own && _can_evolve(slot))
    _battle.actions().drop_on_slot(slot, EssenceDrag{EssenceKind::any});
  else
    _battle.aiming().slot_clicked(slot, own);
}

// The first match wins: the lock, a button, the own panel while its essence button is shown, a
// panel whose life ring has a card to inspect, and last an explanation.
void BattleCursor::_press_stop(int stop) {
  if (stop == LOCK_STOP) return _lock();
  Control& control = *_stops[stop];
  if (auto* button = dynamic_cast<Button*>(&control)) return button->press();
  Button& colorless = *_battle.ui.you_hud->essence_row->unassigned_button;
  if (&control == _battle.ui.you_hud && colorless.shown()) return colorless.press();
  if (const auto* hud = dynamic_cast<PlayerHud*>(&control); hud && !hud->life_ring->inspectable()->empty())
    return _battle.aiming().inspect_reprisal(hud->life_ring->inspectable());
  // The stop itself is asked first, then the controls inside it. The first with terms opens the
  // popup; if none has any, nothing happens.
  std::vector<Control*> explained = control.all<Control>();
  explained.insert(explained.begin(), &control);
  for (const Control* part : explained)
    if (const Terms terms = ExplainPopup::keys_of(part); !terms.empty()) return ExplainPopup::open(terms.front(), part);
}

// During a playback the lock key skips it, but not with the second half of the double press that locked in. Presses
// that follow a skip at once, or while the next turn is announced, still mean the playback: they lock no empty turn.
// But they count when the player has given orders already or, in the alternating mode, has nothing left to do.
BattleCursor::LockKey BattleCursor::_lock_key() const {
  // True when locking is plainly meant: orders have been given or, in the alternating mode, the
  // status says that the turn is ready to end.
  const bool done =
      _battle.may_act() && (_battle.turn_mode() ? _battle.status().lock_ready : !_battle.me().orders.empty());
  // A playback comes before all else. While `_locked` still runs, the key does nothing, so a
  // double press can't lock and skip at once.
  if (_battle.playback().can_skip()) return _locked.goes_on() ? LockKey::none : LockKey::skips_turn;
  // The press is spent on the banner, not on the turn, for as long as the last skip is recent or
  // the turn is being announced.
  if (!done && (_skipped.goes_on() || _battle.ui.banner->remaining("turn") > 0)) return LockKey::skips_news;
  return _battle.may_act() && !nav.is_carrying() ? LockKey::locks : LockKey::none;
}

void BattleCursor::_lock() {
  // Asked once and kept, because each of the actions below can change the answer.
  const LockKey means = _lock_key();
  if (means == LockKey::locks) _locked.begin(), _battle.flow().lock_pressed();
  if (means == LockKey::skips_turn) _battle.playback().skip();
  if (means == LockKey::skips_news) _battle.ui.banner->skip();
  // Each skip restarts the time, so a row of quick presses goes on meaning the playback.
  if (means == LockKey::skips_turn || means == LockKey::skips_news) _skipped.begin();
}

void BattleCursor::_undo() {
  if (nav.is_carrying() || !_battle.may_act()) return;
  // Starts at the newest order and goes back past those that are final: with three orders of which
  // the last is final, order 1 is cancelled.
  int order = static_cast<int>(_battle.me().orders.size()) - 1;
  if (order < 0) return _battle.status().show_toast(tr("hints.nothing_to_undo"), true);
  while (order > 0 && _battle.state()->order_is_final(_battle.local, order)) --order;  // what was drawn stays drawn
  _battle.actions().cancel_order(order);
  _battle.actions().clear_highlights();
}

// ----- Carrying

BattleCursor::Table BattleCursor::_table() const {
  // A snapshot to compare: whose seat it is, how many orders and plays there are, and the carried
  // card. If one of them differs, the table has moved on.
  const PlayerState& me = _battle.me();
  return {_battle.local, me.orders.size() + me.played.size(),
          nav.mode == Mode::CARRY_CARD ? _battle.hand_card(nav.carried) : nullptr};
}

// A changed table means a played card only while the seat is the same. After a change of seat the
// difference says nothing about the card.
bool BattleCursor::_carried_card_was_played() const {
  return nav.mode == Mode::CARRY_CARD && _battle.local == _before.seat && _table() != _before;
}

void BattleCursor::_begin_carry() {
  PlayerActions& actions = _battle.actions();
  // Taken before the player can drop anything, since update() and _drop() compare the table with
  // it to learn how the carry ended.
  _before = _table();
  actions.clear_highlights();
  if (nav.mode == Mode::CARRY_CARD) {
    actions.highlight_targets(_battle.hand_card(nav.carried), nav.carried);
    _battle.status().show_toast(tr(nav.carried_global ? "hints.confirm_cast" : "hints.pick_target"));
  } else if (_battle.turn_mode()) {
    // Lights by the same question that `nav` asks for a drop, so what glows and what accepts the
    // unit can't drift apart.
    actions.light([this](int slot, bool own) { return nav.can_drop(own, slot, nav.mode, nav.carried); });
    _battle.status().show_toast(tr("hints.pick_target"));
  } else {
    actions.begin_order_drag(nav.carried);
  }
}

void BattleCursor::_drop(int slot, bool own) {
  PlayerActions& actions = _battle.actions();
  // Copied before the carry ends, as `nav` may no longer know it afterwards.
  const DragData what = _carried(nav.mode, nav.carried);
  if (std::holds_alternative<AttackDrag>(what) && own) {  // back on the attacker itself
    // First, because it clears the highlights: none that the evolution sets afterwards are lost.
    _end_carry(true);
    return actions.drop_on_slot(slot, EssenceDrag{EssenceKind::any});
  }
  if (_target(own, slot, what) == Target::base)
    actions.drop_on_base(own, what);
  else
    actions.drop_on_slot(slot, what, own);
  // A card that was refused, or whose price is being chosen, stays in hand.
  if (nav.mode != Mode::CARRY_CARD || _carried_card_was_played()) _end_carry(true);
}

void BattleCursor::_take_back(int order) {
  _battle.actions().drop_on_hand(OrderDrag{order});
  // The hand may have grown by the card that came back. `nav` learns the new count before the
  // carry ends.
  _sync();
  _end_carry(true);
}

void BattleCursor::_end_carry(bool dropped) {
  // May be called when `nav` carries nothing any more. Then only the highlights, the toast and the
  // counts are brought up to date.
  if (nav.is_carrying()) dropped ? nav.finish_carry() : nav.cancel_carry();
  _battle.actions().clear_highlights();
  if (!dropped) _battle.status().show_toast("");
  _sync();
}

// ----- Each frame

void BattleCursor::update(double dt) {
  // Carries are checked before the return for a hidden cursor, so they also end while a dialog is
  // open. Movement, focus and the outline follow only when the cursor is shown.
  const bool now = is_shown();
  if (now != _was_shown) _show_changed(now);
  if (nav.is_carrying()) {
    // This also catches a card whose price was chosen in a dialog: _drop() left it carried, and
    // the count of plays has grown since.
    if (_carried_card_was_played())
      _end_carry(true);
    else if (!_battle.may_act() || _table() != _before)  // the clock has run out, or an order did not count
      _end_carry(false);
  }
  if (!now) {
    // A dialog alone doesn't end a carry, but a change to the mouse does.
    if (nav.is_carrying() && !InputHub::keys_active()) _end_carry(false);  // also when a dialog is open
    if (!nav.is_carrying()) _hover(-1);
    return;
  }
  _sync();
  // Acts only when busy begins or ends: the card under the cursor sinks at the start and rises
  // again at the end.
  if (_was_busy != _battle.busy()) _was_busy = _hand_rests = _battle.busy();  // a lifted card would hide own units
  // A direction already held when the cursor appears, or while the coach has the focus, moves
  // nothing until it is let go. Otherwise the cursor would jump on with the old press.
  if (_wait_for_release || _coach_button())
    _wait_for_release = GameInput::held_direction() != Vec2();
  else
    _move(std::exchange(_tapped, false) ? 0 : dt);  // the frame's time passed before the press
  // After the steps, so the focus goes by the stop where the cursor is now.
  _share_focus();
  _refresh();
}

void BattleCursor::_show_changed(bool shown) {
  _was_shown = shown;
  _wait_for_release = true;
  _repeat.reset();
  if (shown) return;
  // Only when the mouse has taken over. A dialog hides the cursor too, but then the keys are still
  // in use.
  if (!InputHub::keys_active()) _battle.ui.hand_box->follow_pointer();
  InputHub::set_caption("");
  // update() returns before _refresh() while the cursor is hidden, so the old outline has to be
  // wiped here.
  redraw();
}

void BattleCursor::_refresh() {
  const bool shown = is_shown();
  const bool in_hand =
      nav.zone == Zone::HAND && nav.index < nav.hand_count && !_hand_rests && !nav.at_hand_with_order();
  // A carried card stays lifted wherever the cursor goes. Otherwise it is the card under the
  // cursor, and -1 means none.
  _hover(!shown ? -1 : nav.mode == Mode::CARRY_CARD ? nav.carried : in_hand ? nav.index : -1);
  InputHub::set_caption(shown && InputHub::shows_hints_of(*this) && !_coach_button() ? caption() : "");
  redraw();
}

void BattleCursor::_hover(int card) {
  // -1 is sent only once, so a hidden cursor doesn't undo the mouse's own hover in each frame. A
  // card is sent again if the hand has lost it in the meantime.
  if (card == _shown_hover && (card < 0 || _battle.ui.hand_box->hovered() == card)) return;
  _shown_hover = card;
  _battle.ui.hand_box->set_hovered(card);
}

// Each of them does something at this moment.
InputHub::Hints BattleCursor::_hints() const {
  if (!_was_shown) return {};
  InputHub::Hints hints;
  const auto add = [&hints](std::string_view action, const char* key, bool works = true) {
    if (works) hints.emplace_back(action, tr(key));
  };
  if (nav.is_carrying()) {
    // Tries the step on a copy of `nav`, so asking whether a hint works never moves the real
    // cursor.
    const auto leads = [this](const auto& step) {
      BattleNav tried = nav;
      return step(tried);
    };
    // One hint stands for all four directions and is shown as soon as one of them leads somewhere.
    constexpr Vec2 WAYS[] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};
    const bool casts = nav.mode == Mode::CARRY_CARD && _battle.hand_card(nav.carried)->is_spell();
    // Over the own board the same press puts the unit back, so there the hint speaks of a drop.
    const bool attacks = _battle.turn_mode() && nav.mode == Mode::CARRY_ORDER && nav.zone != Zone::OWN_BOARD;
    add(GameInput::UP, "hints.move", leads([&](BattleNav& tried) {
          return std::any_of(std::begin(WAYS), std::end(WAYS), [&](Vec2 way) { return tried.move(way); });
        }));
    add(GameInput::CONFIRM, casts ? "hints.cast" : attacks ? "hints.attack" : "hints.drop");
    add(GameInput::CANCEL, "hints.put_back");
    add(GameInput::NEXT_ZONE, "hints.zones", leads([](BattleNav& tried) { return tried.cycle_zone(1); }));
    return hints;
  }
  const bool acts = _battle.may_act();
  const LockKey lock = _lock_key();
  add(GameInput::UP, "hints.move");
  // Enter belongs to the coach's button while it has the focus, so the hint shows that button's
  // text.
  if (const Button* button = _coach_button())
    hints.emplace_back(GameInput::CONFIRM, button->text());
  else
    add(GameInput::CONFIRM, "hints.confirm", acts || nav.zone != Zone::HAND);
  add(GameInput::DETAIL, "hints.details", nav.detail().kind != NavAction::Kind::none);
  add(GameInput::UNDO, "hints.undo", acts && !_battle.me().orders.empty());
  // The hint comes from the same answer that _lock() acts on: lock or end the turn, skip, or no
  // hint at all.
  if (lock == LockKey::locks)
    add(GameInput::LOCK, _battle.turn_mode() ? "battle.end_turn" : "hints.lock");
  else
    add(GameInput::LOCK, "hints.skip", lock != LockKey::none);
  add(GameInput::HISTORY, "hints.history");
  add(GameInput::NEXT_ZONE, "hints.zones");
  add(GameInput::CANCEL, "hints.back");
  return hints;
}

// ----- Captions

std::string BattleCursor::caption() const {
  // A global card is cast wherever the cursor is, so this comes before the zones.
  if (nav.is_carrying() && nav.carried_global) return tr("hints.confirm_cast");
  if (nav.at_hand_with_order()) return tr("glossary.hand");
  switch (nav.zone) {
    case Zone::HAND: {
      const CardRef card = _battle.hand_card(nav.index);
      return card->empty() ? "" : I18n::card_name(card->name) + " - " + tr("card_detail.cost_n", card->cost);
    }
    case Zone::PILES: return _pile_caption();
    case Zone::HUD: return _stop_caption();
    default: return _slot_caption();
  }
}

std::string BattleCursor::_slot_caption() const {
  const bool own = nav.zone == Zone::OWN_BOARD;
  const SlotView* view = _battle.slot_view(_battle.seat_of(own), nav.index);
  if (!view) return "";
  const SlotView::Texts shown = view->shown_text();
  // A slot without a name shows its hint instead. With values the text ends like "3/4", attack
  // before life.
  std::string text = shown.name.empty() ? shown.hint : shown.name;
  if (!shown.atk.empty()) text += " " + shown.atk + "/" + shown.hp;
  return tr(own ? "hints.side_own" : "hints.side_rival") + ": " + text;
}

// 0 and 1 are the player's deck and graveyard, 2 and 3 the rival's. KEYS in _pile_caption()
// follows the same order.
CardPile* BattleCursor::_pile(int index) const {
  const bool own = index < 2;
  return index % 2 == 0 ? _battle.ui.deck(own) : _battle.ui.grave(own);
}

std::string BattleCursor::_pile_caption() const {
  static constexpr const char* KEYS[] = {"hints.own_deck_n", "hints.own_grave_n", "hints.rival_deck_n",
                                         "hints.rival_grave_n"};
  return tr(KEYS[nav.index], _pile(nav.index)->count);
}

std::string BattleCursor::_stop_caption() const {
  constexpr int LONGEST_SIGN = 2;  // a button with no more characters shows an icon
  const Control* stop = _stops[nav.index];
  if (const auto* button = dynamic_cast<const Button*>(stop))
    return static_cast<int>(length(button->text())) <= LONGEST_SIGN ? button->tooltip : button->text();
  if (const auto* label = dynamic_cast<const Label*>(stop)) return label->text();
  // The stops that are neither button nor label are the two player panels.
  return tr("hints.status_panel");
}

// ----- Its outline

Rect BattleCursor::target_rect() const {
  // The rectangle is in places of the stage. It is empty for a hand index past the last card or a
  // slot without a view, and then draw() shows nothing.
  if (nav.at_hand_with_order()) return _battle.ui.hand_zone->global_rect();
  switch (nav.zone) {
    case Zone::HAND: return nav.index < nav.hand_count ? _battle.ui.hand_box->drawn_rect(nav.index) : Rect();
    case Zone::PILES: return _pile(nav.index)->global_rect();
    case Zone::HUD: return _stops[nav.index]->global_rect();
    default: {
      const SlotView* view = _battle.slot_view(_battle.seat_of(nav.zone == Zone::OWN_BOARD), nav.index);
      return view ? view->effect_rect() : Rect();
    }
  }
}

Color BattleCursor::_color() const {
  constexpr float LIGHTER = 0.2f;
  if (!nav.is_carrying()) return Palette::FOCUS;
  // Only slots can refuse by color. In the hand or at a pile a carried thing keeps the friendly
  // color.
  const bool refused = nav.on_board() && !nav.can_drop(nav.zone == Zone::OWN_BOARD, nav.index, nav.mode, nav.carried);
  return refused ? UITheme::ENEMY : UITheme::GOOD.lightened(LIGHTER);
}

// A slot of the 3D table leans as its seat does.
Polygon BattleCursor::_card_outline(const Rect& box) const {
  const SlotView* slot =
      nav.on_board() ? _battle.slot_view(_battle.seat_of(nav.zone == Zone::OWN_BOARD), nav.index) : nullptr;
  // Without an outline from the table, the flat card shape is used. The seat's points come from
  // the stage and are converted, while `box` is already in the cursor's own coordinates.
  Polygon outline = slot ? _battle.extras().table->seat_outline(*slot) : Polygon();
  for (Vec2& point : outline) point = to_local(point);
  if (!outline.empty()) return outline;
  outline = CardFrame::pentagon(box.size);
  for (Vec2& point : outline) point += box.position;
  return outline;
}

void BattleCursor::draw(Canvas& canvas) {
  constexpr float GROWN = 5, GLOW_WIDTH = 3, GLOW = 0.32f, FILL = 0.22f, SHADOW = 0.5f;
  const Rect target = _was_shown ? target_rect() : Rect();
  if (target.empty()) return;
  const Rect box = Rect(to_local(target.position), target.size).grown(GROWN);
  // Swings between 0.4 and 1, so the outline never fades out entirely.
  const auto pulse = static_cast<float>(0.7 + 0.3 * std::sin(steady_seconds() * PULSE_SPEED));
  const Color color = _color();
  const float width = nav.is_carrying() ? 4 : 3;
  // Cards and slots get the shape of a card. Piles, stops and the hand as a place to return an
  // order get a plain frame.
  if (nav.on_board() || (nav.zone == Zone::HAND && !nav.at_hand_with_order())) {
    const Polygon outline = _card_outline(box);
    if (nav.is_carrying()) canvas.polygon(outline, color.with_alpha(FILL * pulse));  // all valid places glow
    canvas.polyline(outline, color.with_alpha(GLOW * pulse), width * GLOW_WIDTH, true);
    canvas.polyline(outline, color.with_alpha(pulse), width, true);
    return;
  }
  // The cast isn't checked: UITheme::focus_box() has to give a FlatStyle.
  const auto frame = std::static_pointer_cast<FlatStyle>(UITheme::focus_box());
  frame->draw_center = nav.is_carrying();
  frame->fill = color.with_alpha(FILL * pulse);
  frame->border_color = color.with_alpha(pulse);
  frame->shadow_color = color.with_alpha(SHADOW * pulse);
  frame->border = width;
  canvas.style(*frame, box);
}

// ----- In the match

namespace {

class CursorInMatch : public CursorPart {
 public:
  using CursorPart::CursorPart;
  // The screen owns the cursor, and this part only points to it. build() must run before
  // carries_card(), which uses the pointer unchecked.
  void build() override { _cursor = &_battle.screen.add<BattleCursor>(_battle); }
  bool carries_card() const override { return _cursor->nav.mode == BattleNav::Mode::CARRY_CARD; }

 private:
  BattleCursor* _cursor = nullptr;
};

}  // namespace

std::unique_ptr<CursorPart> make_cursor(Battle& battle) { return std::make_unique<CursorInMatch>(battle); }

}  // namespace qm
