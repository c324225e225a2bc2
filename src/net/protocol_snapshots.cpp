// How the snapshots of a turn's events are sent: the first one whole, every later one as its differences from the one
// before.

#include <algorithm>

#include "base/text.h"
#include "net/protocol.h"

namespace qm {

namespace {

constexpr const char* SNAP = "snap";

const Json& row_at(const Json& rows, size_t index) {
  static const Json EMPTY = Json::array();
  return index < rows.size() ? rows[index] : EMPTY;
}

}  // namespace

bool Protocol::_is_snapshot(const Json* snap) {
  if (!snap || !snap->is_object()) return false;
  const Json *units = find(*snap, "units"), *players = find(*snap, "players");
  return units && units->is_array() && players && players->is_array() &&
         std::all_of(units->begin(), units->end(), [](const Json& row) { return row.is_array(); });
}

// Packing

Json Protocol::pack_part(const Json& entry, const Json& previous) {
  if (entry.type() != previous.type()) return entry;
  if (same_json(entry, previous)) return SAME;
  if (!entry.is_object()) return entry;
  Json changed = Json::object(), gone = Json::array();
  for (const auto& [name, value] : entry.items()) {
    const Json* before = find(previous, name);
    if (!before || !same_json(value, *before)) changed[name] = value;
  }
  for (const auto& [name, value] : previous.items())
    if (!find(entry, name)) gone.push_back(name);
  return {{std::string(CHANGED), std::move(changed)}, {std::string(GONE), std::move(gone)}};
}

Json Protocol::_pack_row(const Json& row, const Json& previous) {
  Json packed = Json::array();
  for (size_t i = 0; i < row.size(); ++i)
    packed.push_back(i < previous.size() ? pack_part(row[i], previous[i]) : row[i]);
  return packed;
}

Json Protocol::_pack_snapshots(const Json& events) {
  Json packed = events;
  const Json* previous = nullptr;
  for (size_t i = 0; i < events.size(); ++i) {
    const Json* snap = find(events[i], SNAP);
    if (!_is_snapshot(snap)) continue;
    if (previous) {
      Json& changes = packed[i][SNAP];
      for (size_t row = 0; row < (*snap)["units"].size(); ++row)
        changes["units"][row] = _pack_row((*snap)["units"][row], row_at((*previous)["units"], row));
      changes["players"] = _pack_row((*snap)["players"], (*previous)["players"]);
    }
    previous = snap;
  }
  return packed;
}

// With `everywhere`, puts the last snapshot in place of all others; else removes the others.
Json Protocol::_last_snapshot_only(const Json& events, bool everywhere) {
  Json changed = events;
  const Json* last = nullptr;
  for (size_t i = events.size(); i-- > 0;) {
    const Json* snap = find(events[i], SNAP);
    if (!snap) continue;
    if (!last)
      last = snap;
    else if (everywhere)
      changed[i][SNAP] = *last;
    else
      changed[i].erase(SNAP);
  }
  return changed;
}

bool Protocol::_readable(const std::string& text) {
  if (text.size() > MAX_MESSAGE_BYTES) return false;
  Json message = parse_json(text);
  return _unpack_snapshots(message["events"]);
}

// Unpacking. A short message must not grow without bound: everything unpacked is weighed.

int64_t Protocol::weight(const Json& value, int64_t enough) {
  int64_t total = 8;
  if (value.is_string()) return total + static_cast<int64_t>(length(value.get_ref<const std::string&>()));
  const auto add = [&](const Json& child) { return (total += weight(child, enough - total)) <= enough; };
  if (value.is_array()) {
    for (const Json& child : value)
      if (!add(child)) break;
  } else if (value.is_object()) {
    for (const auto& [name, child] : value.get_ref<const Json::object_t&>()) {
      total += 8 + static_cast<int64_t>(length(name));
      if (!add(child)) break;
    }
  }
  return total;
}

bool Protocol::_unpack_row(Json& row, const Json& previous, int64_t& budget) {
  for (size_t i = 0; i < row.size(); ++i) {
    Json& entry = row[i];
    if (entry == SAME) {
      if (i >= previous.size()) return false;
      entry = previous[i];
    } else if (const Json* changed = find(entry, CHANGED)) {
      const Json* gone = find(entry, GONE);
      if (i >= previous.size() || !previous[i].is_object() || !changed->is_object() || !gone || !gone->is_array())
        return false;
      Json whole = previous[i];
      for (const Json& name : *gone)
        if (name.is_string()) whole.erase(name.get<std::string>());
      for (const auto& [name, value] : changed->items()) whole[name] = value;
      entry = std::move(whole);
    }
    budget -= weight(entry, budget);
    if (budget < 0) return false;
  }
  return true;
}

bool Protocol::_unpack_snapshots(Json& events) {
  int64_t budget = MAX_EXPANDED;
  const Json nothing = {{"units", Json::array()}, {"players", Json::array()}};
  const Json* previous = &nothing;
  for (Json& event : events) {
    if (!_is_snapshot(find(event, SNAP))) continue;
    Json& snap = event[SNAP];
    for (size_t row = 0; row < snap["units"].size(); ++row)
      if (!_unpack_row(snap["units"][row], row_at((*previous)["units"], row), budget)) return false;
    if (!_unpack_row(snap["players"], (*previous)["players"], budget)) return false;
    previous = &snap;
  }
  return true;
}

}  // namespace qm
