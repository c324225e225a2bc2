// What a match has done to a unit, as blocks for the column beside its card: the origin of each number, its conditions,
// its equipment.
#pragma once

#include "core/battle/battle_unit.h"
#include "scene/widgets.h"
#include "ui/cards/shown_stats.h"

namespace qm {

class UnitInfo {
 public:
  static ShownStats shown_stats(const BattleUnit& unit);      // for its large card
  static void add_cards(Column& in, const BattleUnit& unit);  // its equipment, and the spells that changed it
  static void add_state(Column& in, const BattleUnit& unit);
};

}  // namespace qm
