// How the card detail was opened, as one value, and what follows from it: which tabs it has and what each of them
// shows.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/battle/battle_unit.h"
#include "core/catalogue/card_db.h"
#include "core/player/card_look.h"
#include "ui/cards/shown_stats.h"

namespace qm {

class DeckEditorModel;

struct DetailSource {
  enum class Kind {
    editor,          // the deck editor's cards and equipment, one after the other
    card,            // one card without tabs
    card_with_look,  // one card with its mastery and looks
    item,            // one item of the collection
    unit,            // a unit in a match
    pile,            // several cards, one after the other
  };
  Kind kind = Kind::card;
  Cards entries;  // equipment modules in their catalogue form
  int index = 0;  // of the entry shown

  DeckEditorModel* deck = nullptr;  // editor: its deck is changed through it
  ShownStats stats;                 // card: numbers that differ from the printed ones
  CardRef module = nullptr;         // card: the module that it brings
  std::optional<Look> look;         // card_with_look: at first, in place of the player's choice
  std::string item;                 // item: its id in the collection
  Unit unit;                        // unit
  std::string title;                // pile: shown below it until the player moves to another card

  CardRef shown() const { return entries.empty() ? no_card() : entries[index]; }
  std::string shown_item() const;  // its id in the collection
  bool shows_equipment() const { return kind == Kind::editor && shown()->equipment; }
  bool has_tabs() const;
  bool steps() const { return kind == Kind::editor || entries.size() > 1; }
};

enum class DetailTab { info, module, mastery, look };
enum class DetailBlock {
  card_head,
  tabs,
  item_facts,
  rules,
  copies,  // of the card in the deck
  module_page,
  equipment_head,
  equipment_holder,
  unit_cards,
  unit_state,
  brought_module,
  copy_actions,
  mastery,
  look,
};

// `mastery` and `looks`: whether the card has any to show, which only the caller knows.
std::vector<DetailTab> detail_tabs(const DetailSource& source, bool mastery, bool looks);
std::vector<DetailBlock> detail_blocks(const DetailSource& source, DetailTab tab);  // from top to bottom

}  // namespace qm
