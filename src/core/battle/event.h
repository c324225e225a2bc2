// What happened in a match, as a list of events: the battle screen plays them back, the history keeps their texts. Only
// code that records events includes this header.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/text.h"
#include "core/battle/player_state.h"
#include "core/catalogue/event_kind.h"
#include "core/i18n.h"

namespace qm {

// Both seats and all units at one moment, for the screens.
struct Snapshot {
  std::array<Field, 2> units;
  std::array<PlayerState, 2> players;  // their fields are empty
};

// One thing that happened. Recorded like this:
//
//   _ev([&] {
//     const std::string text = tr("battle.s_hits_s_n", a->name_text(), t->name_text(), damage);
//     return Event(EventKind::hit, text, *t).link(*a, *t, damage);
//   });
struct Event {
  Event() = default;
  Event(EventKind kind, std::string text, int player = -1, int slot = -1)
      : kind(kind), text(std::move(text)), player(player), slot(slot) {}
  Event(EventKind kind, std::string text, const BattleUnit& unit)
      : Event(kind, std::move(text), unit.owner, unit.slot) {}

  // Further fields. They never take the place of the five fixed ones.
  Event& add(std::string_view key, Json value);
  Event&& with(std::string_view key, Json value) && { return std::move(add(key, std::move(value))); }
  Event&& with_card(CardRef definition) && { return card = definition, std::move(*this); }
  Event&& from(int player, int slot) && { return std::move(add("from_player", player).add("from_slot", slot)); }
  Event&& to(int player, int slot) && { return std::move(add("to_player", player).add("to_slot", slot)); }
  Event&& from(const BattleUnit& unit) && { return std::move(*this).from(unit.owner, unit.slot); }
  Event&& to(const BattleUnit& unit) && { return std::move(*this).to(unit.owner, unit.slot); }
  // One unit acts on another: from, to, "amount", "src_card", "dst_card".
  Event&& link(const BattleUnit& source, const BattleUnit& target, int amount) &&;

  // Reading the further fields
  bool has(std::string_view key) const { return fields.contains(key); }
  int number(std::string_view key, int fallback = 0) const;
  std::string word(std::string_view key) const;

  Json record() const;  // as it is sent, without the snapshot

  EventKind kind = EventKind::none;
  std::string text;  // for the history, in the active language
  int player = -1, slot = -1, turn = 0;
  CardRef card = nullptr;  // the further field "card"
  Json fields = Json::object();
  std::shared_ptr<const Snapshot> snap;  // null unless the match captures snapshots
};
using Events = std::vector<Event>;

// The name of a card or module in the active language.
std::string shown_name(CardRef card);

}  // namespace qm
