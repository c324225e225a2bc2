// A match that runs on a server: its messages, one by one and each to its end, a turn's playback included. The board
// stays as it was until its playback is over; meanwhile the connection goes on, and further messages wait.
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
#include "ui/battle/board_picture.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/event_effects.h"
#include "ui/battle/feedback.h"
#include "ui/battle/game_over.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/board/turn_timer_bar.h"
#include "ui/extras/extras.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

namespace {

using Update = RemoteSession::Update;

// How many of a turn's events belong to its resolution: those after them begin the next turn.
size_t resolution_length(const Events& events) {
  constexpr std::array<std::string_view, 5> START = {"energy", "discard", "fatigue", "life_lost", "game_over"};
  size_t length = events.size();
  if (length == 0 || events.back().kind != "turn") return length;
  --length;
  while (length > 0 && contains(START, events[length - 1].kind)) --length;
  return length;
}

int64_t deadline(int64_t from, double seconds) { return from + static_cast<int64_t>(seconds * 1000); }
int seconds_until(int64_t deadline) {
  return deadline == 0 ? 0 : static_cast<int>(std::ceil(std::max<int64_t>(deadline - steady_ms(), 0) / 1000.0));
}

class OnlineInMatch : public OnlinePart {
 public:
  using OnlinePart::OnlinePart;

  void build() override { _session = std::dynamic_pointer_cast<RemoteSession>(_battle.match.session); }
  bool start() override;
  void update(double dt) override;
  void close() override;

  bool planning() const override { return _session && _session->phase == "planning" && !_session->is_closed(); }
  bool mulligan_phase() const override { return _is_choosing() || (_session && _session->phase == "waiting"); }
  std::string mode() const override { return _session ? _session->mode() : OnlinePart::mode(); }
  bool is_locking() const override { return _session && _session->is_locking(); }
  void forfeit() override { _session->forfeit(_battle.local); }
  void show_result() override;

 private:
  // Messages
  Task<> _take_updates();
  Task<> _take(Update update);
  void _begin();
  void _plan(const Update& update);
  void _show_clock();
  void _connection_lost(const std::string& reason);
  void _view_changed();
  void _choose_hand(bool now);
  void _finish();  // when the match is over and its result does not show yet

  // A turn
  Task<> _play_turn(Update update);
  Task<> _next_turn(Events events, CardFlights::Counts before);

  // The connection, as the player sees it
  void _hear(const Update& update);
  void _show_connection();
  void _wear_rival_skin();

  bool _is_choosing() const { return _session && _session->phase == "mulligan"; }  // the own opening hand
  bool _goes_on() const { return !_battle.is_over() && !_battle.game_over().was_shown(); }

