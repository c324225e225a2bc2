// A match that runs on a server. Its messages are handled one by one, a turn's playback included. Until a playback is
// over the board stays as it was; the connection goes on, and further messages wait.
#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "core/i18n.h"
#include "core/player/board_skins.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "net/remote_session.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/event_effects.h"
#include "ui/battle/feedback.h"
#include "ui/battle/game_over.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/board/battle_board.h"
#include "ui/board/turn_timer_bar.h"
#include "ui/extras/extras.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

namespace {

using Update = RemoteSession::Update;

// `from` is in milliseconds, `seconds` is not: 1.5 seconds from 2000 give 3500. A fraction of a
// millisecond is cut off.
int64_t deadline(int64_t from, double seconds) { return from + static_cast<int64_t>(seconds * 1000); }
// For labels that count down. 0 stands for no deadline, and one that has passed gives 0 too. The
// rest is rounded up, so 2100 ms read as 3 and the label reaches 0 when the time is really over.
int seconds_until(int64_t deadline) {
  return deadline == 0 ? 0 : static_cast<int>(std::ceil(std::max<int64_t>(deadline - steady_ms(), 0) / 1000.0));
}

// Whatever is dragged is known by its place among the cards or orders.
bool keeps_places(const PlayerState& before, const PlayerState& now) {
  // The old hand has to be the beginning of the new one. From A, B to A, B, C every card keeps its
  // index, while A, C fails at the second card. A shorter new hand fails as well, since the
  // comparison then stops before the old hand's end.
  return now.orders.size() == before.orders.size() &&
         std::mismatch(before.hand.begin(), before.hand.end(), now.hand.begin(), now.hand.end()).first ==
             before.hand.end();
}

// Joins a RemoteSession to the battle's widgets. The frames drive it through update(), which polls
// the session and starts _take_updates when messages wait; _take applies one message and passes it
// to the method for its kind. The coroutines let frames go by at each co_await, so the phase may
// be another one afterwards.
class OnlineInMatch : public OnlinePart {
 public:
  using OnlinePart::OnlinePart;

  void build() override {
    // Null if the match has another kind of session. start() then returns false, and update() and
    // close() do nothing.
    _session = std::dynamic_pointer_cast<RemoteSession>(_battle.match.session);
    _member = Economy::signed_member();
  }
  bool start() override;
  void update(double dt) override;
  void close() override;

  std::string mode() const override { return _session ? _session->mode() : OnlinePart::mode(); }
  bool is_locking() const override { return _session && _session->is_locking(); }
  void forfeit() override { _session->forfeit(_battle.local); }
  void show_result() override;

 private:
  // Messages
  Task<> _take_updates();
  void _take(const Update& update);
  void _tell_notice(bool again);
  void _begin();
  void _plan(const Update& update);
  Task<> _announce_turn();
  void _wait_for_turn();
  void _show_clock();
  void _connection_lost(const std::string& reason);
  void _view_changed();
  void _choose_hand(bool now);
  void _finish();  // when the match is over and its result does not show yet

  // The connection, as the player sees it
  void _hear(const Update& update);
  void _show_connection();
  void _wear_rival_skin();

  bool _plans() const { return _session->phase == "planning" && !_session->is_closed(); }
  bool _is_choosing() const { return _session->phase == "mulligan"; }  // the player's opening hand
  // False as soon as the match is decided or its result was shown; the connection's labels and the
  // message of a lost connection depend on it.
  bool _goes_on() const { return !_battle.is_over() && !_battle.game_over().was_shown(); }

