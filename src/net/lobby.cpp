/*
 * Brings two players together, either through a queue or through a room that one opens and the
 * other joins by its code. Results are gathered as events, which the caller collects with
 * `take_events`. Time is the sum of the seconds given to `tick`, so waiting times, expiry and the
 * widening of ratings stand still without it. A closed room leaves a tombstone that explains for a
 * while why its code no longer works.
 */
#include "net/lobby.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "base/text.h"
#include "core/player/progression_data.h"

namespace qm {

std::string Lobby::normalize_code(std::string_view typed) {
  return replace_all(replace_all(upper(trim(typed)), "-", ""), " ", "");
}

bool Lobby::is_code(std::string_view code) {
  return code.size() == CODE_LENGTH && code.find_first_not_of(CODE_ALPHABET) == std::string_view::npos;
}

Lobby::Lobby() : compatible([this](const Entry& a, const Entry& b) { return same_queue(a, b); }) {
  const Json& ranked = get_record(ProgressionData::config("ranked"), "queue");
  // The interval is at least 1 because `rating_tolerance` divides by it.
  _ranked = {get_real(ranked, "baseTolerance", 100), get_real(ranked, "widenStep", 100),
             std::max(1.0, get_real(ranked, "widenIntervalMs", 10000)), get_real(ranked, "dropFilterAfterMs", 60000)};
}

// Matching players

bool Lobby::same_queue(const Entry& a, const Entry& b) const {
  if (a.data.board != b.data.board || a.data.queue != b.data.queue) return false;
  if (a.data.queue != RANKED) return true;
  // The wider of the two tolerances counts, so a long wait also opens the match to an opponent who
  // has just arrived.
  const double allowed = std::max(rating_tolerance(_now - a.since), rating_tolerance(_now - b.since));
  return std::abs(a.data.rating - b.data.rating) <= allowed;
}

double Lobby::rating_tolerance(double waited) const {
  const double ms = waited * 1000;
  if (ms >= _ranked.any_after_ms) return std::numeric_limits<double>::infinity();
  // Grows in whole steps: with the default values, 25 seconds give 100 + 2 * 100 = 300, and from
  // 60 seconds on any rating will do.
  return _ranked.base + std::floor(ms / _ranked.step_ms) * _ranked.step;
}

// Pairs the longest-waiting player first, with the longest-waiting compatible one.
void Lobby::_pair_queue() {
  for (size_t i = 0; i < _queue.size();) {
    size_t other = i + 1;
    while (other < _queue.size() && !compatible(_queue[i], _queue[other])) ++other;
    if (other >= _queue.size()) {
      ++i;
      continue;
    }
    Happened paired{Happened::Kind::paired};
    paired.first = std::move(_queue[i]);
    paired.second = std::move(_queue[other]);
    // The later entry goes first, since erasing the earlier one would shift it. `i` then stays
    // put, because the next player has moved into that place.
    _queue.erase(_queue.begin() + static_cast<std::ptrdiff_t>(other));
    _queue.erase(_queue.begin() + static_cast<std::ptrdiff_t>(i));
    _events.push_back(std::move(paired));
  }
}

// Players

std::string Lobby::enqueue(const std::string& key, Handle handle, const WantedMatch& data) {
  if (is_waiting(key)) return "already_waiting";
  _queue.push_back({key, handle, data, _now, ""});
  // The entry must be in the queue already for its place to be found. Telling it before pairing
  // puts "queued" ahead of a possible "paired" event.
  _tell_place(_queue.back());
  _pair_queue();
  return {};
}

std::string Lobby::create(const std::string& key, Handle handle, const WantedMatch& data) {
  if (is_waiting(key)) return {};
  // Draws again while a code belongs to an open room or a tombstone. After 100 failures the result
  // is empty, as for a player who is already waiting, and no event is added.
  for (int attempt = 0; attempt < 100; ++attempt) {
    std::string code;
    for (size_t i = 0; i < CODE_LENGTH; ++i)
      code += CODE_ALPHABET[static_cast<size_t>(_rng.range(0, static_cast<int>(CODE_ALPHABET.size()) - 1))];
    if (_rooms.count(code) || _tombstones.count(code)) continue;
    _rooms[code] = {key, handle, data, _now, code};
    Happened opened{Happened::Kind::code, handle};
    opened.code = code;
    opened.expires_in = code_seconds;
    _events.push_back(std::move(opened));
    return code;
  }
  return {};
}

std::string Lobby::join(std::string_view typed, const std::string& key, Handle handle, const WantedMatch& data) {
  if (is_waiting(key)) return "already_waiting";
  const std::string code = normalize_code(typed);
  if (!is_code(code)) return "bad_code";
  const auto room = _rooms.find(code);
  if (room == _rooms.end()) {
    const auto closed = _tombstones.find(code);
    return closed == _tombstones.end() ? "bad_code" : closed->second.reason;
  }
  if (room->second.key == key) return "bad_code";
  Happened paired{Happened::Kind::paired};
  paired.code = code;
  // The host is moved out before the room is erased, and is always `first`; the joining player is
  // `second`.
  paired.first = std::move(room->second);
  paired.second = {key, handle, data, _now, ""};
  _rooms.erase(room);
  _bury(code, "room_full");
  _events.push_back(std::move(paired));
  return {};
}

// Looks in the queue, then among the rooms; false means the handle was in neither. No event is
// added.
bool Lobby::leave(Handle handle) {
  const auto waiting =
      std::find_if(_queue.begin(), _queue.end(), [&](const Entry& entry) { return entry.handle == handle; });
  if (waiting != _queue.end()) {
    _queue.erase(waiting);
    return true;
  }
  const std::string code = code_of(handle);
  if (code.empty()) return false;
  _rooms.erase(code);
  _bury(code, "room_expired");
  return true;
}

void Lobby::_bury(const std::string& code, std::string_view reason) {
  _tombstones[code] = {std::string(reason), _now + TOMBSTONE_SECONDS};
}

// Time

void Lobby::tick(double seconds) {
  _now += seconds;
  // Pairs before removing anyone, so a player whose time runs out in this tick still gets a last
  // chance.
  _pair_queue();
  std::erase_if(_queue, [&](const Entry& entry) {
    const bool over = _now - entry.since >= queue_seconds;
    if (over) _events.push_back({Happened::Kind::timeout, entry.handle});
    return over;
  });
  std::erase_if(_rooms, [&](const auto& room) {
    const auto& [code, host] = room;
    if (_now - host.since < code_seconds) return false;
    _bury(code, "room_expired");
    Happened expired{Happened::Kind::expired, host.handle};
    expired.code = code;
    _events.push_back(std::move(expired));
    return true;
  });
  // Until then `create` avoids the code and `join` answers with the stored reason.
  std::erase_if(_tombstones, [&](const auto& closed) { return _now >= closed.second.until; });
  if (_now < _next_refresh) return;
  _next_refresh = _now + REFRESH_SECONDS;
  for (const Entry& entry : _queue) _tell_place(entry);
}

void Lobby::_tell_place(const Entry& entry) {
  Happened queued{Happened::Kind::queued, entry.handle};
  queued.position = position_of(entry.handle);
  queued.waited = _now - entry.since;
  _events.push_back(std::move(queued));
}

// Leaves the list empty, so each event is handed out once.
std::vector<Lobby::Happened> Lobby::take_events() { return std::exchange(_events, {}); }

// Queries

Lobby::Handle Lobby::handle_of(const std::string& key) const {
  for (const Entry& entry : _queue)
    if (entry.key == key) return entry.handle;
  for (const auto& [code, host] : _rooms)
    if (host.key == key) return host.handle;
  return NOBODY;
}

int Lobby::position_of(Handle handle) const {
  const auto own =
      std::find_if(_queue.begin(), _queue.end(), [&](const Entry& entry) { return entry.handle == handle; });
  if (own == _queue.end()) return 0;
  // Counts only players ahead with the same board and queue, whatever their rating. Third in line
  // behind one such player and one on another board means place 2; 0 means not queued.
  return 1 + static_cast<int>(std::count_if(_queue.begin(), own, [&](const Entry& entry) {
           return entry.data.board == own->data.board && entry.data.queue == own->data.queue;
         }));
}

std::string Lobby::code_of(Handle handle) const {
  for (const auto& [code, host] : _rooms)
    if (host.handle == handle) return code;
  return {};
}

}  // namespace qm
