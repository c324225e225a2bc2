#include "ui/extras/extras.h"

namespace qm {

void fill_extras(BattleExtras& extras) {
  // One line a part, as in: extras.intro = make_intro(extras.battle);
}

}  // namespace qm
