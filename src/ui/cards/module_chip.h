// Names one of a unit's modules in a small panel: icon, name, where it sits, whether it still works, and what it does
// in a few words. Its tooltip tells all.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/battle/battle_unit.h"
#include "scene/widgets.h"

namespace qm {

class ModuleChip : public Panel {
 public:
  // The two places of a unit
  static constexpr std::string_view PERMANENT = "equipment", TACTICAL = "tactical";
  static constexpr std::string_view TEMPORARY_MARK = "⏱";
  static std::string_view slot_glyph(std::string_view slot_kind);  // empty for any other word
  static Color slot_color(std::string_view slot_kind);

  // How a spent or disabled module is marked; empty for a module that works
  struct StateLook {
    std::string_view mark, tone, text_key, mode;
  };
  static const StateLook& state_look(ModuleState state);

  static std::string limited_mode(CardRef module);  // the first mode that does not last; empty when all do
  static float fit_width(const FontRef& font, std::string_view text, float width, float largest);  // a size, 8 or more

  ModuleChip();
  void show_module(CardRef module, std::string_view slot_kind, float width, ModuleState state = ModuleState::active);
  void show_compact(CardRef module, float width);  // one line
  std::string details_bbcode() const;
  std::unique_ptr<Control> make_tooltip(const std::string& text) override;

  CardRef module = no_card();
  std::string slot_kind = std::string(TACTICAL);
  ModuleState state = ModuleState::active;

 private:
  bool _temporary() const { return slot_kind == TACTICAL && module->temporary; }

  std::shared_ptr<FlatStyle> _frame;  // its own, changed in place
  Control* _icon;
  Label *_name, *_slot;
  RichText* _effects;
};

}  // namespace qm