  std::shared_ptr<RemoteSession> _session;
  bool _member = false;            // when the match began: it pays even if the session ends meanwhile
  bool _taking = false;            // a message is being handled
  bool _could_act = false;         // when the match was drawn last
  bool _hand_shown = false;        // the opening hand was shown
  bool _came_late = false;         // as after a reload: the damage of earlier turns is unknown here
  int _replaced = 0;               // cards replaced in it, until the new ones have arrived
  int _attempt = 0;                // to reconnect
  int64_t _planning_deadline = 0;  // clock times in milliseconds; 0: none
  int64_t _reconnect_deadline = 0;
  int64_t _rival_deadline = 0;
};

// ----- From outside

bool OnlineInMatch::start() {
  if (!_session) return false;
  _battle.setup().set_deck_shapes(DeckStore::match_deck().cards);
  _battle.ui.setup_screen->confirmed.connect(_battle.screen, [this](const std::vector<int>& replaced) {
    if (!_is_choosing()) return;  // the time ran out before the cards had gone
    // Remembered until the phase has left the mulligan: _view_changed then lets that many cards
    // fly into the hand.
    _replaced = static_cast<int>(replaced.size());
    _session->mulligan(_battle.local, replaced);
    _battle.screen.mulligan_done.emit();
    _battle.drawing().refresh();
  });
  Stage::get().on_focus_gained.connect(_battle.screen, [this] { _session->nudge(); });
  Stage::get().on_close_request.connect(_battle.screen, [this] { _session->interrupt(); });
  if (mode() == Protocol::MODE_TUTORIAL) _battle.extras().tutorial->attach();
  _battle.status().show_toast(tr("battle.waiting_opponent_2"));
  _battle.ui.timer_label->set_text("");
  _battle.ui.turn_bar->hide();
  _battle.status().set_phase(tr("battle.connecting"));
  return true;
}

// The frame's time is not used: the countdowns here are worked out from steady_ms() and the
// deadlines.
void OnlineInMatch::update(double) {
  if (!_session) return;
  _session->poll();
  // During a playback _take_updates is suspended while frames go on. Without `_taking` a second
  // run would start beside it and take messages from the same queue before the turn is over.
  if (!_taking && _session->has_updates()) _battle.screen.start(_take_updates());
  _show_connection();
  _show_clock();
  // A notice can turn up without a message to handle. It is cleared once told, or the toast would
  // be shown anew in each frame.
  if (_battle.flow().phase() == Battle::Phase::watching) _tell_notice(false);
  // A lock-in that was refused gives the hand back.
  const bool may_act = _battle.may_act();
  // The exchange stores the new value and returns the old one, so the redraw happens in the frame
  // of a change and not in every frame.
  if (std::exchange(_could_act, may_act) != may_act) _battle.drawing().refresh();
}

void OnlineInMatch::close() {
  if (!_session) return;
  // Place 1 is where _wear_rival_skin puts the rival's skin. BoardSkins is called statically and
  // does not belong to this battle, so the place is reset here.
  BoardSkins::wear(1, "");
  _session->close();
}

void OnlineInMatch::show_result() {
  const int winner = _battle.state()->winner;
  // Seats are 0 and 1, so `1 - local` is the rival's. A winner that is neither leaves both flags
  // false, which is shown as a draw.
  const bool won = winner == _battle.local, lost = winner == 1 - _battle.local;
  if (won) _battle.effects().confetti();
  std::string body = tr("battle.match_finished_after_n_turns", _battle.state()->round_num());
  if (won && !_battle.foe().lost) body = tr("battle.rival_gave_up") + " " + body;
  const auto leads_to = [this](std::string_view scene) {
    // The scene's name is copied into a string, because the choice is made long after the
    // string_view passed in may have lost its text.
    return [this, scene = std::string(scene)] { _battle.game_over().leave(scene); };
  };
  const ResultOverlay::Choice menu = {tr("battle.main_menu"), leads_to(ScreenNav::MAIN_MENU)};
  // In modes without a branch below, the menu is the one choice and `second` stays empty. A
  // tutorial that was lost, or won without an account, ends there as well.
  ResultOverlay::Choice first = menu, second;
  if (mode() == Protocol::MODE_PVE) {
    first = {tr("path.back_to_path"), leads_to("scenes/conquest_path_screen")};
    second = menu;
  } else if (mode() == Protocol::MODE_TUTORIAL && won && Economy::signed_member()) {
    body = tr("tutorial.won_online");
    first = {tr("tutorial.continue"), [this] { _battle.extras().tutorial->go_on(); }};
    second = menu;
  }
  ResultOverlay& overlay = *_battle.ui.result;
  overlay.open(tr(won ? "battle.you_win" : lost ? "battle.you_lost" : "battle.draw"), body, first, second);
  _battle.game_over().ceremony(won ? "win" : lost ? "loss" : "draw");
  if (!_came_late) _battle.game_over().show_summary();
  // Signed in when the match was set up but not any more: a note takes the place of the rewards,
  // and the return keeps rewards() from being built at all.
  if (_member && !Economy::signed_member())
    return overlay.show_rewards(_battle.extras().result->rewards_note(tr("rewards.signed_out_note")));
  std::unique_ptr<Control> rewards = _battle.extras().result->rewards();
  // A winner without an account is led to one, and the rewards panel is handed over to that step
  // instead of the overlay.
  if (won && !Economy::signed_member()) return _battle.game_over().lead_to_account(std::move(rewards));
  overlay.show_rewards(std::move(rewards));
}

// ----- Messages

Task<> OnlineInMatch::_take_updates() {
  _taking = true;
  while (_session->has_updates()) {
    // A turn is looked for before single messages are taken. The co_await holds this loop until
    // the playback is over, and that is what makes later messages wait.
    if (_session->has_turn()) {
      Task<> turn = _battle.flow().show_turn();
      co_await turn;
    } else {
      _take(_session->take_update());
    }
    // The seat and the skins may have become known with the message just handled, so this is tried
    // after each one.
    _wear_rival_skin();
  }
  _taking = false;
}

// The order matters: events are logged before they are applied, the player's state is copied
// before apply_update changes it, and a drag is cancelled before the view is drawn anew, as its
// index may now mean another card.
void OnlineInMatch::_take(const Update& update) {
  using Kind = Update::Kind;
  if (update.kind == Kind::events) _battle.log().log_all(update.events);
  const PlayerState before = _battle.state() ? _battle.me() : PlayerState();
  _session->apply_update(update);
  if (_battle.state() && !keeps_places(before, _battle.me())) Stage::get().cancel_drag();
  switch (update.kind) {
    case Kind::start: _begin(); break;
    case Kind::state: _view_changed(); break;
    case Kind::events:
      _view_changed();
      _finish();
      break;
    case Kind::go:
    case Kind::resync: _plan(update); break;
    case Kind::over: _finish(); break;
    case Kind::error: _battle.drawing().refresh(); break;
    case Kind::closed: _connection_lost(update.text); break;
    // News of the connection, the player's own or the rival's. _hear passes over other kinds.
    default: _hear(update);
  }
  // After a resync, or while the player is locked in, the notice is kept and told again with a
  // later update.
  _tell_notice(update.kind == Kind::resync || (_battle.state() && _battle.me().locked));
}

// `again`: the next update will clear the line, as the beginning of a turn's playback does.
void OnlineInMatch::_tell_notice(bool again) {
  if (_session->notice.empty()) return;
  _battle.status().show_toast(_session->notice, true);
  if (!again) _session->notice.clear();
}

void OnlineInMatch::_begin() {
  // The seat comes first: _view_changed, at the end, looks up the equipment by `_battle.local`.
  _battle.local = _session->seat;
  // Someone who joins in turn 3, or in the middle of a playback, has missed events. show_result
  // then leaves out the summary.
  _came_late = _battle.state()->turn > 1 || _session->phase == "playback";
  _battle.status().show_toast("");
  _battle.layout_part().sync_board();
  _battle.status().refresh_lane_headers();
  // A match that is already over when it is joined gets no intro.
  if (!_session->is_over()) _battle.setup().show_intro();
  _wait_for_turn();
  _view_changed();
}

// A player who comes back while a turn is shown waits for the next one.
void OnlineInMatch::_wait_for_turn() {
  if (_session->phase != "playback") return;
  _battle.flow().watch();
  _battle.status().set_phase(tr("battle.waiting_opponent"));
}

// The update may have waited behind a playback.
void OnlineInMatch::_plan(const Update& update) {
  // `go` begins a new turn; `resync` brings a running one up to date after the connection was
  // away. Toast and banner are for the former.
  const bool anew = update.kind == Update::Kind::go;
  TurnFlow& flow = _battle.flow();
  if (!anew) _hand_shown = _battle.ui.setup_screen->visible();  // a choice may have been lost with the connection
  // A new turn gets at least 1 second. A resync gets at least the total known so far: with 12 of
  // 60 seconds left it passes 60, and _show_clock sets what really remains.
  if (_plans()) flow.plan(std::max(update.seconds_left, anew ? 1.0 : flow.time_total));
  // Counted from the arrival, not from now: a message that came at 10000 with 30 seconds ends at
  // 40000, even if a playback held it back for 8 seconds.
  _planning_deadline = deadline(update.received_msec, update.seconds_left);
  _show_clock();
  _wait_for_turn();
  if (anew) _battle.status().show_toast("");  // it was about the turn before
  _view_changed();
  if (anew && _battle.state()->turn > 1) _battle.screen.start(_announce_turn());
}

Task<> OnlineInMatch::_announce_turn() {
  Task<> burning = _battle.flights().large_cards_gone();  // the cards lie where the banner appears
  co_await burning;
  // The phase is asked again, since planning may have ended while the cards were burning.
  if (_plans()) _battle.feedback().banner(tr("battle.turn_n", _battle.state()->turn), "turn");
}

// Game time stands still when the machine is too busy for a frame; the server's does not.
void OnlineInMatch::_show_clock() {
  if (_plans())
    _battle.flow().time_left = static_cast<double>(std::max<int64_t>(_planning_deadline - steady_ms(), 0)) / 1000;
  else
    _battle.ui.timer_label->set_text("");
}

// Brings the screen in line with the state after a message. During the choice of the opening hand
// it stops after the redraw; the flight of replaced cards and the objectives have to wait until
// that is over.
void OnlineInMatch::_view_changed() {
  _battle.layout_part().sync_board();
  _choose_hand(_is_choosing());
  _battle.drawing().refresh();
  if (_is_choosing()) return;
  // The exchange sets the count back to 0, so the replaced cards fly in once although this method
  // runs after many messages.
  if (const int drawn = std::exchange(_replaced, 0)) _battle.flights().play_draw(true, drawn);
  // May be reached several times in the first turn; play_objectives itself sees to it that the
  // goals are played once.
  if (_plans() && _battle.state()->turn <= 1) _battle.screen.start(_battle.extras().intro->play_objectives());
}

void OnlineInMatch::_choose_hand(bool now) {
  SetupScreen& choice = *_battle.ui.setup_screen;
  // `_hand_shown` is set in the same step as it is read, so further states during the mulligan do
  // not open the screen again. With `now` false the exchange is not reached and the flag stays.
  if (now && !std::exchange(_hand_shown, true)) {
    EquipmentMap modules = _battle.state()->equipment[_battle.local].map();
    // If the state lists no modules for this seat, those of the player's own deck are shown,
    // except in the tutorial.
    if (modules.empty() && mode() != Protocol::MODE_TUTORIAL) modules = DeckStore::match_deck().equipment;
    choice.pace = _battle.pace();
    choice.show_mulligan("", _battle.me().hand, modules);
    _battle.screen.start(_battle.setup().warm_art());
    _battle.screen.mulligan_shown.emit();
  } else if (!now && choice.visible()) {  // the time was over
    choice.hide();
    _battle.screen.mulligan_done.emit();
  }
}

void OnlineInMatch::_finish() {
  // Called after events as well as for `over`, whichever comes first. The check of was_shown()
  // keeps the second call from showing the result twice.
  if (!_session->is_over() || !_battle.state() || _battle.game_over().was_shown()) return;
  _battle.ui.setup_screen->hide();
  _battle.flow().stop();
  _battle.game_over().show();
}

void OnlineInMatch::_connection_lost(const std::string& reason) {
  _battle.ui.reconnect->hide();
  _battle.ui.rival_label->hide();
  // When the result is already there, a closed connection must not cover it: the overlay opened
  // below is the same one.
  if (!_goes_on()) return;
  _battle.flow().watch();
  _battle.ui.setup_screen->hide();
  _battle.ui.result->open(tr("battle.connection_lost"), reason, {tr("battle.main_menu"), [this] {
                                                                   const std::string menu(ScreenNav::MAIN_MENU);
                                                                   _battle.game_over().leave(menu);
                                                                 }});
}

// ----- The connection

void OnlineInMatch::_hear(const Update& update) {
  using Kind = Update::Kind;
  if (update.kind == Kind::reconnecting) {
    if (update.attempt == 0) _battle.status().show_toast("");  // the toast may say that the player is back
    _attempt = update.attempt;
    _reconnect_deadline = deadline(steady_ms(), update.seconds_left);
  } else if (update.kind == Kind::reconnected) {
    _attempt = 0;
    _reconnect_deadline = 0;
    _battle.status().show_toast(tr("battle.reconnected"));
  } else if (update.kind == Kind::rival) {
    const bool away = update.state == Protocol::RIVAL_DISCONNECTED;
    // Like the planning time, this counts from the arrival, as the message may have waited behind
    // a playback. 0 takes the deadline away once the rival is back.
    _rival_deadline = away ? deadline(update.received_msec, update.seconds_left) : 0;
    _battle.status().show_toast(away ? "" : tr("battle.rival_back"));
  }
}

// Runs in each frame and reads the session directly, so a break shows even while messages wait
// behind a playback. The attempt and its deadline come through _hear and may follow later; until
// then the text does without them.
void OnlineInMatch::_show_connection() {
  const BattleWidgets& ui = _battle.ui;
  const bool reconnecting = _session->is_reconnecting && _goes_on();
  if (reconnecting) {
    ui.reconnect_title->set_text("↻ " + tr("battle.reconnecting"));
    std::string body = tr("battle.connection_server_dropped_match_kept") + "\n";
    body += _attempt > 0 ? tr("battle.trying_again_attempt_n", _attempt) : tr("battle.trying_again");
    if (_reconnect_deadline) body += "\n" + tr("battle.giving_up_n_s", seconds_until(_reconnect_deadline));
    ui.reconnect_body->set_text(body);
  }
  ui.reconnect->set_visible(reconnecting);

  const bool away = _session->rival_state == Protocol::RIVAL_DISCONNECTED && _goes_on();
  if (away) ui.rival_label->set_text(tr("battle.rival_disconnected_n_s_return", seconds_until(_rival_deadline)));
  ui.rival_label->set_visible(away);
}

void OnlineInMatch::_wear_rival_skin() {
  // Before the seat is known there is no rival's seat to look up a skin by.
  if (_session->seat < 0) return;
  const std::string& skin = _session->board_skins[_session->rival_seat()];
  // Nothing has changed after most messages, and the board and table need not be refreshed then.
  if (BoardSkins::worn(1) == skin) return;
  BoardSkins::wear(1, skin);
  _battle.ui.board->refresh_side_skins();
  _battle.extras().table->board_changed();
}

}  // namespace

std::unique_ptr<OnlinePart> make_online(Battle& battle) { return std::make_unique<OnlineInMatch>(battle); }

}  // namespace qm
