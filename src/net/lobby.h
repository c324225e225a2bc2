// The waiting room of a match server: a queue that pairs players, and private rooms that a friend joins by a short
// code. `tick` advances its clock, and `take_events` gives what happened since. Screens use its two functions for room
// codes.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/random.h"
#include "core/battle/board_layout.h"

namespace qm {

struct WantedMatch {
  std::string board = std::string(BoardLayout::DEFAULT_ID);
  std::string queue = "quick";
  double rating = 0;  // counts in the ranked queue
};

class Lobby {
 public:
  static constexpr double QUEUE_SECONDS = 120, CODE_SECONDS = 600, REFRESH_SECONDS = 5, TOMBSTONE_SECONDS = 600;
  static constexpr size_t CODE_LENGTH = 5;
  static constexpr std::string_view CODE_ALPHABET = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";  // none that look alike
  static constexpr std::string_view QUICK = "quick", RANKED = "ranked";

  // Room codes
  static std::string normalize_code(std::string_view typed);
  static bool is_code(std::string_view code);

  using Handle = int64_t;  // the owner's value for a player's connection
  static constexpr Handle NOBODY = 0;
  struct Entry {      // a waiting player
    std::string key;  // one player waits once
    Handle handle = NOBODY;
    WantedMatch data;
    double since = 0;  // the lobby's clock then
    std::string code;  // of the room that it hosts
  };
  struct Happened {
    enum class Kind { queued, code, paired, timeout, expired } kind;
    Handle handle = NOBODY;
    int position = 0;  // in the queue, from 1
    double waited = 0;
    std::string code;
    double expires_in = 0;
    Entry first, second;  // paired; in a room the host is the first
  };

  Lobby();
  double queue_seconds = QUEUE_SECONDS, code_seconds = CODE_SECONDS;
  std::function<bool(const Entry&, const Entry&)> compatible;  // who may meet; same_queue unless it is replaced

  // Players. A refusal is an error code of the protocol.
  std::string enqueue(const std::string& key, Handle handle, const WantedMatch& data = {});
  std::string create(const std::string& key, Handle handle, const WantedMatch& data = {});  // the code; empty: no room
  std::string join(std::string_view code, const std::string& key, Handle handle, const WantedMatch& data = {});
  bool leave(Handle handle);

  void tick(double seconds);
  std::vector<Happened> take_events();

  // Queries
  bool is_waiting(const std::string& key) const { return handle_of(key) != NOBODY; }
  Handle handle_of(const std::string& key) const;
  int position_of(Handle handle) const;  // among players who want the same match; 0: not in the queue
  std::string code_of(Handle handle) const;
  size_t queue_size() const { return _queue.size(); }
  size_t room_count() const { return _rooms.size(); }
  bool same_queue(const Entry& a, const Entry& b) const;
  double rating_tolerance(double waited) const;  // the largest gap in ratings after so many seconds

 private:
  struct Tombstone {  // a code that stays reserved
    std::string reason;
    double until;
  };
  void _pair_queue();
  void _bury(const std::string& code, std::string_view reason);
  void _tell_place(const Entry& entry);

  struct {
    double base, step, step_ms, any_after_ms;
  } _ranked;
  Rng _rng = Rng::random();
  double _now = 0, _next_refresh = REFRESH_SECONDS;
  std::vector<Entry> _queue;  // oldest first
  std::map<std::string, Entry> _rooms;
  std::map<std::string, Tombstone> _tombstones;
  std::vector<Happened> _events;
};

}  // namespace qm
