// The deck editor's own part of the filter drawer: search, kind, faction and cost above the rows that every list has.
#pragma once

#include "scene/widgets.h"
#include "ui/decks/catalogue_filter.h"
#include "ui/detail/filter_drawer.h"

namespace qm {

class FilterRows {
 public:
  // Changes `filter` and sends the drawer's `changed`. Both outlive it.
  FilterRows(CatalogueFilter& filter, FilterDrawer& drawer);
  void cleared();  // for when the drawer has cleared its choices: clears these too
  void choose_kind(const std::string& kind);
  TextField* search;

 private:
  using Choices = std::vector<std::pair<std::string, std::string>>;  // keys and their texts
  void _fill_row(Flow& row, const Choices& choices, const std::string& now,
                 std::function<void(const std::string&)> choose);
  void _show_rows();

  CatalogueFilter& _filter;
  FilterDrawer& _drawer;
  Control *_equipment, *_card_rows;
};

}  // namespace qm
