#include "ui/battle/turn_flow.h"

#include "core/i18n.h"
#include "net/protocol.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/board_picture.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/event_effects.h"
#include "ui/battle/feedback.h"
#include "ui/battle/game_over.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/board/hand_fan.h"
#include "ui/board/turn_timer_bar.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/sfx.h"

namespace qm {

using Phase = Battle::Phase;

namespace {

// A card that was just played has left the hand already; what it draws comes with the events.
SnapshotRef without_played(const SnapshotRef& before, int seat, const Cards& now) {
  const Cards& hand = before->players[seat].hand;
  const auto played = std::mismatch(hand.begin(), hand.end(), now.begin(), now.end()).first;
  if (played == hand.end()) return before;
  auto after = std::make_shared<Snapshot>(*before);
  after->players[seat].hand.erase(after->players[seat].hand.begin() + (played - hand.begin()));
  return after;
}

}  // namespace

// ----- What the match is doing

Phase TurnFlow::phase() const {
  const bool watched = _phase == Phase::watching;  // the last turn too is watched to its end
  return _battle.is_over() && !watched ? Phase::over : _phase;
}

void TurnFlow::plan(double seconds) {
  _phase = Phase::planning;
  time_left = time_total = seconds;
}

void TurnFlow::stop() {
  _phase = Phase::over;
  _battle.drawing().refresh();
}

// ----- Planning

void TurnFlow::run_clock(double dt) {
  const BattleWidgets& ui = _battle.ui;
  if (phase() == Phase::watching) return ui.turn_bar->hide();
  // In an online match the clock runs on behind a dialog.
  const bool covered = !_battle.online && (ui.result->is_open() || ui.setup_screen->visible());
  if (phase() != Phase::planning || covered) return;
  if (!Stage::get().dragging()) _battle.session->think_ahead(THINKING_MS);
  if (_battle.setup().mode() == Protocol::MODE_TUTORIAL) return ui.timer_label->set_text("");  // there is much to read
  time_left = std::max(time_left - dt, 0.0);
  _battle.status().show_time(time_left);
  ui.turn_bar->show();
  ui.turn_bar->set_time(time_left, time_total);
  if (!_battle.online && time_left == 0) lock_pressed();
}

void TurnFlow::lock_pressed() {
  if (!_battle.may_act() || _battle.extras().tutorial->holds_lock()) return;
  Stage::get().end_double_press();  // a turn without orders is over at once, and the next one begins
  Stage::get().cancel_drag();       // what is dragged may be another card, or another player's, when it drops
  if (_battle.turn_mode()) return _end_turn();
  _battle.extras().essence->reset();
  const bool both = _battle.session->lock_in(_battle.local);
  Sfx::play("confirm");
  _battle.actions().clear_highlights();
  if (_battle.online) _battle.drawing().refresh();
  _battle.screen.locked_in.emit();
  if (_battle.online) return;  // the server tells when the turn resolves
  if (both)
    _battle.screen.start(show_turn());
  else
    _battle.setup().show_handoff(1 - _battle.local);
}

// ----- A turn

Task<> TurnFlow::show_turn() {
  watch();
  const int turn = _battle.state()->turn;
  Stage::get().cancel_drag();       // a server ends the planning without asking
  _battle.status().show_toast("");  // clears what was refused while planning
  _battle.ui.hand_box->unfocus();
  _battle.status().set_phase(tr("battle.reveal_priority_s", _battle.side_name(_battle.state()->reveal_first)));
  // The session resolves all orders at once; the screen stays on the old board and follows event by event.
  const SnapshotRef before = _battle.session->snapshot();
  _battle.picture().start_orders(*_battle.state());
  _battle.picture().hold(before);
  if (!_battle.hand_is_open()) {  // the other player looks on from now on
    _battle.ui.result->close_others();
    _battle.hand().render();
    _battle.drawing().show_numbers(before);
  }
  Task<> hiding = _hide_orders();
  co_await hiding;

  Events events = _battle.session->resolve_turn();
  _pass_over_planning(events);
  _stay_at(before, events);
  while (!_battle.session->may_show_turn()) co_await next_frame();  // two players watch it together
  _battle.screen.playback_started.emit(turn);
  Task<> show = _battle.playback().play(std::move(events));
  co_await show;
  _battle.screen.playback_ended.emit(turn);

  Task<> next = _start_next_turn(turn);
  co_await next;
}

// The player sees their own units go into hiding like the rival's.
Task<> TurnFlow::_hide_orders() {
  bool any = false;
  for (int slot = 0; slot < _battle.slot_count(); ++slot) {
    SlotView* view = _battle.slot_view(_battle.local, slot);
    const CardRef placed = BoardPicture::placed_card(_battle.me(), slot);
    if (!placed || !placed->is_unit() || !view->shown_placed()->is_unit()) continue;
    SlotShow hidden;
    hidden.placed = placed;
    hidden.hidden = true;
    view->turn_face_down([view, hidden] { view->render(hidden); }, _battle.pace());
    any = true;
  }
  if (any && Fx::flights_on()) co_await _battle.playback().pause(TurnPlayback::token("motion.turn_down.time"));
}

// Spells that draw did so when they were programmed. Cards that burnt then are not shown again, and the snapshots from
// then are older than the board on the screen.
void TurnFlow::_pass_over_planning(Events& events) const {
  const auto revealed =
      std::find_if(events.begin(), events.end(), [](const Event& event) { return event.kind == EventKind::reveal; });
  const auto burnt = std::stable_partition(events.begin(), revealed,
                                           [](const Event& event) { return event.kind == EventKind::discard; });
  for (auto event = burnt; event != revealed; ++event) event->snap = nullptr;
  _battle.log().log_all({events.begin(), burnt});
  events.erase(events.begin(), burnt);
}

void TurnFlow::_stay_at(SnapshotRef moment, const Events& coming) {
  _battle.picture().hold(std::move(moment));
  _battle.drawing().hide_unseen_orders(coming);
  _battle.drawing().refresh();
}

// The next turn begins on the board that the last one left. Losses at its start are shown there.
Task<> TurnFlow::_start_next_turn(int shown) {
  constexpr double SEEN = 1.2;  // seconds for two on one device, before the hand-over covers the board
  const bool hotseat = !_battle.vs_ai && !_battle.online;
  // An online session still has the board from before the turn.
  if (!_battle.online) _battle.picture().hold(_battle.session->snapshot());
  _battle.picture().clear_orders_and_ghosts();
  _battle.flights().clear_playback();
  _battle.session->turn_was_shown();
  _battle.log().record_board(shown);

  const Events events = _battle.session->start_turn();
  const bool with_pauses = CardFlights::needs_start_playback(events, !hotseat);
  std::string title = tr("battle.turn_n", _battle.state()->turn);
  if (with_pauses) {
    if (_battle.vs_ai) _battle.feedback().banner(title, "turn");
    _battle.status().render_turn_and_phase();
    Task<> show = _battle.flights().play_start_events(events);
    co_await show;
    _battle.picture().clear_orders_and_ghosts();
    _battle.flights().clear_traces();
  } else {
    _battle.log().log_all(events);
    for (const Event& event : events)
      if (event.kind == EventKind::moon_phase || event.kind == EventKind::rift)
        title += " · " + event.text;
      else if (!_battle.online)
        _battle.effects().play_preset(event);
  }

  if (hotseat && !_battle.is_over()) {
    Task<> seen = _battle.playback().look_back(SEEN);
    co_await seen;
  }
  _battle.picture().release();
  if (_battle.is_over()) co_return _end_match();
  if (hotseat) co_return _battle.setup().show_handoff(0);
  if (_battle.online)
    _battle.status().set_phase(tr("battle.waiting_opponent"));  // the server tells when planning begins
  else
    plan();
  if (_battle.vs_ai && !with_pauses) _battle.feedback().banner(title, "turn");
  _battle.drawing().refresh();  // the cards that were drawn fly in after the banner
}

void TurnFlow::_end_match() {
  stop();
  _battle.game_over().show();
}

Task<> TurnFlow::preview(Events events, double seen) {
  const Phase before = std::exchange(_phase, Phase::watching);
  Task<> show = _battle.playback().play(std::move(events));
  co_await show;
  if (seen > 0) co_await _battle.playback().pause(seen);
  _phase = before;
  _battle.picture().clear_marks();
  _battle.flights().clear_playback();
}

// ----- The alternating mode

std::string TurnFlow::play_turn_action(const std::function<std::string()>& action, const Step& accepted, Step played) {
  if (phase() != Phase::planning) return {};
  const SnapshotRef before = _battle.session->snapshot();
  if (const std::string refusal = action(); !refusal.empty()) return refusal;
  watch();
  _battle.actions().clear_highlights();
  _battle.status().show_toast("");
  if (accepted) accepted();
  Events events = _battle.session->flush_events();
  _battle.picture().start_orders(*_battle.state());
  _stay_at(without_played(before, _battle.local, _battle.me().hand), events);
  _battle.screen.start(_show_action(std::move(events), std::move(played)));
  return {};
}

Task<> TurnFlow::_show_action(Events events, Step played) {
  Task<> show = _battle.playback().play(std::move(events));
  co_await show;
  _phase = Phase::planning;
  rival_plays = false;
  _battle.picture().clear_orders_and_ghosts();
  _battle.flights().clear_playback();
  _battle.picture().release();
  if (_battle.is_over())
    _end_match();
  else if (played)
    played();
  else
    _battle.drawing().refresh();
}

void TurnFlow::_end_turn() {
  _battle.extras().essence->reset();
  _battle.actions().clear_highlights();
  const auto tell_whose = [this] {
    if (!_battle.vs_ai) return;
    rival_plays = true;
    _battle.status().set_phase(tr("battle.s_turn", _battle.side_name(1 - _battle.local)));
    _battle.feedback().announce(tr("battle.rival_turn"), "turn");
    Sfx::play("turn", 0, 0.8f);  // a lower bell than for the player's
  };
  const std::string refusal =
      play_turn_action([this] { return _battle.session->end_turn(_battle.local); }, tell_whose,
                       [this] {
                         plan();
                         if (!_battle.vs_ai) return _battle.setup().show_handoff(_battle.state()->active);
                         _battle.feedback().banner(tr("battle.round_n", _battle.state()->round_num()), "turn");
                         _battle.drawing().refresh();
                       });
  if (!refusal.empty()) _battle.status().show_toast(refusal, true);
}

}  // namespace qm
