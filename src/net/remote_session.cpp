// The connection to the game server: signing in, waiting for a match, silence, coming back, leaving.
#include "net/remote_session.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "base/clock.h"
#include "base/config_file.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"

namespace qm {

namespace {

constexpr struct {
  std::string_view code, key;
} ERROR_TEXTS[] = {
    {"no_match", "server.there_no_match_come_back"},
    {"already_connected", "server.account_already_connected_match"},
    {"version", "net.game_version_cannot_play_server"},
    {"client_outdated", "net.game_out_date_update_game"},
    {"bad_message", "net.server_did_not_accept_message"},
    {"phase", "net.action_not_available_right_now"},
    {"finished", "server.match_over"},
    {"auth_invalid", "server.session_not_valid_sign_again"},
    {"auth_unavailable", "server.account_service_not_available_try"},
    {"bad_code", "server.room_code_does_not_exist"},
    {"room_full", "server.room_already_started_match"},
    {"room_expired", "server.room_no_longer_open"},
    {"already_in_match", "server.you_already_match"},
    {"bad_equipment", "net.deck_s_equipment_not_valid"},
    {"bad_loadout", "net.deck_s_character_not_valid"},
    {"bad_board", "server.unknown_board"},
};

int64_t ms(double seconds) { return static_cast<int64_t>(seconds * 1000); }

// Names the player of a running match in the settings, so that the way back survives a crash and leads nobody else who
// shares the device.
void note_match(bool runs) {
  const Json player = runs ? Json(Economy::account_id()) : Json(false);
  if (read_setting(Settings::path(), "online", "in_match", false) != player)
    write_setting(Settings::path(), "online", "in_match", player);
}

}  // namespace

std::string RemoteSession::localized_error(const Json& error) {
  const std::string code = get_text(error, "code");
  for (const auto& known : ERROR_TEXTS)
    if (known.code == code) return tr(known.key);
  return I18n::translate_english(get_text(error, "text"));
}

double RemoteSession::backoff_seconds(int attempt) {
  return BACKOFF_SECONDS[static_cast<size_t>(std::clamp<int>(attempt - 1, 0, BACKOFF_SECONDS.size() - 1))];
}

// What the player brings

std::string RemoteSession::guest_token() {
  const std::string file = user_path(GUEST_FILE);
  const Json known = read_setting(file, "guest", "id");
  if (known.is_string() && known != "") return known;
  const std::string token = "guest-" + to_hex(random_bytes(12));
  write_setting(file, "guest", "id", token);
  return token;
}

Protocol::Hello RemoteSession::own_hello(std::string token, std::string_view mode, std::string code) {
  const MatchDeck deck = DeckStore::match_deck();
  Protocol::Hello hello;
  hello.token = std::move(token);
  hello.mode = mode;
  hello.code = std::move(code);
  for (CardRef card : deck.cards) hello.deck.push_back(card->name);
  for (const auto& [unit, module] : deck.equipment) hello.equipment[unit] = module->name;
  hello.loadout = deck.loadout;
  hello.board = MatchConfig::saved_board();
  hello.cosmetics = MatchConfig::my_cosmetics();
  hello.looks = CardLook::shared_for(hello.deck);
  hello.board_skin = BoardSkins::shared(BoardSkins::saved());
  return hello;
}

// The connection

bool RemoteSession::connect_to_server(const std::string& url, Protocol::Hello hello) {
  _url = url;
  _hello = std::move(hello);
  code = _hello.code;
  _connect_began = steady_ms();
  _greeted = _closed = false;
  if (_socket.connect(_url)) return true;
  _closed = true;
  failure = tr("net.could_not_connect_server");
  return false;
}

void RemoteSession::send(const Json& message) {
  if (std::string text = Protocol::encode(message); !text.empty()) _socket.send(std::move(text));
}

void RemoteSession::_greet() {
  Protocol::Hello hello = _hello;
  hello.resume = _retry.has_value();
  if (token_refresher)
    if (std::string token = token_refresher(); !token.empty()) hello.token = std::move(token);
  if (!hello.resume) _hello.token = hello.token;  // the match accepts it on a return, even expired
  send(Protocol::hello(hello));
  _greeted = true;
  _heartbeat.reset();
  _heartbeat.dead_after = silence_seconds;
  _last_check = steady_ms();
}

void RemoteSession::poll() {
  const int64_t now = steady_ms();
  if (_retry && _retry->waiting) {
    if (now > _retry->deadline) return _give_up(tr("net.could_not_reconnect_match"));
    if (now >= _retry->next) _try_again();
    return;
  }
  _socket.poll();
  if (_socket.state() == WebSocket::State::open && !_greeted) _greet();
  while (const std::optional<std::string> text = _socket.receive()) {
    _heard = true;
    take_text(*text);
  }
  if (_closed) return;
  if (_socket.state() == WebSocket::State::open) return _watch_silence();
  if (_socket.state() == WebSocket::State::closed) {
    const std::string reason = _socket.close_reason();
    return _connection_ended(reason.empty() ? tr("net.connection_server_was_lost") : reason,
                             _greeted ? "net.server_closed_connection" : "net.could_not_connect_server");
  }
  if (now - _connect_began > ms(CONNECT_SECONDS)) _socket.close();  // the next poll deals with it
}

void RemoteSession::_watch_silence() {
  const int64_t now = steady_ms();
  const double passed = std::max<int64_t>(0, now - std::exchange(_last_check, now)) / 1000.0;
  const Heartbeat::Verdict verdict = _heartbeat.tick(passed, std::exchange(_heard, false));
  if (verdict != Heartbeat::Verdict::DEAD || _leaving || ended || over_received) return;
  _socket.close();
  _heartbeat.reset();
  _connection_ended(tr("net.server_stopped_answering"), "net.server_stopped_answering");
}

void RemoteSession::_connection_ended(const std::string& reason, std::string_view failure_key) {
  _closed = true;
  if (_retry) return _attempt_failed();
  if (_may_reconnect()) return _start_reconnecting();
  Update closed{Update::Kind::closed};
  closed.text = reason;
  _queue(std::move(closed));
  if (!matched && failure.empty() && queue_result.empty()) failure = tr(failure_key);
}

// Coming back to a match

bool RemoteSession::_may_reconnect() const {
  return auto_reconnect && !_leaving && reconnect_window > 0 && matched && !ended && !over_received;
}

void RemoteSession::_start_reconnecting() {
  const int64_t now = steady_ms();
  _retry = Retry{0, true, now + ms(backoff_seconds(1)), now + ms(reconnect_window)};
  is_reconnecting = true;
  Update update{Update::Kind::reconnecting};
  update.seconds_left = reconnect_window;
  _queue(std::move(update));
}

void RemoteSession::_try_again() {
  const int64_t now = steady_ms();
  ++_retry->attempt;
  _retry->waiting = false;
  _greeted = _closed = _heard = false;
  _connect_began = now;
  Update update{Update::Kind::reconnecting};
  update.attempt = _retry->attempt;
  update.seconds_left = std::max<int64_t>(0, _retry->deadline - now) / 1000.0;
  _queue(std::move(update));
  if (!_socket.connect(_url)) _attempt_failed();
}

void RemoteSession::_attempt_failed() {
  const int64_t now = steady_ms();
  if (now > _retry->deadline) return _give_up(tr("net.could_not_reconnect_match"));
  _retry->waiting = true;
  _retry->next = now + ms(backoff_seconds(_retry->attempt + 1));
}

void RemoteSession::_give_up(const std::string& reason) {
  _retry.reset();
  is_reconnecting = false;
  _closed = true;
  _socket.close();
  Update closed{Update::Kind::closed};
  closed.text = reason;
  _queue(std::move(closed));
}

void RemoteSession::nudge() {
  if (_retry && _retry->waiting) _retry->next = steady_ms();
}

bool RemoteSession::left_a_match() {
  return read_setting(Settings::path(), "online", "in_match") == Json(Economy::account_id());
}

bool RemoteSession::knows_end(std::string_view match) {
  return read_setting(Settings::path(), "online", "known_end") == Json(match);
}
void RemoteSession::_know_end() {
  note_match(false);  // closing the game at the result is not leaving a match
  if (!_match.empty()) write_setting(Settings::path(), "online", "known_end", _match);
}

void RemoteSession::close() {
  const bool played_elsewhere =
      std::any_of(errors.begin(), errors.end(), [](const Error& error) { return error.code == "already_connected"; });
  if (!std::exchange(_leaving, true) && !played_elsewhere) note_match(false);
  _retry.reset();
  if (matched && !ended && !over_received && _socket.state() == WebSocket::State::open) {
    constexpr int PAUSE_MS = 5;
    send(Protocol::forfeit());
    _know_end();
    for (int waited = 0; waited < CLOSE_WAIT_MSEC; waited += PAUSE_MS) {
      poll();
      if (over_received || _socket.state() != WebSocket::State::open) break;
      std::this_thread::sleep_for(std::chrono::milliseconds(PAUSE_MS));
    }
  }
  interrupt();
}

void RemoteSession::interrupt() {
  _leaving = true;
  _retry.reset();
  is_reconnecting = false;
  _closed = true;
  _socket.close();
}

// Messages from the server

void RemoteSession::take_text(std::string_view text) {
  const Json message = Protocol::decode(text);
  const std::string kind = get_text(message, "kind");
  if (kind.empty()) {
    QM_WARN(fill("unreadable message from the server (%d characters)", {length(text)}));
    Update error{Update::Kind::error};
    error.code = "unreadable_message";
    error.text = tr("net.unreadable_message");
    errors.push_back({error.code, error.text});
    return _queue(std::move(error));
  }
  if (kind == Protocol::PING) {
    _heartbeat.dead_after = std::max(silence_seconds, 3 * get_real(message, "every"));
    ++pings;
    return send(Protocol::pong());
  }
  if (kind == Protocol::QUEUED) {
    queued = true;
    queue_position = static_cast<int>(get_int(message, "position"));
    queue_waited = get_real(message, "waited");
  } else if (kind == Protocol::ROOM_CODE) {
    queued = true;
    code = get_text(message, "code");
    code_expires_in = get_real(message, "expires_in");
  } else if (kind == Protocol::QUEUE_TIMEOUT || kind == Protocol::QUEUE_LEFT) {
    queued = false;
    queue_result = kind == Protocol::QUEUE_LEFT ? "left" : "timeout";
  } else if (kind == Protocol::ERROR) {
    _take_error(message);
  } else {
    _take_match_message(message, kind);
  }
}

void RemoteSession::_take_error(const Json& message) {
  Update error{Update::Kind::error};
  error.code = get_text(message, "code");
  error.text = localized_error(message);
  if (_retry && (error.code == "already_connected" || error.code == "auth_unavailable")) return;  // keeps trying
  errors.push_back({error.code, error.text});
  if (_retry) return _give_up(error.text);
  if (matched && error.code == "already_connected")
    return _give_up(error.text);  // another device has taken the match over
  if (!matched && failure.empty()) failure = error.text;
  if (!matched && failure_code.empty()) failure_code = error.code;
  _queue(std::move(error));
}

void RemoteSession::_take_match_start(const Json& message) {
  const bool resumed = matched && get_bool(message, "resume");
  Update update{resumed ? Update::Kind::resync : Update::Kind::start};
  update.view = get_record(message, "view");
  update.phase = get_text(message, "phase");
  update.seconds_left = get_real(message, "seconds_left");
  update.barrier_turn = static_cast<int>(get_int(message, "barrier_turn", -1));
  update.locked = get_bool(message, "locked");
  update.received_msec = steady_ms();
  matched = true;
  note_match(true);
  queued = false;
  if (const std::string mode = get_text(message, "mode"); !mode.empty())
    _hello.mode = mode, _hello.code = get_text(message, "code"), _match = get_text(message, "match");
  _queue(std::move(update));
  if (!resumed) return;
  _retry.reset();
  is_reconnecting = false;
  _queue({Update::Kind::reconnected});
}

}  // namespace qm
