// What the game says about a card itself, as blocks for the column beside it.
#pragma once

#include <string>
#include <string_view>

#include "core/battle/battle_unit.h"
#include "core/catalogue/card_db.h"
#include "scene/widgets.h"

namespace qm {

class CardInfo {
 public:
  static void add_head(Column& in, CardRef card);                           // name, kind, cost
  static void add_rules(Column& in, CardRef card, bool may_evolve = true);  // and explains their terms
  static void add_item_facts(Column& in, const std::string& item);          // of the collection
  static void add_brought_module(Column& in, CardRef module);

  // Parts that other pages use
  static std::string keyword_names(const KeywordList& keywords);
  static void add_keyword_help(Column& in, CardRef card);
  // A module of a unit: its icon, where it sits, whether it works and what it does. `place`: a slot name of ModuleChip.
  static void add_module(Column& in, CardRef module, std::string_view place, ModuleState state = ModuleState::active);
  static Flow& card_strip(Node& in, const Cards& cards, std::string_view node_name);
};

}  // namespace qm
