// What a unit in a match shows beyond its numbers: on the board, in its tooltip and in its large view.
#pragma once

#include <string>
#include <vector>

#include "ui/cards/shown_stats.h"

namespace qm {

void add_live_fields(ShownStats& stats, const BattleUnit& unit);  // counters and evolution
std::vector<std::string> status_lines(const BattleUnit& unit);    // marked up
std::vector<std::string> status_signs(const BattleUnit& unit);    // the same in short: a symbol and a number

}  // namespace qm
