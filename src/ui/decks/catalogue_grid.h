// The deck editor's catalogue: every card or module that passes the filters, on shelves. A press adds a card to the
// deck; a module opens its detail, where the player gives it to a unit.
#pragma once

#include <memory>
#include <set>
#include <string>

#include "scene/widgets.h"
#include "ui/decks/catalogue_filter.h"
#include "ui/toolkit/lazy_grid.h"

namespace qm {

class ShelfCell;

class CatalogueGrid : public Column {
 public:
  CatalogueGrid(const DeckEditorModel& deck, const CatalogueFilter& filter);
  void show_listed();  // after each change of the deck, the filters or the collection
  const Cards& listed() const { return _listed; }
  Signal<CardRef, Rect> card_pressed;  // with its place on the screen
  Signal<CardRef> detail_asked;

 private:
  std::string _key(CardRef card) const;
  std::unique_ptr<Control> _card_cell(CardRef card);
  std::unique_ptr<Control> _module_cell(CardRef module);
  std::unique_ptr<Control> _cell(CardRef card);
  Row& _add_facts(ShelfCell& cell, const std::string& item, float stars) const;

  const DeckEditorModel& _deck;
  const CatalogueFilter& _filter;
  Cards _listed;
  std::set<CardRef> _seen;  // cards that have made their entrance
  LazyGrid* _grid;
  Label* _nothing;
};

}  // namespace qm
