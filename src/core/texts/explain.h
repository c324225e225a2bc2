// Which glossary entries explain a card, a unit or a module. A term names an entry by its section and id:
// "statuses:shield". The controls and the popup that show them live with the card widgets.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/battle/battle_unit.h"
#include "core/texts/glossary.h"

namespace qm {

using Terms = std::vector<std::string>;  // each once, and only terms that have an entry

class Explain {
 public:
  static constexpr std::string_view SEP = ":";

  // Entries
  static std::string key(std::string_view section, std::string_view id);
  static const Glossary::Entry& entry(const std::string& term);  // cached; empty when there is none
  static bool exists(const std::string& term) { return !entry(term).empty(); }
  static std::string example(const std::string& term);  // of a lane effect; empty for any other term

  // Terms
  static Terms keys_for_abilities(const std::vector<AbilityRef>& abilities);
  static Terms keys_for_card(CardRef card, bool board = false);  // on the board a card needs no type and no cost
  static Terms keys_for_unit(const BattleUnit& unit);
  static Terms keys_for_module(CardRef module, ModuleState state = ModuleState::active);

  // Texts
  static std::string tip(const std::string& term, std::string_view prefix = "");
  static std::string definitions_bbcode(const Terms& terms);
  static std::string definitions_text(const Terms& terms);
};

}  // namespace qm
