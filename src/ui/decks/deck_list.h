// All decks as tiles, the player's own before the presets. The first view of the deck editor.
#pragma once

#include <string>

#include "core/player/deck_editor_model.h"
#include "scene/widgets.h"

namespace qm {

class LazyGrid;

class DeckList : public Column {
 public:
  explicit DeckList(DeckEditorModel& deck);
  void show_decks();  // after each change; a deletion that was not confirmed is forgotten
  void rest();        // for when the list is hidden: frees its large pictures
  Signal<const std::string&> open_deck;
  Button* new_button;
  Row* bar;  // holds `new_button`
  LazyGrid* grid;

 private:
  std::unique_ptr<Control> _tile(const std::string& name);
  std::string _key(const Deck& deck) const;
  Vec2 _tile_size() const;
  void _show();
  void _delete(const std::string& name);
  void _choose_featured(const std::string& name);

  DeckEditorModel& _deck;
  Scroll* _scroll;
  std::string _confirming;  // the deck whose delete button was pressed once
};

}  // namespace qm
