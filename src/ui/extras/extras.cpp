#include "ui/extras/extras.h"

namespace qm {

void fill_extras(BattleExtras& extras) {
  extras.intro = make_intro(extras.battle);
  extras.objectives = make_objectives(extras.battle);
  extras.result = make_result(extras.battle);
  extras.history = make_history(extras.battle);
  extras.settings = make_settings(extras.battle);
  extras.cursor = make_cursor(extras.battle);
}

}  // namespace qm
