// The messages between a match server and its clients. A message is one JSON object with a "kind", sent as one text
// frame. Both ends write messages with the builders and `encode`; the client reads with `decode`, the server with
// `decode_request`. A message that breaks the rules below is refused as a whole: reading it gives an empty record.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/battle/board_layout.h"
#include "core/battle/order.h"
#include "core/catalogue/characters.h"
#include "core/player/board_skins.h"
#include "core/player/card_look.h"
#include "core/player/cosmetics.h"
#include "core/player/deck_records.h"
#include "core/versions.h"

namespace qm {

class Protocol {
 public:
  static constexpr int VERSION = 4;
  static constexpr std::string_view MIN_CLIENT_VERSION = "0.1.0";

  // Kinds: from the client, then from the server
  static constexpr std::string_view HELLO = "hello", QUEUE_LEAVE = "queue_leave", ORDER = "order", CANCEL = "cancel",
                                    RETARGET = "retarget", EVOLVE = "evolve", ASSIGN = "assign", LOCK = "lock",
                                    MULLIGAN = "mulligan", FORFEIT = "forfeit", READY = "ready", PLAYED = "played",
                                    PONG = "pong";
  static constexpr std::string_view PING = "ping", QUEUED = "queued", ROOM_CODE = "room_code",
                                    QUEUE_TIMEOUT = "queue_timeout", QUEUE_LEFT = "queue_left", WELCOME = "welcome",
                                    MATCH_START = "match_start", STATE = "state", EVENTS = "events", PLAY = "play",
                                    GO = "go", ERROR = "error", GAME_OVER = "game_over", RIVAL_STATUS = "rival_status";
  static constexpr std::array CLIENT_KINDS = {HELLO, QUEUE_LEAVE, ORDER,   CANCEL, RETARGET, EVOLVE, ASSIGN,
                                              LOCK,  MULLIGAN,    FORFEIT, READY,  PLAYED,   PONG};
  static constexpr std::array SERVER_KINDS = {PING,    QUEUED,      ROOM_CODE, QUEUE_TIMEOUT, QUEUE_LEFT,
                                              WELCOME, MATCH_START, STATE,     EVENTS,        PLAY,
                                              GO,      ERROR,       GAME_OVER, RIVAL_STATUS};
  static bool is_client_kind(std::string_view kind) { return contains(CLIENT_KINDS, kind); }
  static bool is_server_kind(std::string_view kind) { return contains(SERVER_KINDS, kind); }

  // The match that a player asks for
  static constexpr std::string_view MODE_QUICK = "quick", MODE_CREATE = "create", MODE_JOIN = "join", MODE_PVE = "pve",
                                    MODE_TUTORIAL = "tutorial", MODE_RANKED = "ranked";
  static constexpr std::array MODES = {MODE_QUICK, MODE_CREATE, MODE_JOIN, MODE_PVE, MODE_TUTORIAL, MODE_RANKED};

  static constexpr std::string_view RIVAL_CONNECTED = "connected", RIVAL_DISCONNECTED = "disconnected";

  // Limits
  static constexpr size_t MAX_MESSAGE_BYTES = 4 * 1024 * 1024;
  static constexpr int64_t MAX_EXPANDED = 8 * int64_t{MAX_MESSAGE_BYTES};  // weight of a message's unpacked snapshots
  static constexpr size_t MAX_TOKEN_LENGTH = 4096;
  static constexpr size_t MAX_EQUIPMENT = 50;
  static constexpr size_t MAX_COSMETICS = 4;
  static constexpr size_t MAX_NAME_LENGTH = 64;
  static constexpr size_t MAX_CODE_LENGTH = 16;
  static constexpr size_t MAX_PAYMENT_COLORS = 8;
  static constexpr size_t MAX_GAIN_COLORS = 16;
  static constexpr size_t MAX_ASSIGNED_COLORS = 256;

