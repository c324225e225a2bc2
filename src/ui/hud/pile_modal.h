// Lists a seat's piles in full: of the player's side the deck, in an order that gives nothing away, the cards it played
// and its graveyard; of the rival only what both players have seen.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/battle/player_state.h"
#include "ui/toolkit/modal.h"

namespace qm {

class CardView;

class PileModal : public Modal {
 public:
  static constexpr std::string_view TAB_DECK = "deck", TAB_PLAYED = "played", TAB_GRAVEYARD = "graveyard";
  static constexpr float CARD_SCALE = 0.9f, PHONE_CARD_SCALE = 1.13f;
  static constexpr int COLUMNS = 9;
  struct Entry {
    CardRef card;
    int turn = 0;  // in which it was played
  };

  PileModal();
  void open(bool own, const PlayerState& player, std::string_view tab = "");
  void select(std::string_view tab);
  static std::vector<std::string_view> tabs_for(bool own);

  bool own = true;                                  // the side shown
  std::function<CardRef(CardRef card)> module_for;  // worn by the local player's units; may be null
  std::string current;                              // tab
  std::map<std::string, Button*, std::less<>> tab_buttons;
  std::vector<std::string_view> tab_names() const { return tabs_for(own && !_deck_is_secret); }
  int tab_total(std::string_view tab) const;
  Cards shown_cards() const;
  std::vector<CardView*> card_views() const;

  Signal<CardRef> card_pressed;

  void resized() override;

 private:
  void _fill();
  void _place_tabs();
  bool _deck_is_secret = false;
  std::map<std::string, std::vector<Entry>, std::less<>> _entries;
  Label *_about = nullptr, *_empty = nullptr;
  Row* _tabs = nullptr;
  Scroll* _scroll = nullptr;
  Grid* _grid = nullptr;
};

}  // namespace qm
