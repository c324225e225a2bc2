#include "ui/battle/battle_extras.h"

namespace qm {

void BattleExtras::build() {
  for (BattlePart* part : std::initializer_list<BattlePart*>{
           intro.get(), objectives.get(), essence.get(), history.get(), settings.get(), detail.get(), cards.get(),
           spells.get(), tutorial.get(), table.get(), online.get(), cursor.get(), result.get(), reports.get()})
    part->build();
}

}  // namespace qm
