// What the screen does: the account, the way to a match, and the wait for it.
#include "ui/online/online_screen.h"

#include <cmath>

#include "base/clock.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/player/conquest_path.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "net/lobby.h"
#include "net/next_match.h"
#include "net/remote_session.h"
#include "net/tutorial_match.h"
#include "scene/stage.h"
#include "ui/detail/sign_out_prompt.h"
#include "ui/online/rival_scene.h"
#include "ui/online/room_code.h"
#include "ui/online/search_ring.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

std::string OnlineScreen::valid_address(std::string_view typed) {
  const std::string address(trim(typed));
  if (address.find(' ') != std::string::npos) return {};
  for (const std::string_view scheme : {"ws://", "wss://"})
    if (starts_with(address, scheme) && address.size() > scheme.size()) return address;
  return {};
}

std::string OnlineScreen::elapsed_text(double seconds) {
  const int whole = static_cast<int>(seconds);
  return tr("battle.n_n", whole / 60, whole % 60);
}

void OnlineScreen::entered() {
  _session_lost = AuthService::client()->session_lost.add([this] { _restore(tr("account.session_ended_sign_again")); });
  UIMotion::enter_buttons(*this);
  _hide_short_wait();
  _restore();
}

// A computer rival is ready at once: the page would only flash up, and a second press would cancel the match.
void OnlineScreen::_hide_short_wait() {
  constexpr std::array AT_ONCE = {Protocol::MODE_PVE, Protocol::MODE_TUTORIAL};
  constexpr double SHORT = 1;
  if (!UIMotion::enabled() || !pending_start || !contains(AT_ONCE, std::string_view(pending_start->mode))) return;
  _page->hide(), _header->hide();
  start([this]() -> Task<> {
    while (ScreenNav::is_busy()) co_await next_frame();  // the shade is still closed
    co_await seconds(SHORT);
    _page->show(), _header->show();
    FocusKit::grab(_waiting ? cancel_button : _is_signed_in() ? quick_button : account_button);
  });
}

void OnlineScreen::left() {
  _session_lost = {};
  if (_session) std::exchange(_session, nullptr)->close();
}

bool OnlineScreen::cancelled() {
  if (_session) std::exchange(_session, nullptr)->close();
  go(ScreenNav::MAIN_MENU);
  return true;
}

// ----- The account

bool OnlineScreen::_is_signed_in() const { return _anonymous || AuthService::client()->is_signed_in(); }

void OnlineScreen::_restore(std::string note) {
  if (!_signing_in) start(_sign_in(std::move(note)));
}

Task<> OnlineScreen::_sign_in(std::string note) {
  _signing_in = true;
  _anonymous = false;
  _action = AccountAction::none;
  _refresh();
  account_line->set_text(note.empty() ? tr("common.signing") : note);
  co_await next_frame();
  const auto client = AuthService::client();
  Task<QKHttpResult> restoring = client->restore_session();
  const QKHttpResult restored = co_await restoring;
  if (client->is_signed_in()) {
    Task<QKHttpResult> profile = AuthService::refresh_profile();
    co_await profile;
  }
  _signing_in = false;
  _show_account(restored);
  _refresh();

  std::optional<Start> wanted = std::exchange(pending_start, std::nullopt);
  if (std::exchange(begins_run, false) && _is_signed_in() && RemoteSession::left_a_match())
    wanted = {std::string(Protocol::MODE_QUICK), "", true};
  _held_start = _is_signed_in() ? std::nullopt : wanted;
  if (wanted && _is_signed_in() && !_session)
    _start(*wanted);
  else if (!_session)
    FocusKit::grab(_is_signed_in() ? quick_button : account_button);
}

void OnlineScreen::_show_account(const QKHttpResult& restored) {
  if (AuthService::client()->is_signed_in()) {
    account_line->set_text(
        tr(AuthService::is_guest() ? "menu.signed_as_guest_s" : "common.signed_as_s", AuthService::display_name()));
    _action = AccountAction::sign_out;
  } else if (MatchConfig::dev_anonymous) {
    _anonymous = true;
    account_line->set_text(tr("online.dev_mode_anonymous_player_not"));
  } else if (restored.is_success() || restored.error_kind == "no_session") {  // or it has ended on another device
    account_line->set_text(tr(pending_start ? "online.sign_to_start_match" : "online.sign_play_online"));
  } else {
    account_line->set_text(restored.is_transport_error() ? tr("online.could_not_sign_account_service")
                                                         : tr("online.could_not_sign_s", restored.error_code()));
    _action = AccountAction::retry;
  }
}

