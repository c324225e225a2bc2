#include "server/card_stats.h"

#include <algorithm>

#include "core/battle/match_stats.h"
#include "core/player/progression_data.h"

namespace qm {

namespace {

// The id of an item, or none when the event does not name it.
std::string card(const std::string& name) { return name.empty() ? "" : ProgressionData::card_item(name); }
std::string module(const std::string& name) { return name.empty() ? "" : ProgressionData::module_item(name); }

}  // namespace

void CardStats::feed(const Events& events) {
  for (const Event& event : events) _read(event);
}

void CardStats::_read(const Event& event) {
  const EventKind kind = event.kind;
  const std::string name = event.card ? event.card->name : "";
  const int from = event.number("from_player", -1), amount = event.number("amount");
  const int source = event.number("from_player", event.number("src_player", -1));
  if (contains(MatchStats::UNIT_KINDS, kind)) unit_damage[source] += std::max(0, amount);
  if (kind == EventKind::deploy) {
    _add(event.player, card(name), PLAYED);
  } else if (kind == EventKind::spell) {
    _add(from, card(name), PLAYED);
  } else if (kind == EventKind::install) {
    _add(from, module(name), PLAYED);
  } else if (kind == EventKind::hit || kind == EventKind::spell_hit) {
    _add(source, card(event.word("src_card")), DAMAGE_UNITS, amount);
    _add(event.number("to_player", -1), card(event.word("dst_card")), DAMAGE_TAKEN, amount);
  } else if (kind == EventKind::base_hit || kind == EventKind::base_damage) {
    _add(source, card(event.word("src_card")), DAMAGE_BASE, amount);
    base_damage[source] += std::max(0, amount);
  } else if (kind == EventKind::reprisal && event.card) {
    const std::string& id = event.card->id;
    _add(event.player, id.empty() ? "" : ProgressionData::reprisal_item(id), PLAYED);
  } else if (kind == EventKind::death) {
    const int killer = event.number("killer_player", -1);
    if (killer >= 0 && killer != event.player) _add(killer, card(event.word("killer_card")), KILLS);
  }
}

void CardStats::_add(int seat, const std::string& item, std::string_view statistic, int64_t amount) {
  if ((seat == 0 || seat == 1) && !item.empty() && amount > 0) seats[seat][item][std::string(statistic)] += amount;
}

}  // namespace qm
