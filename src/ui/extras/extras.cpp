#include "ui/extras/extras.h"

namespace qm {

void fill_extras(BattleExtras& extras) {
  // One line a part: extras.PART = make_PART(extras.battle);
  extras.detail = make_detail(extras.battle);
}

}  // namespace qm
