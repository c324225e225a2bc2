// Chooses a deck's character and its reprisals: one for every life, or one for each life that can be lost. Each choice
// that the deck rules accept is saved at once. The deck editor shows it instead of its catalogue; LoadoutDialog shows
// it over any screen.
#pragma once

#include <string>
#include <vector>

#include "base/listeners.h"
#include "core/player/deck_store.h"
#include "ui/toolkit/modal.h"

namespace qm {

class CardDetail;
class ChoiceCard;
class CopyActions;
class LoadoutSheet;

class LoadoutPicker : public Column {
 public:
  LoadoutPicker();
  void open(const std::string& deck, std::string section = "");  // "character", "reprisal"; empty: both
  const std::string& deck() const { return _deck; }
  const std::string& section() const { return _section; }
  const Loadout& loadout() const { return _loadout; }
  int slot() const { return _slot; }  // the life whose reprisal is chosen now
  void refresh();

  void choose_character(const std::string& id);
  void choose_reprisal(const std::string& id);
  void set_per_life(bool on);
  void choose_slot(int life);                  // whose reprisal is chosen next
  Signal<> changed;                            // a choice was made, and perhaps could not be saved
  Signal<CardRef, std::string> inspect_asked;  // with the item

  // Its parts
  struct Cell {
    std::string id, item;
    ChoiceCard* card;
    Button *choose, *inspect;
    Column* craft;  // offers to craft a missing one
  };
  const Cell* cell(const std::string& item) const;  // "character:hermit", "reprisal:levy"
  Label *note, *problem;
  Button* per_life_button;
  const std::vector<Button*>& slot_buttons() const { return _slot_buttons; }

 private:
  void _add_cell(Flow& row, CardRef card, const std::string& id, bool character);
  void _mark(const Cell& cell, bool on, bool locked) const;
  void _show_slots(const std::vector<int>& lives);
  bool _show_sheet();
  void _apply(const Loadout& wanted);

  std::string _deck, _section;
  DeckData _data;
  bool _unsaved = false;  // the last choice could not be saved: decks read from the file must not replace it
  Loadout _loadout;
  int _slot = 0;
  std::vector<Cell> _cells;
  std::vector<Button*> _slot_buttons;
  Margin* _body;
  LoadoutSheet* _sheet = nullptr;  // replaces the lists on upright phones
  Control *_characters, *_reprisals;
  Flow* _slots;
  Listening _collection_changes, _decks_file;
};

class LoadoutDialog : public Modal {
 public:
  LoadoutDialog();
  void open(const std::string& deck);
  LoadoutPicker* picker;
  CardDetail* detail;

 protected:
  Control* first_focus() override { return _done; }

 private:
  Button* _done;
};

}  // namespace qm
