// What one seat may know of a match, as a record: its own cards, and of the rival only what is public. The match server
// sends it, the client rebuilds its mirror of the match from it, and the stronger computer opponents plan on such a
// mirror.
#pragma once

#include "base/json.h"
#include "core/battle/battle_state.h"
#include "core/battle/event.h"
#include "core/catalogue/card_db.h"

namespace qm {

class SeatView {
 public:
  // Writing. The sender adds what it knows of the players themselves (names, looks) after these members.
  static Json view_for(const BattleState& match, int viewer);
  static Json event_for(const Event& event, int viewer);  // with the seat's form of the snapshot
  static Json event_alone(const Event& event, int viewer);
  static Json shown_player(const PlayerState& player, int viewer);            // as in a snapshot
  static bool shows_same(const PlayerState& now, const PlayerState& before);  // of two snapshots of one match
  static Cards sort_cards(Cards cards);                                       // by cost, then name

  // Reading. Records may come from a peer: any content gives a valid seat. Hidden cards are empty ones.
  static Event event_from(const Json& record, LayoutRef layout);  // with its snapshot
  static PlayerState player_from(const Json& record, LayoutRef layout);
  static Unit unit_from(const Json& record, LayoutRef layout);            // null for an empty slot
  static Field units_from(const Json& row, int owner, LayoutRef layout);  // one entry a slot
  static void read_course(const Json& view, BattleState& match);  // turn, priority, winner, locations, armed breaches
  static void read_seats(const Json& view, BattleState& match);   // both players and their units
};

}  // namespace qm