void OnlineScreen::_act_on_account() {
  if (_signing_in || _session) return;
  if (_action == AccountAction::sign_out) _sign_out_prompt->open(AuthService::is_guest());
  if (_action == AccountAction::retry) _restore();
}

Task<> OnlineScreen::_sign_out() {
  if (_signing_in || _session) co_return;
  _signing_in = true;
  _refresh();
  const auto client = AuthService::client();
  Task<QKHttpResult> leaving = client->logout();
  co_await leaving;
  AuthService::profile = Json::object();
  _signing_in = false;
  go(AuthService::GATE_SCENE);
}

void OnlineScreen::_open_account() {
  if (!_is_idle()) return;
  if (_held_start) pending_start = _held_start;
  AuthService::return_scene = SCENE;
  go(ACCOUNT_SCENE);
}

// ----- The way to a match

void OnlineScreen::_start(Start wanted) {
  if (!_is_idle() || !_is_signed_in()) return;
  constexpr std::array HERE = {Protocol::MODE_QUICK, Protocol::MODE_CREATE, Protocol::MODE_JOIN};
  const bool offered_here = contains(HERE, std::string_view(wanted.mode));
  _again = offered_here ? std::nullopt : std::optional(wanted);
  if (wanted.mode == Protocol::MODE_JOIN) code_field->set_text(wanted.code);  // to be corrected when no room has it
  const std::string address = valid_address(address_field->text());
  if (address.empty()) {
    _show_status(tr("online.address_must_start_with_ws"), true);
    return FocusKit::grab(address_field);
  }
  MatchConfig::server_url = address;
  start(_connect(std::move(wanted), address));
}

Task<> OnlineScreen::_connect(Start wanted, std::string address) {
  _busy = true;
  _refresh();
  const auto client = AuthService::client();
  std::string token;
  if (_anonymous) {
    token = RemoteSession::guest_token();
  } else {
    if (client->store.access_is_stale(std::floor(unix_time()))) {
      Task<QKHttpResult> renewing = client->refresh();
      co_await renewing;
    }
    token = client->store.access_token;
  }
  _busy = false;
  _refresh();
  if (token.empty()) {
    _show_status(tr("online.session_ended_signing_again"), true);
    co_return;
  }
  const std::string problem = wanted.only_back ? "" : DeckStore::online_problem(DeckStore::load_data());
  if (!problem.empty()) {
    _show_status(tr(DeckStore::text_key(DeckStore::ONLINE_PROBLEM_TEXT, problem)), true);
    co_return;
  }
  // After a ranked match the battle screen compares the new record with this one. The match that the player returns to
  // may be ranked. Nobody waits for the answer here.
  if (wanted.mode == Protocol::MODE_RANKED || wanted.only_back)
    start([]() -> Task<> {
      Task<EconomyOutcome> ranked = Economy::refresh_ranked();
      co_await ranked;
    });

  auto session = std::make_shared<RemoteSession>();
  // The token expires during a long match. A player who comes back brings a newer one, unless that has expired as well.
  if (!_anonymous)
    session->token_refresher = [client] {
      return client->store.access_is_stale(unix_time()) ? "" : client->store.access_token;
    };
  Protocol::Hello hello = RemoteSession::own_hello(token, wanted.mode, wanted.code);
  hello.only_back = _only_back = wanted.only_back;
  if (!session->connect_to_server(address, std::move(hello))) {
    _show_status(session->failure, true);
    co_return;
  }
  _session = session;
  _waiting = true;
  _wait_began = steady_ms();
  _cancelled_at = -1;
  updates(true);
  _refresh();
  Stage::get().end_double_press();  // its second half must not cancel
  FocusKit::grab(cancel_button);
  _show_status(tr("battle.connecting"));
}

