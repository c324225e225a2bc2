// Recording events, and snapshots of the match.

#include "core/battle/event.h"

#include "core/battle/battle_state.h"

namespace qm {

std::string shown_name(CardRef card) { return I18n::card_name(card->name); }

Event& Event::add(std::string_view key, Json value) {
  constexpr std::array<std::string_view, 5> FIXED = {"kind", "text", "player", "slot", "turn"};
  if (!contains(FIXED, key)) fields[std::string(key)] = std::move(value);
  return *this;
}

Event&& Event::link(const BattleUnit& source, const BattleUnit& target, int amount) && {
  return std::move(*this)
      .from(source)
      .to(target)
      .with("amount", amount)
      .with("src_card", source.def->name)
      .with("dst_card", target.def->name);
}

int Event::number(std::string_view key, int fallback) const { return static_cast<int>(get_int(fields, key, fallback)); }
std::string Event::word(std::string_view key) const { return get_text(fields, key); }

Json Event::record() const {
  Json record = {{"kind", text_of(kind)}, {"text", text}, {"player", player}, {"slot", slot}, {"turn", turn}};
  if (card) record["card"] = *card->raw;
  record.update(fields);
  return record;
}

void BattleState::_record(Event event) {
  event.turn = turn;
  if (capture_snapshots) event.snap = snapshot();
  events.push_back(std::move(event));
}

std::vector<Event> BattleState::flush_events() { return std::exchange(events, {}); }

std::shared_ptr<const Snapshot> BattleState::snapshot() const {
  // The copies are in a match of their own, so that their auras are worked out exactly as on the live board. Conditions
  // need its time of day and its locations.
  BattleState held(layout);
  held.sim_mode = true;
  held.turn = turn;
  held.turn_mode = turn_mode;
  held.moon_start = moon_start;
  held.lane_effects = lane_effects;
  held._aura_set = _aura_set;
  for (int player = 0; player < 2; ++player) {
    PlayerState& copy = held.players[player];
    copy = players[player].display_copy();
    copy.essence_credit = essence_pool(player).credit;
    copy.essence_public = public_essence(player);
    for (int slot = 0; slot < field_size(); ++slot) {
      const Unit& unit = players[player].field[slot];
      if (!unit) continue;
      copy.field[slot] = unit->display_copy();
      copy.field[slot]->dead = unit->dead;
      copy.field[slot]->first_hit = unit->first_hit;
    }
  }
  held.refresh_auras();

  auto picture = std::make_shared<Snapshot>();
  for (int player = 0; player < 2; ++player) {
    for (Unit& unit : held.players[player].field)
      if (unit) unit->dead = unit->first_hit = false;
    picture->units[player] = held.players[player].field;
    for (Unit& unit : held.players[player].field) unit = nullptr;
    picture->players[player] = std::move(held.players[player]);
  }
  return picture;
}

}  // namespace qm
