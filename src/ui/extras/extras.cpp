/*
 * Fills the fields of BattleExtras one after another, giving each maker the same battle that the
 * extras belong to. The makers keep the classes of their parts to themselves.
 */
#include "ui/extras/extras.h"

#include "ui/shows/shows.h"
#include "ui/table/match_table.h"

namespace qm {

void fill_extras(BattleExtras& extras) {
  // One line a part: extras.PART = make_PART(extras.battle);
  extras.detail = make_detail(extras.battle);
  extras.intro = make_intro(extras.battle);
  extras.objectives = make_objectives(extras.battle);
  extras.essence = make_essence(extras.battle);
  extras.result = make_result(extras.battle);
  extras.history = make_history(extras.battle);
  extras.settings = make_settings(extras.battle);
  extras.cursor = make_cursor(extras.battle);
  extras.cards = make_cards(extras.battle);
  extras.spells = make_spells(extras.battle);
  // This part is built from its class, so its header is included above.
  extras.table = std::make_unique<MatchTable>(extras.battle);
  extras.tutorial = make_tutorial(extras.battle);
  extras.online = make_online(extras.battle);
  extras.reports = make_reports(extras.battle);
}

}  // namespace qm