  std::shared_ptr<RemoteSession> _session;
  bool _taking = false;            // a message is being dealt with
  bool _could_program = false;     // when the match was drawn last
  bool _hand_shown = false;        // the opening hand was
  int _replaced = 0;               // of its cards, until the new ones have arrived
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
    if (!_is_choosing()) return;  // the time was over before the cards had gone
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

void OnlineInMatch::update(double) {
  if (!_session) return;
  _session->poll();
  if (!_taking && _session->has_updates()) _battle.screen.start(_take_updates());
  _show_connection();
  _show_clock();
  // A request that was refused or got lost gives the hand back.
  const bool can_program = _battle.can_program();
  if (std::exchange(_could_program, can_program) != can_program) _battle.drawing().refresh();
}

void OnlineInMatch::close() {
  if (!_session) return;
  BoardSkins::wear(1, "");
  _session->close();
}

void OnlineInMatch::show_result() {
  const int winner = _battle.state()->winner;
  const bool won = winner == _battle.local, lost = winner == 1 - _battle.local;
  if (won) _battle.effects().confetti();
  std::string body = tr("battle.match_finished_after_n_turns", _battle.state()->round_num());
  const auto leads_to = [this](std::string_view scene) {
    return [this, scene = std::string(scene)] { _battle.game_over().leave(scene); };
  };
  const ResultOverlay::Choice menu = {tr("battle.main_menu"), leads_to(ScreenNav::MAIN_MENU)};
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
  _battle.game_over().show_summary();
  overlay.show_rewards(_battle.extras().result->rewards());
}

// ----- Messages

Task<> OnlineInMatch::_take_updates() {
  _taking = true;
  while (_session->has_updates()) {
    Task<> step = _take(_session->take_update());
    co_await step;
    _wear_rival_skin();
  }
  _taking = false;
}

Task<> OnlineInMatch::_take(Update update) {
  using Kind = Update::Kind;
  if (update.kind == Kind::events && update.turn >= 0) {
    Task<> turn = _play_turn(std::move(update));
    co_await turn;
    co_return;
  }
  if (update.kind == Kind::events) _battle.log().log_all(update.events);
  _session->apply_update(update);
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
    case Kind::error:
      _battle.status().show_toast(update.text, true);
      _battle.drawing().refresh();
      break;
    case Kind::closed: _connection_lost(update.text); break;
    default: _hear(update);
  }
}

void OnlineInMatch::_begin() {
  _battle.local = _session->seat;
  _battle.status().show_toast("");
  _battle.layout_part().sync_board();
  _battle.status().refresh_lane_headers();
  _battle.setup().show_intro();
  _view_changed();
}

// The update may have waited behind a playback.
void OnlineInMatch::_plan(const Update& update) {
  const bool anew = update.kind == Update::Kind::go;
  TurnFlow& flow = _battle.flow();
  _battle.busy = false;
  if (!anew) _hand_shown = _battle.ui.setup_screen->visible();  // a choice may have been lost with the connection
  _battle.setup().planning = planning();
  _planning_deadline = deadline(update.received_msec, update.seconds_left);
  flow.time_total = std::max(update.seconds_left, anew ? 1.0 : flow.time_total);
  _show_clock();
  _view_changed();
  if (anew && _battle.state()->turn > 1) _battle.feedback().banner(tr("battle.turn_n", _battle.state()->turn), "turn");
}

// Game time stands still when the machine is too busy for a frame; the server's does not.
void OnlineInMatch::_show_clock() {
  if (planning())
    _battle.flow().time_left = static_cast<double>(std::max<int64_t>(_planning_deadline - steady_ms(), 0)) / 1000;
  else
    _battle.ui.timer_label->set_text("");
}

void OnlineInMatch::_view_changed() {
  _battle.layout_part().sync_board();
  _choose_hand(_is_choosing());
  _battle.drawing().refresh();
  if (_is_choosing()) return;
  if (const int drawn = std::exchange(_replaced, 0)) _battle.flights().play_draw(true, drawn);
  if (planning() && _battle.state()->turn <= 1) _battle.screen.start(_battle.extras().intro->play_objectives());
}

void OnlineInMatch::_choose_hand(bool now) {
  SetupScreen& choice = *_battle.ui.setup_screen;
  if (now && !std::exchange(_hand_shown, true)) {
    EquipmentMap modules = _battle.state()->equipment[_battle.local].map();
    if (modules.empty() && mode() != Protocol::MODE_TUTORIAL) modules = DeckStore::match_deck().equipment;
    choice.pace = _battle.pace();
    choice.show_mulligan("", _battle.me().hand, modules);
    _battle.screen.mulligan_shown.emit();
  } else if (!now && choice.visible()) {  // the time was over
    choice.hide();
    _battle.screen.mulligan_done.emit();
  }
}

void OnlineInMatch::_finish() {
  if (!_session->is_over() || !_battle.state() || _battle.game_over().was_shown()) return;
  _battle.busy = false;
  _battle.ui.setup_screen->hide();
  _battle.drawing().refresh();
  _battle.game_over().show();
}

void OnlineInMatch::_connection_lost(const std::string& reason) {
  _battle.ui.reconnect->hide();
  _battle.ui.rival_label->hide();
  if (!_goes_on()) return;
  _battle.ui.setup_screen->hide();
  _battle.ui.result->open(tr("battle.connection_lost"), reason, {tr("battle.main_menu"), [this] {
                                                                   const std::string menu(ScreenNav::MAIN_MENU);
                                                                   _battle.game_over().leave(menu);
                                                                 }});
}

// ----- A turn

Task<> OnlineInMatch::_play_turn(Update update) {
  const int turn = update.turn;
  CardFlights& flights = _battle.flights();
  TurnPlayback& playback = _battle.playback();
  Task<> opening = _battle.flow().open_turn();
  co_await opening;

  const auto cut = update.events.begin() + static_cast<long>(resolution_length(update.events));
  const Events resolution(update.events.begin(), cut), beginning(cut, update.events.end());
  Events revealed;  // what the rival has laid down is known only now
  for (const Event& event : resolution)
    if (event.kind == "order_reveal" && event.card && !event.card->is_spell()) revealed.push_back(event);
  const SnapshotRef moment = _session->snapshot();
  _battle.picture().start_orders(*_battle.state());
  _battle.picture().hold(moment);
  _battle.drawing().hide_unseen_orders(revealed);
  _session->begin_reveal();
  _battle.drawing().refresh();
  flights.hold_playback_draws(flights.counts(), moment);

  _session->send_ready(turn);  // and both watch it together
  while (_session->play_turn < turn && !_session->over_received && !_session->is_closed()) co_await next_frame();
  playback.set_playing(true);
  _battle.screen.playback_started.emit(turn);
  Task<> show = playback.play(resolution);
  co_await show;
  playback.set_playing(false);
  _battle.screen.playback_ended.emit(turn);

  const CardFlights::Counts before = flights.counts();
  _session->apply_update(update);
  _battle.log().record_board(turn);
  _session->send_played(turn);
  _battle.picture().clear_orders_and_ghosts();
  Task<> next = _next_turn(beginning, before);
  co_await next;
}

// The board of the last moment still shows.
Task<> OnlineInMatch::_next_turn(Events events, CardFlights::Counts before) {
  CardFlights& flights = _battle.flights();
  const bool over = _session->is_over();
  _battle.log().log_all(events);
  if (over || !CardFlights::needs_start_playback(events, true)) {
    _battle.picture().release();
    flights.clear_playback();
  } else {
    flights.clear_playback();
    Task<> show = flights.play_start_events(events);
    co_await show;
    _battle.picture().release();
    _battle.drawing().refresh();
  }
  if (over) {
    if (Fx::tweens_on()) co_await seconds(GameOver::SILENCE);
    _finish();
    co_return;
  }
  _battle.status().set_phase(tr("battle.waiting_opponent"));
  flights.animate_growth(before);
}

// ----- The connection

void OnlineInMatch::_hear(const Update& update) {
  using Kind = Update::Kind;
  if (update.kind == Kind::reconnecting) {
    _attempt = update.attempt;
    _reconnect_deadline = deadline(steady_ms(), update.seconds_left);
  } else if (update.kind == Kind::reconnected) {
    _attempt = 0;
    _reconnect_deadline = 0;
    _battle.status().show_toast(tr("battle.reconnected"));
  } else if (update.kind == Kind::rival) {
    const bool away = update.state == Protocol::RIVAL_DISCONNECTED;
    _rival_deadline = away ? deadline(update.received_msec, update.seconds_left) : 0;
    if (!away) _battle.status().show_toast(tr("battle.rival_back"));
  }
}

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
  if (_session->seat < 0) return;
  const std::string& skin = _session->board_skins[_session->rival_seat()];
  if (BoardSkins::worn(1) == skin) return;
  BoardSkins::wear(1, skin);
  _battle.ui.board->refresh_side_skins();
}

}  // namespace

std::unique_ptr<OnlinePart> make_online(Battle& battle) { return std::make_unique<OnlineInMatch>(battle); }

}  // namespace qm