void OnlineScreen::_join() {
  const std::string code = Lobby::normalize_code(code_field->text());
  if (Lobby::is_code(code)) return _start({std::string(Protocol::MODE_JOIN), code});
  _show_status(tr("online.enter_room_code"), true);
  FocusKit::grab(code_field);
}

// ----- The wait

void OnlineScreen::update(double) {
  if (!_session) return updates(false);
  _session->poll();
  _follow();
}

void OnlineScreen::_follow() {
  const bool cancelling = _cancelled_at >= 0;
  if (_session->matched) return _hand_over();
  if (!_session->failure.empty()) {
    if (_only_back) {
      // The menu shows how the match ended. When the server doesn't know, as after a restart, the menu shows this text.
      if (_session->failure_code == "no_match" && Economy::last_match.empty())
        Economy::last_match = {{"text", _session->failure}};
      return void(cancelled());
    }
    const bool sign_in_again = _session->failure_code == "auth_invalid" && !_anonymous;
    _end_wait(cancelling ? "" : _session->failure, true);
    if (sign_in_again) _restore(tr("online.session_ended_signing_again"));
    return;
  }
  if (!_session->queue_result.empty()) {
    const bool left = cancelling || _session->queue_result == "left";
    return _end_wait(left ? "" : tr("online.no_opponent_was_found_try"), true);
  }
  if (cancelling && steady_ms() - _cancelled_at > CANCEL_WAIT_MSEC) return _end_wait();
  if (!_session->queued || cancelling) return;
  if (_session->mode() == Protocol::MODE_CREATE && !_session->code.empty() && room_code->code() != _session->code) {
    show_room_code(_session->code);
    FocusKit::grab(copy_button);
  }
  show_search(_session->mode(), static_cast<double>(steady_ms() - _wait_began) / 1000);
}

void OnlineScreen::show_search(std::string_view mode, double seconds) {
  if (!std::exchange(_waiting, true)) _refresh();
  const std::string text = mode == Protocol::MODE_CREATE ? tr("online.waiting_friend")
                           : mode == Protocol::MODE_RANKED
                               ? tr("ranked.searching")
                               : tr("online.searching_board_s", BoardLayout::display_name(MatchConfig::saved_board()));
  _show_status(text + "  " + elapsed_text(seconds));
  _ring->show_time(seconds);
  if (mode == Protocol::MODE_RANKED) _ring->show_rank();
  if (UIMotion::enabled())
    status_label->set_alpha(0.55f + 0.45f * (0.5f + 0.5f * static_cast<float>(std::sin(steady_ms() / 320.0))));
}

void OnlineScreen::_hand_over() {
  const ConquestNode* rival = ConquestPath::node(_session->challenge());
  const std::string mode = _session->mode();
  NextMatch match{.kind = NextMatch::Kind::online, .session = std::exchange(_session, nullptr)};
  if (rival) {  // sits opposite, on the second seat
    match.names[1] = tr(ConquestPath::text_key(*rival, "name"));
    match.rival = ConquestPath::portrait_card(*rival);
  }
  if (mode == Protocol::MODE_TUTORIAL) match.names[1] = TutorialMatch::rival_name();
  NextMatch::set(std::move(match));
  updates(false);
  go(NextMatch::SCENE);
}

void OnlineScreen::_cancel() {
  if (!_session || _cancelled_at >= 0) return;
  if (!_session->queued) return _end_wait();
  _cancelled_at = steady_ms();
  _session->leave_queue();
  _refresh();
  _show_status(tr("online.cancelling"));
}

void OnlineScreen::_end_wait(const std::string& text, bool error) {
  if (!_session) return;
  const std::string shown = text;    // copied, since it may be the session's own
  if (text.empty()) _again.reset();  // the player has canceled
  const bool mistyped = _session->failure_code == "bad_code";
  std::exchange(_session, nullptr)->close();
  _cancelled_at = -1;
  _waiting = false;
  room_code->show_code("");
  _refresh();
  Stage::get().end_double_press();
  _show_status(shown, error);
  FocusKit::grab(mistyped ? static_cast<Control*>(code_field) : quick_button);
}

}  // namespace qm