  // Messages of the client
  struct Hello {
    std::string token;
    std::vector<std::string> deck;  // card names
    bool resume = false;
    std::string mode = std::string(MODE_QUICK);
    std::string code;  // of a room, or the id of a challenge
    Equipment equipment;
    std::string board = std::string(BoardLayout::DEFAULT_ID);
    WornCosmetics cosmetics;
    SharedLooks looks;
    Loadout loadout;
    std::string board_skin = std::string(BoardSkins::NONE);
    bool only_back = false;  // return to a running match; without one the answer is "no_match"
  };
  static Json hello(const Hello& fields);  // leaves out default values
  static Json queue_leave() { return _message(QUEUE_LEAVE); }
  static Json order(int hand_index, int slot, int target_side = -1, const Payment& payment = {},
                    const GainColors& gain_colors = {});
  static Json cancel(int order_index) { return {{"kind", CANCEL}, {"order_index", order_index}}; }
  static Json retarget(int order_index, int slot, int target_side = -1, const Payment& payment = {},
                       const GainColors& gain_colors = {});
  static Json evolve(int slot, std::string_view route_id, const Payment& payment = {});
  static Json assign(const GainColors& colors);
  static Json lock() { return _message(LOCK); }
  static Json mulligan(const std::vector<int>& hand_indices) {
    return {{"kind", MULLIGAN}, {"hand_indices", hand_indices}};
  }
  static Json forfeit() { return _message(FORFEIT); }
  static Json ready(int turn) { return {{"kind", READY}, {"turn", turn}}; }
  static Json played(int turn) { return {{"kind", PLAYED}, {"turn", turn}}; }
  static Json pong() { return _message(PONG); }

  // Messages of the server
  static Json ping(double every) { return {{"kind", PING}, {"every", every}}; }
  static Json queued(int position, double waited) {
    return {{"kind", QUEUED}, {"position", position}, {"waited", waited}};
  }
  static Json room_code(std::string_view code, double expires_in) {
    return {{"kind", ROOM_CODE}, {"code", code}, {"expires_in", expires_in}};
  }
  static Json queue_timeout() { return _message(QUEUE_TIMEOUT); }
  static Json queue_left() { return _message(QUEUE_LEFT); }
  static Json welcome(int seat);
  static Json match_start(int seat, Json view);
  static Json resync(int seat, Json view, double seconds_left, int barrier_turn, bool locked);
  static Json state(Json view) { return {{"kind", STATE}, {"view", std::move(view)}}; }
  static Json events(Json events, Json view, int turn = -1);
  static Json play(int turn) { return {{"kind", PLAY}, {"turn", turn}}; }
  static Json go(Json view, double seconds_left) {
    return {{"kind", GO}, {"view", std::move(view)}, {"seconds_left", seconds_left}};
  }
  static Json error(std::string_view code, std::string_view text_key);  // or a finished text
  static Json game_over(int winner) { return {{"kind", GAME_OVER}, {"winner", winner}}; }
  static Json rival_status(std::string_view state, double seconds_left) {
    return {{"kind", RIVAL_STATUS}, {"state", state}, {"seconds_left", seconds_left}};
  }

  // Texts. A turn repeats nearly the same board in every event, so an "events" message carries the first snapshot in
  // full and only the differences of later ones (protocol_snapshots.cpp).
  static std::string encode(const Json& message);  // empty when it is no message
  static Json decode(std::string_view text);
  static Json decode_request(std::string_view text);  // of a client

  // Packing, for callers that already know what has changed
  static constexpr std::string_view SAME = "=same", CHANGED = "~changed", GONE = "~gone";
  static Json pack_part(const Json& entry, const Json& previous);
  static int64_t weight(const Json& value, int64_t enough = MAX_EXPANDED);  // stops counting beyond `enough`

 private:
  static Json _message(std::string_view kind) { return {{"kind", kind}}; }
  static Json _read(std::string_view text);  // a valid message of either side, its snapshots still packed
  static Json _pack_snapshots(const Json& events);
  static Json _pack_row(const Json& row, const Json& previous);
  static Json _last_snapshot_only(const Json& events, bool everywhere);
  static bool _readable(const std::string& text);
  static bool _is_snapshot(const Json* snap);
  static bool _unpack_snapshots(Json& events);
  static bool _unpack_row(Json& row, const Json& previous, int64_t& budget);
};

}  // namespace qm
