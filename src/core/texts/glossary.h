// The rules glossary: short definitions of everything that cards and screens name, in twelve sections. What belongs to
// sets that are not released has no entry.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/color.h"

namespace qm {

class Glossary {
 public:
  struct Entry {
    std::string id, section;
    std::string symbol;  // may be empty
    Color color;
    std::string title, body;  // in the language that was active when it was made
    bool empty() const { return id.empty(); }
  };
  using Entries = std::vector<Entry>;

  struct Section {
    std::string_view id, title_key;
  };
  static constexpr std::array<Section, 12> SECTIONS = {{{"keywords", "glossary.keywords"},
                                                        {"mechanics", "glossary.special_effects"},
                                                        {"statuses", "glossary.statuses"},
                                                        {"lanes", "glossary.lane_effects"},
                                                        {"battle", "glossary.battle_basics"},
                                                        {"card_types", "glossary.card_types"},
                                                        {"colors", "glossary.colour_code"},
                                                        {"stats", "glossary.stat_colours"},
                                                        {"equipment", "common.equipment"},
                                                        {"module_modes", "glossary.module_modes"},
                                                        {"conditions", "glossary.conditions"},
                                                        {"objectives", "glossary.objectives"}}};
  struct ModuleMode {
    std::string_view mode, title_key, symbol, body_key, category;
  };
  static constexpr std::array<ModuleMode, 5> MODULE_MODES = {
      {{"always", "glossary.always", "∞", "glossary.effect_applies_every_time_triggers", "buff"},
       {"consumed", "glossary.consumed", "✖", "glossary.effect_applies_once_then_module", "damage"},
       {"once", "glossary.once", "①", "glossary.effect_applies_one_time_module", "debuff"},
       {"activate_once_then_disabled", "glossary.once_then_disabled", "⏻",
        "glossary.effect_applies_then_module_disabled", "silence"},
       {"reactivate_module", "glossary.reactivate", "↻", "glossary.re_enables_disabled_modules_un", "heal"}}};
  static const ModuleMode* module_mode(std::string_view mode);  // null for any other word

  static std::string section_title(std::string_view section);
  static Entries entries(std::string_view section);  // none for an unknown section
  static Entries all_entries();
  static Entries filtered(std::string_view section, std::string_view query);  // an empty section means all
  static Entry entry(std::string_view section, std::string_view id);          // empty when there is none
  static bool has_entry(std::string_view section, std::string_view id) { return !entry(section, id).empty(); }

  // Colors of cards that the theme shares with these texts
  static constexpr Color MODULE_CARD{0.38f, 0.85f, 1.0f};
  static constexpr Color EQUIPMENT{1.0f, 0.64f, 0.24f};
};

}  // namespace qm
