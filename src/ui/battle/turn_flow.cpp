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

// The planning clock

void TurnFlow::run_clock(double dt) {
  const BattleWidgets& ui = _battle.ui;
  const bool watching = _battle.online ? !_battle.extras().online->planning() : _battle.playback().is_playing();
  if (watching) return ui.turn_bar->hide();
  // A server's clock runs on behind a question.
  const bool covered = !_battle.online && (ui.result->is_open() || ui.setup_screen->visible());
  if (!_battle.state() || _battle.busy || _battle.is_over() || covered || !_battle.setup().planning) return;
  if (!Stage::get().dragging()) _battle.session->think_ahead(THINKING_MS);
  if (_battle.setup().mode() == Protocol::MODE_TUTORIAL) return ui.timer_label->set_text("");  // there is much to read
  time_left = std::max(time_left - dt, 0.0);
  _battle.status().show_time(time_left);
  ui.turn_bar->show();
  ui.turn_bar->set_time(time_left, time_total);
  if (!_battle.online && time_left == 0 && _battle.can_program()) lock_pressed();
}

// Locking in

bool TurnFlow::_occupied() const { return _battle.busy || _battle.playback().is_playing() || _battle.is_over(); }

void TurnFlow::lock_pressed() {
  if (_occupied() || !_battle.setup().planning || !_battle.can_program()) return;
  Stage::get().cancel_drag();  // what is dragged may be another card, or another player's, when it drops
  if (_battle.turn_mode()) return _end_turn();
  _battle.extras().essence->reset();
  const bool both = _battle.session->lock_in(_battle.local);
  Sfx::play("confirm");
  _battle.actions().clear_highlights();
  if (_battle.online) _battle.drawing().refresh();
  _battle.screen.locked_in.emit();
  if (_battle.online) return;  // the server tells when the turn resolves
  if (both)
    _battle.screen.start(_resolve());
  else
    _battle.setup().show_handoff(1 - _battle.local);
}

// Whoever looks on sees the own units go into hiding like the rival's.
bool TurnFlow::_turn_orders_face_down() {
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
  return any;
}

Task<> TurnFlow::open_turn() {
  _battle.busy = true;
  _battle.status().show_toast("");  // what was refused while planning
  _battle.flights().forget_watch();
  _battle.ui.hand_box->unfocus();
  playing_turn = _battle.state()->turn;
  _battle.status().set_phase(tr("battle.reveal_priority_s", _battle.side_name(_battle.state()->reveal_first)));
  if (_turn_orders_face_down() && Fx::flights_on())
    co_await _battle.playback().pause(TurnPlayback::token("motion.turn_down.time"));
}

Task<> TurnFlow::_resolve() {
  Task<> opening = open_turn();
  co_await opening;

  // The screen keeps showing the moment before; the events lead it to the state that the session holds from now on.
  const CardFlights::Counts before = _battle.flights().counts();
  const SnapshotRef moment = _battle.session->snapshot();
  _battle.picture().start_orders(*_battle.state());
  _battle.picture().hold(moment);
  Events events = _battle.session->resolve_turn();
  _battle.drawing().refresh();
  _battle.flights().hold_playback_draws(before, moment);
  Task<> show = _play_back(std::move(events), playing_turn);
  co_await show;
  _battle.log().record_board(playing_turn);
  _battle.busy = false;
  if (_battle.is_over()) {
    _battle.drawing().refresh();
    if (Fx::tweens_on()) co_await seconds(GameOver::SILENCE);
    _battle.game_over().show();
    co_return;
  }
  Task<> next = _start_next_turn();
  co_await next;
}

Task<> TurnFlow::_play_back(Events events, int turn) {
  TurnPlayback& playback = _battle.playback();
  playback.set_playing(true);
  if (turn > 0) _battle.screen.playback_started.emit(turn);
  Task<> show = playback.play(std::move(events));
  co_await show;
  playback.set_playing(false);
  if (turn > 0) _battle.screen.playback_ended.emit(turn);
  _battle.picture().release();
  _battle.picture().clear_orders_and_ghosts();
  _battle.flights().clear_playback();
}

Task<> TurnFlow::_start_next_turn() {
  const CardFlights::Counts before = _battle.flights().counts();
  const SnapshotRef moment = _battle.session->snapshot();
  Events events = _battle.session->start_turn();
  _battle.log().log_all(events);
  const std::string title = tr("battle.turn_n", _battle.state()->turn);
  const bool with_pauses = CardFlights::needs_start_playback(events, _battle.vs_ai);
  if (with_pauses) {
    _battle.busy = true;
    _battle.picture().hold(moment);
    _battle.drawing().refresh();
    if (_battle.vs_ai) _battle.feedback().banner(title, "turn");
    Task<> show = _battle.flights().play_start_events(std::move(events));
    co_await show;
    _battle.picture().release();
    _battle.busy = false;
  } else {
    for (const Event& event : events) _battle.effects().play_preset(event);
  }
  if (_battle.is_over()) {
    _battle.drawing().refresh();
    _battle.game_over().show();
    co_return;
  }
  if (!_battle.vs_ai) {
    _battle.setup().show_handoff(0);
    co_return;
  }
  reset_clock();
  _battle.drawing().refresh();
  if (!with_pauses) _battle.feedback().banner(title, "turn");
  _battle.flights().animate_growth(before);
}

// The alternating mode

std::string TurnFlow::play_turn_action(const std::function<std::string()>& action, const Step& accepted, Step played) {
  if (_occupied()) return {};
  const CardFlights::Counts before = _battle.flights().counts();
  const SnapshotRef moment = _battle.session->snapshot();
  if (const std::string refusal = action(); !refusal.empty()) return refusal;
  _battle.busy = true;
  _battle.flights().forget_watch();
  _battle.actions().clear_highlights();
  _battle.status().show_toast("");
  if (accepted) accepted();
  Events events = _battle.session->flush_events();
  _battle.picture().start_orders(*_battle.state());
  _battle.picture().hold(moment);
  _battle.drawing().hide_unseen_orders(events);
  _battle.drawing().refresh();
  _battle.flights().hold_playback_draws(before, moment);
  _battle.screen.start([this, events, played]() -> Task<> {
    Task<> show = _play_back(events, 0);
    co_await show;
    _battle.busy = rival_plays = false;
    _battle.drawing().refresh();
    if (_battle.is_over() && Fx::tweens_on()) co_await seconds(GameOver::SILENCE);
    if (_battle.is_over())
      _battle.game_over().show();
    else if (played)
      played();
  });
  return {};
}

void TurnFlow::_end_turn() {
  if (!_battle.my_turn()) return;
  _battle.extras().essence->reset();
  _battle.actions().clear_highlights();
  const auto tell_whose = [this] {
    if (!_battle.vs_ai) return;
    rival_plays = true;
    _battle.status().set_phase(tr("battle.s_turn", _battle.side_name(1 - _battle.local)));
    _battle.feedback().announce(tr("battle.rival_turn"), "turn");
  };
  const std::string refusal =
      play_turn_action([this] { return _battle.session->end_turn(_battle.local); }, tell_whose,
                       [this] {
                         reset_clock();
                         if (!_battle.vs_ai) return _battle.setup().show_handoff(_battle.state()->active);
                         _battle.drawing().refresh();
                         _battle.feedback().banner(tr("battle.round_n", _battle.state()->round_num()), "turn");
                       });
  if (!refusal.empty()) _battle.status().show_toast(refusal, true);
}

}  // namespace qm
