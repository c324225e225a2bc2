// One turn with everything that can be shown large.
#pragma once

#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "ui/battle/battle.h"

namespace qm {

// The events are put together by hand rather than played; only the snapshot comes from the battle.
// Those made through at() point to the first living slot of seat 1, the others name no slot.
inline Events whole_turn(const Battle& battle) {
  // The search has no upper bound, so seat 1 must have something living when this is called.
  int slot = 0;
  while (!battle.state()->living_at(1, slot)) ++slot;
  const auto at = [slot](EventKind kind) { return Event(kind, std::string(text_of(kind)), 1, slot); };
  const auto card = [](const char* name) { return CardDB::card_named(name); };
  const std::string equipment = CardDB::load_equipment().front()->name;
  Events events = {at(EventKind::spell).with_card(card("Trial by Steel")).with("from_player", 0).to(1, slot),
                   at(EventKind::spell_hit).with("amount", 2),
                   at(EventKind::install).with_card(card("Iron Plate")).with("from_player", 1).to(1, slot),
                   at(EventKind::order_reveal).with_card(card("Storm Titan")).with("equipment", equipment),
                   at(EventKind::deploy).with_card(card("Storm Titan")),
                   Event(EventKind::reprisal, "", 1).with_card(Characters::reprisal_cards().front()).with("life", 0),
                   Event(EventKind::fatigue, "", 1).with("amount", 1),
                   at(EventKind::order_reveal).with_card(card("Leviathan")),
                   Event(EventKind::window, "", -1)};
  // Each event carries the state as it stands now, since nothing here changes the session between
  // them.
  for (Event& event : events) event.snap = battle.session->snapshot();
  return events;
}

}  // namespace qm
