#include "ui/battle/battle_extras.h"

namespace qm {

std::unique_ptr<BattleExtras> BattleExtras::choose(Battle&) { return std::make_unique<BattleExtras>(); }

}  // namespace qm
