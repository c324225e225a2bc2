// The filter of the deck editor's catalogue: the player's choices, and the cards or modules that pass them. It has no
// widgets; the rows of chips are in filter_rows.h.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/catalogue/card_filters.h"
#include "core/player/deck_editor_model.h"

namespace qm {

class CatalogueFilter {
 public:
  using Choice = std::pair<std::string_view, std::string_view>;  // a key and its text's key
  static constexpr std::string_view ALL = "all";
  static constexpr Choice KINDS[] = {{"cards", "deck_editor.all_cards"}, {"unit", "deck_editor.units"},
                                     {"spell", "deck_editor.spells"},    {"equipment", "common.equipment"},
                                     {"character", "loadout.character"}, {"reprisal", "loadout.reprisal"}};
  static constexpr Choice EQUIPMENT[] = {
      {ALL, "deck_editor.all"}, {"free", "deck_editor.free"}, {"used", "deck_editor.use"}};

  explicit CatalogueFilter(const DeckEditorModel& deck);

  // The choices. The search ignores case, accents and the spaces around it.
  std::string kind = "cards", faction{ALL}, equipment{ALL};
  int cost = -1;  // a bucket of the mana curve; -1: any
  bool in_deck_only = false;
  CardFilters filters;  // those of the drawer
  void set_search(std::string_view text);
  void clear();  // for the drawer's button, which also clears `filters`: kind and deck stay

  // The cards that pass, in catalogue order
  bool lists_equipment() const { return kind == "equipment"; }
  bool lists_loadout() const { return kind == "character" || kind == "reprisal"; }  // chosen, not put into the deck
  Cards listed() const;
  std::string caption() const;  // "Filters · Units (2)"

 private:
  struct Known {
    CardRef card;
    std::string names, item;  // plain names, to search in: worked out once
  };
  static std::vector<Known> _know(const Cards& cards);
  bool _passes(const Known& known) const;
  bool _module_passes(const Known& known) const;

  const DeckEditorModel& _deck;
  const std::vector<Known> _cards, _modules;
  std::string _search;
};

}  // namespace qm
