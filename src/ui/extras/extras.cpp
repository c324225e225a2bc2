#include "ui/extras/extras.h"

namespace qm {

void fill_extras(BattleExtras& extras) {
  // One line a part: extras.PART = make_PART(extras.battle);
}

}  // namespace qm
