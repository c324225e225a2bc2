// A match that runs on a game server. The online screen connects it and polls it until a player is found; the battle
// screen then polls it every frame, takes its updates one by one and applies each when it is ready for it. Until then
// `state`, the mirror of the match, stays as it was: a turn is shown on the old board.
//
//   session->connect_to_server(url, hello);
//   each frame:  session->poll();
//   while (session->has_updates()) { Update update = session->take_update(); ...; session->apply_update(update); }
#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/web_socket.h"
#include "net/heartbeat.h"
#include "net/match_session.h"
#include "net/protocol.h"

namespace qm {

class RemoteSession : public MatchSession {
 public:
  static constexpr double CONNECT_SECONDS = 8, RECONNECT_WINDOW = 60, SILENCE_SECONDS = 30;
  static constexpr int CLOSE_WAIT_MSEC = 300;
  static constexpr std::array<double, 4> BACKOFF_SECONDS = {1, 2, 4, 8};
  static constexpr std::string_view GUEST_FILE = "guest.cfg";  // in the user folder

  // What the player brings
  static std::string guest_token();  // names a player without an account; drawn once
  static Protocol::Hello own_hello(std::string token, std::string_view mode = Protocol::MODE_QUICK,
                                   std::string code = "");  // with the next match's deck, equipment and looks

  // The connection (remote_session.cpp)
  bool connect_to_server(const std::string& url, Protocol::Hello hello);  // false: `failure` tells why
  void poll();
  void leave_queue() { send(Protocol::queue_leave()); }
  void nudge();                // tries to reconnect at once
  void close();                // forfeits the match and leaves; takes at most CLOSE_WAIT_MSEC
  void interrupt();            // leaves as the program ends; the match can be resumed
  static bool left_a_match();  // whether an earlier run of the program ended during this player's match
  // Whether the player saw the end of the match with this id on this device, or gave it up.
  static bool knows_end(std::string_view match);
  bool is_closed() const { return !is_reconnecting && _socket.state() == WebSocket::State::closed; }
  void send(const Json& message);
  void take_text(std::string_view text);  // one message of the server
  static double backoff_seconds(int attempt);
  static std::string localized_error(const Json& error);

  std::function<std::string()> token_refresher;  // a newer access token for each hello, or nothing
  double reconnect_window = RECONNECT_WINDOW;    // 0: never
  double silence_seconds = SILENCE_SECONDS;
  bool auto_reconnect = true;

  // Waiting for a match
  std::string mode() const { return _hello.mode; }  // once matched, that of the match
  std::string challenge() const { return mode() == Protocol::MODE_PVE ? _hello.code : ""; }
  std::string code;            // of the room that the server opened
  double code_expires_in = 0;  // seconds
  bool queued = false;         // in a queue or a room
  int queue_position = 0;
  double queue_waited = 0;
  std::string queue_result;           // "timeout" or "left" after waiting without a match
  std::string failure, failure_code;  // why there will be no match: the text, and the server's code
  struct Error {
    std::string code, text;
  };
  std::vector<Error> errors;  // all that were received

  // The match (remote_match.cpp)
  int seat = -1;
  std::string phase;  // as the server names it: "mulligan", "planning", "playback", "over"
  std::string server_balance_version;
  bool matched = false;  // the server has started a match
  bool started = false;  // the first view of the match is applied
  bool ended = false;
  bool over_received = false;
  int play_turn = -1;      // the last turn that may be played back
  bool auto_play = false;  // sends `ready` and `played` by itself
  bool is_reconnecting = false;
  std::string rival_state = std::string(Protocol::RIVAL_CONNECTED);
  double rival_seconds_left = 0;  // left for a disconnected rival
  int pings = 0;
  int rival_seat() const { return seat < 0 ? -1 : 1 - seat; }
  bool is_locking() const { return !_requests.empty() && !_requests.back().apply; }  // the lock-in has no answer yet
  std::string notice;  // tells what the server refused or heard too late; the screen takes it after each update

  struct Update {
    enum class Kind { none, start, state, events, go, resync, reconnecting, reconnected, rival, over, closed, error };
    Kind kind = Kind::none;
    Json view;
    std::string phase;  // empty: as before
    Events events;      // in the player's language
    int turn = -1;      // of events that both players watch together; -1: shown at once
    double seconds_left = 0;
    int64_t received_msec = 0;  // on the steady clock
    int barrier_turn = -1;
    bool locked = false;
    int attempt = 0;
    std::string state;  // the rival's
    int winner = 0;
    std::string code, text;  // of an error; why the connection ended
  };
  bool has_updates() const { return !_updates.empty(); }
  Update take_update();
  void apply_update(const Update& update);
  std::vector<Update> drain();  // takes and applies them all
  bool has_turn() const;        // the next update is a turn, for `resolve_turn` and the steps after it
  void begin_reveal();          // takes the player's orders off the board before they are shown
  void send_ready(int turn) { send(Protocol::ready(turn)); }
  void send_played(int turn) { send(Protocol::played(turn)); }

