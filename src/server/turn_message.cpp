#include "server/turn_message.h"

#include "core/battle/seat_view.h"
#include "core/battle/unit_codec.h"
#include "net/protocol.h"

namespace qm {

namespace {

class Pictures {
 public:
  explicit Pictures(int viewer) : _viewer(viewer) {}

  Json next(const Snapshot& snap) {
    Json packed;
    for (int seat = 0; seat < 2; ++seat) {
      Json& row = packed["units"][seat] = Json::array();
      for (uint32_t slot = 0; slot < snap.units[seat].size(); ++slot) {
        row.push_back(_unit(snap.units[seat][slot], seat, slot));
        _expanded += _unit_weights[seat][slot];
      }
      packed["players"].push_back(_player(snap.players[seat], seat));
      _expanded += _player_weights[seat];
    }
    _last = &snap;
    return packed;
  }

  // An upper bound for the size that the reader will count. A message above the reader's limit must not be sent.
  bool too_heavy() const { return _expanded > Protocol::MAX_EXPANDED; }

 private:
  Json _unit(const Unit& unit, int seat, uint32_t slot) {
    int64_t& weight = _unit_weights[seat][slot];
    const Unit before = _last ? _last->units[seat][slot] : Unit();
    if (!unit || !before) {
      if (_last && !unit && !before) return Protocol::SAME;
      Json record = unit ? unit_record(*unit) : Json();
      weight = Protocol::weight(record);
      return record;
    }
    Json changes = unit_changes(*unit, *before);
    if (changes.empty()) return Protocol::SAME;
    weight += Protocol::weight(changes);
    return {{std::string(Protocol::CHANGED), std::move(changes)}, {std::string(Protocol::GONE), Json::array()}};
  }

  Json _player(const PlayerState& player, int seat) {
    if (_last && SeatView::shows_same(player, _last->players[seat])) return Protocol::SAME;
    Json record = SeatView::shown_player(player, _viewer);
    _player_weights[seat] = Protocol::weight(record);
    Json packed = _last ? Protocol::pack_part(record, _players[seat]) : record;
    _players[seat] = std::move(record);
    return packed;
  }

  const int _viewer;
  const Snapshot* _last = nullptr;
  std::array<Json, 2> _players;  // their last records
  std::array<std::array<int64_t, MAX_SLOTS>, 2> _unit_weights{};
  std::array<int64_t, 2> _player_weights{};
  int64_t _expanded = 0;
};

}  // namespace

std::string TurnMessage::write(const Events& events, int viewer, Json view, int turn, std::string_view phase) {
  Pictures pictures(viewer);
  Json list = Json::array();
  for (const Event& event : events) {
    list.push_back(SeatView::event_alone(event, viewer));
    if (event.snap) list.back()["snap"] = pictures.next(*event.snap);
  }
  Json message = Protocol::events(std::move(list), std::move(view), turn);
  message["phase"] = phase;
  if (!pictures.too_heavy())
    if (std::string text = write_json(message); text.size() <= Protocol::MAX_MESSAGE_BYTES) return text;

  for (size_t i = 0; i < events.size(); ++i) message["events"][i] = SeatView::event_for(events[i], viewer);
  return Protocol::encode(message);  // which leaves out what is too much
}

}  // namespace qm
