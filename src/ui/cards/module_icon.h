// A module as a small round icon.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class ModuleIcon : public Control {
 public:
  static constexpr float SIZE = 26;
  explicit ModuleIcon(float diameter = SIZE);
  ModuleIcon(CardRef module, float diameter) : ModuleIcon(diameter) { show_module(module); }
  void show_module(CardRef module);
  static std::string_view kind_of(CardRef module);  // "shield", "attack" or "chip": drawn without a glyph
  void draw(Canvas& canvas) override;

  std::string_view kind = "chip", glyph;
  Color color{1, 1, 1};
};

}  // namespace qm
