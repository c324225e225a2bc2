// The filter of the collection: the player's choices, and the items that pass them, in order. It has no widgets.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/catalogue/card_db.h"
#include "core/catalogue/card_filters.h"

namespace qm {

class ItemFilter {
 public:
  static constexpr std::string_view ALL = "all";
  ItemFilter();

  // The choices. The search ignores case, accents and the spaces around it.
  std::string kind{ALL}, faction{ALL};
  int cost = -1;  // a bucket of the mana curve; -1: any
  bool news_only = false;
  CardFilters filters;  // those of the drawer
  void set_search(std::string_view text);
  void clear();  // for the drawer's button, which also clears `filters`: kind and news stay

  // The items that pass: units, spells, modules, characters, reprisals, each from common to legendary
  std::vector<std::string> visible_items() const;
  std::string caption() const;  // "Filters · Unit (2)"
  Cards cards() const;          // of all items

 private:
  struct Known {
    std::string id, kind, faction;
    CardRef card;
    std::string names;  // plain, to search in
  };
  bool _passes(const Known& item) const;

  std::vector<Known> _items;  // in the order in which they are listed
  std::string _search;
};

}  // namespace qm
