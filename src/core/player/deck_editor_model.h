// The deck editor without its widgets: the player's decks, the one that is open, and every change that can be made to
// them. Screen, deck list and card detail work on one model. Each change is saved at once; `status` holds its result,
// or the reason for a refusal, for the screen to show. When something else writes the decks file, such as the account's
// sync, the model reloads it.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/listeners.h"
#include "core/player/deck_store.h"

namespace qm {

class DeckEditorModel {
 public:
  DeckEditorModel();  // opens the active deck
  DeckEditorModel(const DeckEditorModel&) = delete;
  [[nodiscard]] Listening watch(std::function<void()> changed) { return _listeners.add(std::move(changed)); }

  // What there is to build with
  const Cards& catalog() const { return CardDB::load_cards(); }  // released or not, in file order
  const Cards& equipment_catalog() const { return _modules; }    // the released ones
  CardRef card_named(std::string_view name) const;               // an empty card when there is none
  CardRef module_named(std::string_view name) const;
  static int copies_allowed(CardRef card);  // by the rules and by what the player owns

  // The decks
  const DeckData& data() const { return _data; }
  void select(const std::string& name);
  bool create_deck();  // empty, and selected
  bool use_deck();     // in the next match
  bool duplicate_deck();
  bool rename_deck(const std::string& name);
  bool refuse_rename();  // whether this deck must keep its name; `status` then says why
  bool delete_deck();
  bool set_featured(const std::string& deck, const std::string& card);
  static inline void (*on_used)(const Cards& deck) = nullptr;  // counts how often decks are used

  // The selected deck
  const std::string& current() const { return _deck.name; }
  const std::vector<std::string>& names() const { return _deck.cards; }
  const Equipment& equipment() const { return _deck.equipment; }
  int size() const { return static_cast<int>(_deck.cards.size()); }
  bool is_full() const { return size() >= DeckStore::DECK_SIZE; }
  bool is_preset() const { return DeckStore::is_preset(_deck.name); }  // read-only
  bool is_base() const { return _deck.name == DeckStore::DEFAULT_NAME; }
  Cards cards() const { return CardDB::deck_from_names(catalog(), _deck.cards); }  // one for each copy
  Cards sorted_cards() const;  // each once, by cost and name: the order in which players see them

  // Its cards
  int copies_of(std::string_view card) const;
  bool can_add(std::string_view card) const;
  bool add_card(const std::string& card);
  bool remove_card(const std::string& card);

  // Its equipment: a module stays with a unit for every match
  std::string equipment_of_unit(std::string_view unit) const;  // empty: none
  std::string holder_of(std::string_view module) const { return DeckStore::holder_of(_deck.equipment, module); }
  std::vector<std::string> free_units(CardRef module = nullptr) const;  // without a module, and able to carry this one
  bool assign_equipment(const std::string& unit, const std::string& module, bool move = false);
  bool remove_equipment(const std::string& unit);

  // What to tell the player
  enum class Tone { normal, good, bad };
  struct Message {
    std::string text;
    Tone tone = Tone::normal;
  };
  const std::string& status() const { return _status.text; }  // of the last change
  Tone status_tone() const { return _status.tone; }
  Message validity() const;  // whether the deck can be played

 private:
  void _open(const std::string& name);
  void _reload();
  bool _write();
  bool _store();  // the selected deck, in the file
  bool _answer(bool done, std::string text, Tone tone = Tone::normal);
  bool _refuse(std::string text) { return _answer(false, std::move(text), Tone::bad); }
  bool _written(bool ok, std::string text);  // a change that was made, and perhaps not saved
  bool _refuse_preset();

  const Cards _modules;
  DeckData _data;
  Deck _deck;  // the selected one as it is being worked on
  Message _status;
  Listeners _listeners;
  bool _writing = false;
  Listening _decks_file;
};

}  // namespace qm
