// Units as records: the fields that a seat view sends for every unit, each with a reader, a writer and a comparison.
// The view and the client's mirror of the match share this table.
#pragma once

#include <array>
#include <string_view>

#include "base/json.h"
#include "core/battle/battle_unit.h"

namespace qm {

struct UnitField {
  std::string_view name;
  Json (*read)(const BattleUnit& unit);
  void (*write)(BattleUnit& unit, const Json& value);  // a value of another type leaves the field as it is
  bool (*same)(const BattleUnit& a, const BattleUnit& b);
};
extern const std::array<UnitField, 42> UNIT_FIELDS;

// "card", "module", "equipment" and every field of the table.
Json unit_record(const BattleUnit& unit);
Json unit_changes(const BattleUnit& unit, const BattleUnit& before);  // only the members that differ
// The unit that a record describes; null for an empty slot. Records may come from a peer: a place outside the board
// becomes the nearest one inside.
Unit unit_from_record(const Json& record, LayoutRef layout);

// A whole number from a peer, limited so that sums cannot overflow; 0 for anything else.
int small_number(const Json& value);

Json module_record(CardRef module);         // {} when there is none
CardRef module_from(const Json& record);    // null for {}
Json evolution_record(const Route* route);  // {} when the unit has not evolved

}  // namespace qm
