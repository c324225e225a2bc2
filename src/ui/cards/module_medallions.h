// The medallions of a unit's two modules, drawn over its card face.
#pragma once

#include "core/battle/battle_unit.h"
#include "scene/control.h"

namespace qm {

class ModuleMedallions : public Control {
 public:
  ModuleMedallions();
  // Null: no module in that place.
  void show_modules(CardRef permanent, ModuleState permanent_state, CardRef tactical, ModuleState tactical_state);
  Vec2 center_of(bool permanent) const;
  void draw(Canvas& canvas) override;

  CardRef permanent = nullptr, tactical = nullptr;
  ModuleState permanent_state = ModuleState::active, tactical_state = ModuleState::active;
};

}  // namespace qm