  // The session. An order shows on the mirror at once. The server hears of it when it has answered the one before, so
  // on a slow line too each order counts for the card that the player meant. All are for the player's own seat,
  // whatever `player` says.
  bool is_online() const override { return true; }
  Look look_for(int seat, CardRef card) const override;
  std::string mulligan(int player, const std::vector<int>& hand_indices) override;
  bool can_program(int player) const override;
  std::string validate_order(int player, int hand_index, int slot, int target_side, const Payment& payment,
                             const GainColors& gain_colors) const override;
  std::string program_order(int player, int hand_index, int slot, int target_side, const Payment& payment,
                            const GainColors& gain_colors) override;
  std::string validate_evolution(int player, int slot, std::string_view route_id,
                                 const Payment& payment) const override;
  std::string program_evolution(int player, int slot, std::string_view route_id, const Payment& payment) override;
  std::vector<EvolutionOption> evolution_options(int player, int slot) const override;
  bool cancel_order(int player, int order_index) override;
  std::string validate_retarget(int player, int order_index, int slot, int target_side, const Payment& payment,
                                const GainColors& gain_colors) const override;
  std::string retarget_order(int player, int order_index, int slot, int target_side, const Payment& payment,
                             const GainColors& gain_colors) override;
  int order_index_at(int player, int slot) const override;
  std::string validate_assignment(int player, const GainColors& colors) const override;
  std::string assign_essence(int player, const GainColors& colors) override;
  bool lock_in(int player) override;
  bool both_locked() const override { return state && state->both_locked(); }
  Events resolve_turn() override;
  bool may_show_turn() const override { return play_turn >= _turn.turn || over_received || is_closed(); }
  void turn_was_shown() override;
  Events start_turn() override { return std::move(_turn.events); }
  Events forfeit(int player) override;
  bool is_over() const override { return ended || (state && state->is_over()); }
  bool is_decided() const override {
    return is_over() || get_int(_turn.view, "winner", BattleState::NO_WINNER) != BattleState::NO_WINNER;
  }
  SnapshotRef snapshot() const override { return state ? state->snapshot() : nullptr; }

 protected:
  bool _answers_for(int player) const override { return _has_seat(player) && player == seat; }

  WebSocket _socket;
  std::string _url;

 private:
  // The connection
  void _greet();
  void _watch_silence();
  void _connection_ended(const std::string& reason, std::string_view failure_key);
  bool _may_reconnect() const;
  void _start_reconnecting();
  void _try_again();
  void _attempt_failed();
  void _give_up(const std::string& reason);
  void _take_match_start(const Json& message);
  void _take_error(const Json& message);
  void _take_match_message(const Json& message, std::string_view kind);

  Heartbeat _heartbeat{0, SILENCE_SECONDS};
  Protocol::Hello _hello;
  bool _greeted = false;  // on this socket
  bool _closed = true;    // the connection's end was handled
  bool _leaving = false, _heard = false;
  int64_t _connect_began = 0, _last_check = 0;  // milliseconds
  struct Retry {
    int attempt = 0;
    bool waiting = false;
    int64_t next = 0, deadline = 0;
  };
  std::optional<Retry> _retry;

  // The match
  void _mirror(const Json& view, const std::string& phase, bool resumed);
  void _end_match(int winner);
  void _know_end();
  // An order, a change to one, chosen colors, or the lock-in, which has nothing to apply
  struct Request {
    std::string about;  // the card's name
    // Changes the mirror and writes the message that asks the server for the same
    std::function<Refusal(Json& message)> apply = nullptr;
  };
  bool _plans() const;
  std::string _ask(Request request);
  void _take_answer(const PlayerState& before, bool same_turn, bool resumed);
  void _take_refusal(const Update& error);
  std::string _apply_requests(bool first_is_sent, std::vector<std::string> fallen = {});  // names what can't be done
  Events _events_from(const Json& message) const;
  void _queue(Update update) { _updates.push_back(std::move(update)); }
  const PlayerState& _own() const { return state->players[seat]; }
  int _order_count() const { return static_cast<int>(_own().orders.size()); }

  std::string _match;  // the match's id; empty from an older server
  std::deque<Update> _updates;
  Update _turn;                   // the turn being shown, with the events for `start_turn`
  std::deque<Request> _requests;  // without an answer; the first one is on its way
  PlayerState _told;              // the player's seat as the server showed it last
};

}  // namespace qm
